/** The default export of a module of SVGs that is imported with `?icon-font`. */
export interface IconFont {
  readonly url: string;
  /** The names of the glyphs, which have the code points from U+F101 on. */
  readonly names: readonly string[];
}

/**
 * Hosts' stylesheets know each modeler's font as "qv-icons". Two modelers in one page give some code points different
 * glyphs, so each draws its own icons in a family of its own.
 */
export const iconFonts = (ownFamily: string, { url }: IconFont) =>
  ["qv-icons", ownFamily].map((family) => ({ family, url, weight: "400" }));

/** Rules that draw a glyph of the font in each element with the classes `qv-icons qv-icon-<name>`. */
export const iconFontRules = (family: string, { names }: IconFont): string =>
  [
    `.qv-icons::before { font: normal 1em / 1 "${family}"; }`,
    ...names.map((name, at) => `.qv-icon-${name}::before { content: "\\${(0xf101 + at).toString(16)}"; }`),
  ].join("\n");

/** Puts the named glyphs first. */
export const inOrder = <Svgs extends Readonly<Record<string, string>>>(names: string, svgs: Svgs) =>
  Object.fromEntries(
    [...names.split(" "), ...Object.keys(svgs)].map((name) => [name, svgs[name as keyof Svgs]]),
  );

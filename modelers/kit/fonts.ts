import regular from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-400-normal.woff2?url";
import medium from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-500-normal.woff2?url";
import semibold from "@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-600-normal.woff2?url";

export interface Font {
  readonly family: string;
  readonly url: string;
  /** One weight, or the range of a variable font. */
  readonly weight: string;
}

/** Hosts' stylesheets know the text font as "Orvessa Sans". */
const textFonts: readonly Font[] = [
  { family: "IBM Plex Sans", weight: "400", url: regular },
  { family: "IBM Plex Sans", weight: "500", url: medium },
  { family: "IBM Plex Sans", weight: "600", url: semibold },
  { family: "Orvessa Sans", weight: "400", url: regular },
  { family: "Orvessa Sans", weight: "700", url: semibold },
];

/** Browsers ignore `@font-face` in a shadow tree, so this style element belongs in the light DOM. */
export function fontFaces(ownFonts: readonly Font[] = []): HTMLStyleElement {
  const style = document.createElement("style");
  style.textContent = [...textFonts, ...ownFonts]
    .map(
      ({ family, weight, url }) =>
        `@font-face { font-family: "${family}"; font-weight: ${weight}; font-display: swap; src: url("${url}") format("woff2"); }`,
    )
    .join("\n");
  return style;
}

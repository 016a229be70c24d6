/** Semantic colors. Screens take them from the theme: `vars.palette.here`, `var(--lum-palette-here)`. */
export const color = {
  ground: "#EBEEF1",
  surface: "#FFFFFF",
  sunken: "#F5F7F9",
  raised: "#FFFFFF",
  hover: "#F1F4F7",
  line: "#DEE4E9",
  rim: "#C4CDD6",
  edge: "#83909C",
  ink: "#17212B",
  soft: "#4D5A67",
  faint: "#5C6976",
  off: "#A1ACB7",
  here: "#2550C4",
  hereOver: "#1C3F9F",
  hereSoft: "#E6EDFC",
  onHere: "#FFFFFF",
  carried: "#FFD447",
  carriedSoft: "#FFF3C9",
  done: "#1A7846",
  doneSoft: "#E2F3E9",
  failed: "#BC2A22",
  failedOver: "#9C211A",
  failedSoft: "#FCEAE8",
  warn: "#A34A00",
  warnSoft: "#FDEEDF",
  amber: "#FFDDA1",
  script: "#6A3FB5",
  scriptSoft: "#F0EAFB",
  strip: "#16212D",
  stripLine: "#2A3846",
  stripText: "#E3EAF1",
  stripSoft: "#9FB0C1",
  tickSuccess: "#5FC98F",
  tickError: "#FF8276",
  tickRunning: "#8DB4FF",
  tickCanceled: "#7D8E9F",
  tickTriggered: "#C3A5F5",
};

/** Colors of diagram figures, which the embedded editors read as `--lum-palette-figure-…`. */
export const figure = {
  canvas: "#F5F7F9",
  dot: "#D5DCE3",
  lane: "#FFFFFF",
  laneHead: "#EDF1F5",
  laneLine: "#C4CDD6",
  task: "#FFFFFF",
  taskLine: "#74828F",
  label: "#17212B",
  flow: "#55636F",
  start: "#E2F3E9",
  startLine: "#2B8052",
  end: "#FCEAE8",
  endLine: "#BC2A22",
  event: "#FFF3D6",
  eventLine: "#97690A",
  gateway: "#FFF3D6",
  gatewayLine: "#97690A",
  people: "#2550C4",
  service: "#0B6B70",
  document: "#7A3E92",
  agent: "#A34A00",
  note: "#4D5A67",
  passed: "#66BB6A",
  current: "#42A5F5",
  breakpoint: "#FF0000",
  breakpointHit: "#00FF00",
  breakpointOff: "#808080",
  hover: "#9DF5F8",
  hoverOver: "#F7F589",
  passes: "#741192",
  flowPasses: "#DF17AD",
};

const themed = <Colors extends object>(colors: Colors, prefix: string) =>
  Object.fromEntries(
    Object.entries(colors).map(([name, light]) => [name, `var(--lum-palette-${prefix}${name}, ${light})`]),
  ) as Record<keyof Colors, string>;

/** The colors as CSS values: those of the page's theme, else the light ones. */
export const themedColor = themed(color, "");
export const themedFigure = themed(figure, "figure-");

const mark = (width: number, line: string) => ({
  outline: `${width}px ${line} !important`,
  outlineOffset: `${-width}px !important`,
});

/**
 * Rules for users who have chosen a few colors for all pages. There the browser drops the backgrounds and shadows that
 * frame what lies on top, and mark what is chosen.
 */
export const forcedColors = {
  [`:is(dialog, ${["dialog", "alertdialog", "menu", "listbox", "tooltip"].map((role) => `[role=${role}]`).join(", ")})`]:
    mark(1, "solid CanvasText"),
  ':is([aria-pressed="true"], [aria-selected="true"], [aria-current="true"], [aria-current="page"], [aria-current="step"])':
    mark(2, "dashed Highlight"),
  ":focus-visible": mark(3, "solid Highlight"),
};

/** The same as the text of a style sheet, for what is inside of the elements that a selector matches. */
export function forcedColorsRule(selector = ""): string {
  const rules = Object.entries(forcedColors).map(
    ([target, { outline, outlineOffset }]) =>
      `${selector} ${target} { outline: ${outline}; outline-offset: ${outlineOffset}; }`,
  );
  return `@media (forced-colors: active) { ${rules.join(" ")} }\n`;
}

/** A style rule that declares each color as `--<name>`, for the outermost element of an embeddable. */
export function paletteRule(selector: string): string {
  const variables = Object.entries(themedColor).map(([name, value]) => `--${name}: ${value};`);
  const forced = `@media (forced-colors: active) { ${selector} { --off: GrayText; } }`;
  return `${selector} { ${variables.join(" ")} }\n${forced}\n${forcedColorsRule(selector)}`;
}

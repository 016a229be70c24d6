export { color, figure } from "#base/palette";

export const radius = {
  tag: 4,
  control: 6,
  panel: 8,
  dialog: 10,
  chip: 12,
};

export const height = {
  tabs: 40,
  bar: 44,
  chips: 32,
  listHead: 28,
  listRow: 30,
  listFoot: 36,
  treeRow: 30,
  callRow: 26,
  callRowWithMessage: 44,
  strip: 36,
  saveBar: 52,
  modelerToolbar: 48,
  paletteGroup: 40,
  paletteItem: 32,
  control: 28,
  controlInForm: 32,
  iconButton: 28,
  iconButtonSmall: 24,
  chip: 24,
  tag: 20,
  menuItem: 28,
};

export const width = {
  rail: 176,
  railFolded: 48,
  detail: 360,
  detailNarrow: 300,
  sidePanel: 300,
  systemProperties: 336,
  calls: 560,
  dialogSmall: 440,
  dialog: 700,
  dialogLarge: 960,
  field: 320,
  label: 150,
  gapAroundScreen: 8,
};

export const drawer = {
  open: 324,
  least: 200,
  narrow: 218,
};

/** A call in the strip of the API Drawer; its height follows the logarithm of the duration. */
export const tick = { width: 4, gap: 2, least: 4, most: 18 };

/** Windows narrower than this get the compact layout. */
export const narrowBelow = 1280;

/** Narrower ones, such as a window at a zoom of 400 %, have one below the other what else stands side by side. */
export const oneColumnBelow = 640;

export const type = {
  page: {
    size: 22,
    line: 28,
    weight: 600,
  },
  title: {
    size: 15,
    line: 20,
    weight: 600,
  },
  strong: {
    size: 13,
    line: 20,
    weight: 600,
  },
  action: {
    size: 13,
    line: 20,
    weight: 500,
  },
  body: {
    size: 13,
    line: 20,
    weight: 400,
  },
  small: {
    size: 12,
    line: 16,
    weight: 400,
  },
  group: {
    size: 11,
    line: 16,
    weight: 500,
  },
  code: {
    size: 12,
    line: 19,
    weight: 400,
  },
};

export const font = {
  text: '"IBM Plex Sans", system-ui, sans-serif',
  code: '"IBM Plex Mono", ui-monospace, Consolas, monospace',
};

export const shadow = {
  row: "0 1px 2px #17212B14, 0 2px 8px #17212B1F",
  dialog: "0 2px 6px #17212B1A, 0 12px 32px #17212B33",
};

export const motion = {
  quick: "120ms ease-out",
  panel: "180ms ease-out",
  rowStrip: "700ms cubic-bezier(0.05, 0.9, 0.1, 1)",
  showLoadingAfter: 200,
};

/** For text that only screen readers get. */
export const spoken = {
  position: "absolute",
  width: 1,
  height: 1,
  margin: 0,
  overflow: "hidden",
  clipPath: "inset(50%)",
} as const;

/** Hides a button until the pointer is near. A finger would press it unseen, so on a touch screen it always shows. */
export const hiddenFromAfar = { "@media not all and (any-pointer: coarse)": { opacity: 0 } };

/** Shows only in forced colors, which drop backgrounds and shadows. */
export const forcedFrame = { outline: "1px solid transparent", outlineOffset: -1 };

/** Room for the color that marks a row at its left. Forced colors would draw it at every row. */
export const unmarkedEdge = {
  borderLeft: "3px solid transparent",
  "@media (forced-colors: active)": { borderLeftColor: "Canvas" },
};

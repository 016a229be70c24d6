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

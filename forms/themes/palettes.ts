/** The few colors from which all variables of a built-in theme are derived. */
export interface Palette {
  surface: string;
  /** Headers and alternate rows. */
  raised: string;
  /**
   * The fill of an entry field, and of a checkbox or radio button that is off.
   */
  field: string;
  text: string;
  label: string;
  /**
   * Borders and separators, the edges of disabled controls and the shapes of the loading
   * placeholders.
   */
  line: string;
  /** The edge of a control: at least 3:1 against the surface. */
  edge: string;
  /** Sets a popup off from the surface. */
  shadow: string;
  hover: string;
  pressed: string;
  selected: string;
  accent: string;
  accentHover: string;
  accentPressed: string;
  /**
   * Text and marks on top of the accent, so the two must contrast: white on the classic blue,
   * nearly black on the light blue of the dark palette.
   */
  onAccent: string;
  visited: string;
  disabled: string;
  disabledField: string;
  error: string;
  errorField: string;
  warning: string;
  warningField: string;
  success: string;
  tooltip: string;
  onTooltip: string;
}

/**
 * A change here also reaches the fallback theme, and lightPalette wherever that doesn't set the
 * color itself.
 */
export const classicPalette: Palette = {
  surface: "#ffffff",
  raised: "#f2f4f7",
  field: "#f4f5f8",
  text: "#22262e",
  label: "#4b5262",
  line: "#d5d9e1",
  edge: "#7b8294",
  shadow: "0px 4px 16px 0px rgba(0, 0, 0, 0.28)",
  hover: "#eceff6",
  pressed: "#dde2ef",
  selected: "#e2e6f8",
  accent: "#2e3d98",
  accentHover: "#25327e",
  accentPressed: "#1c2662",
  onAccent: "#ffffff",
  visited: "#63339a",
  disabled: "#6a7080",
  disabledField: "#eeeff2",
  error: "#c02717",
  errorField: "#fdf1f0",
  warning: "#8a4b00",
  warningField: "#fff5e5",
  success: "#1c7a43",
  tooltip: "#2b303b",
  onTooltip: "#ffffff",
};

/**
 * The spread comes first so that the colors below win. Those not listed, such as surface, edge and
 * error, are the classic ones.
 */
export const lightPalette: Palette = {
  ...classicPalette,
  raised: "#f5f7fa",
  field: "#ffffff",
  text: "#1a2130",
  line: "#dbe0e8",
  hover: "#eff3f9",
  pressed: "#dfe7f3",
  selected: "#e4eefd",
  accent: "#1d5bd0",
  accentHover: "#174bae",
  accentPressed: "#123c8c",
};

/**
 * Builds on no other palette, so it has to list every color. The accent gets lighter on hover and
 * press, where the other palettes darken it.
 */
export const darkPalette: Palette = {
  surface: "#1b2029",
  raised: "#242b37",
  field: "#141820",
  text: "#e8ecf3",
  label: "#b6bfce",
  line: "#394252",
  edge: "#7e899d",
  shadow: "0px 0px 0px 1px #566177, 0px 6px 20px 0px rgba(0, 0, 0, 0.6)",
  hover: "#2a3342",
  pressed: "#344054",
  selected: "#213a63",
  accent: "#85b2ff",
  accentHover: "#a3c5ff",
  accentPressed: "#c2d9ff",
  onAccent: "#0e1626",
  visited: "#c9abff",
  disabled: "#939dae",
  disabledField: "#232933",
  error: "#ff9a8f",
  errorField: "#391f20",
  warning: "#ffc475",
  warningField: "#372b17",
  success: "#74d59b",
  tooltip: "#e8ecf3",
  onTooltip: "#141820",
};

/** The color select's palette, and the color notations that the color picker reads and writes. */

/** Channels from 0 to 255, and the opacity from 0 to 1. */
export interface Rgba {
  r: number;
  g: number;
  b: number;
  a: number;
}

/** Values are stored and compared exactly as they stand here. */
export const palette: readonly { value: string; label: string }[] = [
  { value: "#dddddd", label: "QV Light Border" },
  { value: "#111b58", label: "QV Navy" },
  { value: "#2e3d98", label: "QV Indigo" },
  { value: "#4f3690", label: "QV Plum" },
  { value: "#00b8ba", label: "QV Teal" },
  { value: "#09bcef", label: "QV Light Blue" },
  { value: "#7e929f", label: "QV Steel" },
  { value: "#e1e8f6", label: "QV Cloud" },
  { value: "#df3324", label: "Firebrick" },
  { value: "#f05822", label: "Burnt" },
  { value: "#eeb111", label: "Discovery" },
  { value: "#8cc53e", label: "Green" },
  { value: "#08a61a", label: "Emerald" },
  { value: "#006353", label: "Pine" },
  { value: "#007599", label: "Cerulean" },
  { value: "#0084ce", label: "Lake" },
  { value: "#a0006b", label: "Magenta" },
  { value: "#ba004C", label: "Madder Red" },
  { value: "#e00051", label: "Raspberry" },
  { value: "#000000", label: "Black" },
  { value: "#333333", label: "Dark Grey" },
  { value: "#999999", label: "Mid-light Grey" },
  { value: "#ffffff", label: "White" },
  { value: "transparent", label: "Transparent" },
  { value: "", label: "None" },
];

/** The hex text of `rgb(…)` or `rgba(…)`; a text with "#" as it is; nothing for any other text. */
export function toHexText(text: string): string | undefined {
  const [, name, list = ""] = /^(rgba?)\(([^)]*)/i.exec(text) ?? [];
  if (!name) return text.includes("#") ? text : undefined;
  const [r, g, b, a = "1"] = list.trim().split(/[\s,/]+/);
  const color = {
    r: readChannel(r, 255),
    g: readChannel(g, 255),
    b: readChannel(b, 255),
    a: readChannel(a, 1),
  };
  return isComplete(color) ? formatHex(color) : undefined;
}

/** Six digits, or eight for a color that isn't opaque. */
export function formatHex({ r, g, b, a }: Rgba): string {
  const channels = a < 1 ? [r, g, b, a * 255] : [r, g, b];
  return `#${channels.map((channel) => Math.round(channel).toString(16).padStart(2, "0")).join("")}`;
}

/** Reads the short or the long form; surplus digits are ignored. Nothing if a channel has no digit. */
export function parseHex(text: string): Rgba | undefined {
  const digits = text.replace(/^#/, "");
  const size = digits.length < 6 ? 1 : 2;
  const channel = (index: number) =>
    Number.parseInt(digits.slice(index * size, (index + 1) * size).repeat(2 / size), 16);
  const a = digits.length === 4 * size ? Math.round((channel(3) / 255) * 100) / 100 : 1;
  const color = { r: channel(0), g: channel(1), b: channel(2), a };
  return isComplete(color) ? color : undefined;
}

const isComplete = (color: Rgba): boolean => Object.values(color).every((channel) => channel >= 0);

/** A number or a percentage, limited to the range from 0 to `max`. */
function readChannel(text = "", max: number): number {
  const number = Number.parseFloat(text) * (text.endsWith("%") ? max / 100 : 1);
  return Math.min(Math.max(number, 0), max);
}

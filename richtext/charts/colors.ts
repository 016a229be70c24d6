/*
 * Settles the colors of a chart's parts. A point's or series' own color wins, then the `colors`
 * option, then the theme's primary list, then the built-in palette, with the position choosing
 * within a list. An own color that is an empty string counts as unset.
 */
import type { ChartOptions } from "./chart-model.ts";

export const ChartPalette = [
  "#3b82f6",
  "#ef4444",
  "#10b981",
  "#f59e0b",
  "#6366f1",
  "#ec4899",
  "#8b5cf6",
  "#14b8a6",
  "#f97316",
  "#06b6d4",
] as const;

/** The palette repeats after its last color. */
export function paletteColor(index: number, palette: readonly string[] = ChartPalette): string {
  // An empty palette makes the index NaN, so the lookup yields undefined and the first built-in
  // color steps in.
  return palette[index % palette.length] ?? ChartPalette[0];
}

export function randomPaletteColor(): string {
  return paletteColor(Math.floor(Math.random() * ChartPalette.length));
}

/** The own color of a point or series, else that of its position. */
export function colorOf(item: { color?: string } | undefined, index: number, options: ChartOptions): string {
  return item?.color || paletteColor(index, getColors(options));
}

function getColors({ colors, theme }: ChartOptions): readonly string[] {
  return colors?.length ? colors : (theme?.colors?.primary ?? ChartPalette);
}

export const getTextColor = ({ theme }: ChartOptions) => theme?.colors?.text || "#222";
export const getBackgroundColor = ({ theme }: ChartOptions) => theme?.colors?.background || "#fff";
export const getGridColor = ({ theme }: ChartOptions) => theme?.colors?.grid || "#e5e7eb";

/** Converts "#rrggbb" and "rgb(…)". Any other color stays opaque. */
export function colorWithOpacity(given: string | undefined, alpha: number): string {
  const color = given || randomPaletteColor();
  // "#3b82f6" with 0.7 becomes "rgba(59, 130, 246, 0.7)". An alpha already in the color is
  // dropped, and "#abc" doesn't match.
  const hex = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})/i.exec(color)?.slice(1);
  const decimal = /^rgb\D*(\d+)\D+(\d+)\D+(\d+)/.exec(color)?.slice(1);
  const channels = hex?.map((digits) => Number.parseInt(digits, 16)) ?? decimal;
  return channels ? `rgba(${channels.join(", ")}, ${alpha})` : color;
}

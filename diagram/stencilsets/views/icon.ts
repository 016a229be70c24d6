import { type IconName, icons } from "../icons.ts";
import { path } from "./svg.ts";

interface Place {
  x: number;
  y: number;
  size: number;
}

/**
 * An icon that keeps its place and size when its figure is resized. A thin stroke gives its lines the weight of
 * the figure's own.
 */
export const icon = (name: IconName, color: string, place: Place) =>
  path(placed(icons[name], place), {
    fill: color,
    stroke: color,
    "stroke-width": 0.3,
    "dg:anchors": "left top",
  });

/** The box that icon paths are drawn in. */
const box = 256;

/** What the numbers of a path command are: places, lengths (r) or neither (-). */
const numbersOf: Record<string, string> = { h: "x", v: "y", a: "rr---xy" };

/**
 * The path with its coordinates written out for a place in a figure. A transform would do on screen, but the
 * editor reads sizes from the coordinates.
 */
function placed(data: string, { x, y, size }: Place): string {
  const scale = size / box;
  return data.replace(/([a-z])([^a-z]*)/gi, (_, command: string, text: string) => {
    const kinds = numbersOf[command.toLowerCase()] ?? "xy";
    const origin = command === command.toUpperCase() ? { x, y } : { x: 0, y: 0 };
    const numbers = (text.match(/-?\d*\.?\d+/g) ?? []).map((number, index) => {
      const kind = kinds[index % kinds.length];
      if (kind === "-") return number;
      const offset = kind === "x" ? origin.x : kind === "y" ? origin.y : 0;
      return Math.round((Number(number) * scale + offset) * 1000) / 1000;
    });
    return command + numbers.join(" ");
  });
}

/** Pictures that controls draw from a value, as style declarations. */
import { stripAllTags } from "#base/sanitize";

/** A dot in the given color, left of a field's open button. Empty without a color. */
export function getColorIndicator(value: unknown): string {
  const color = stripAllTags(value).replace(/[^\w#(),.%/ -]/g, "");
  if (!color) return "";
  const circle = `<circle cx="50" cy="50" r="45" fill="${color}" stroke="black" stroke-width="2"/>`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100">${circle}</svg>`;
  return `background-size: 18px 18px; background-repeat:no-repeat; background-position: calc(100% - 40px) center; ${toBackgroundImage(svg)}`;
}

/** As an image, an SVG document runs no script and loads nothing. */
export function toBackgroundImage(svg: string): string {
  const bytes = Array.from(new TextEncoder().encode(svg), (byte) => String.fromCharCode(byte));
  return `background-image: url(data:image/svg+xml;base64,${btoa(bytes.join(""))});`;
}

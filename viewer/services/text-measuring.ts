import { type Attributes, svgElement } from "#base/svg";
import type { Size } from "./page-geometry.ts";

/** Of the font size. Stands in for the font's metrics where there is no page. */
const averageCharacterWidth = 0.55;

/** The size in pixels of one or more lines, as the page lays them out in SVG. */
export function measureText(
  text: string | string[],
  attributes: Attributes = {},
  page: Document | undefined = globalThis.document,
): Size {
  const lines = [text].flat();
  if (!page) {
    const fontSize = Number.parseFloat(String(attributes["font-size"] ?? 16));
    const longest = Math.max(0, ...lines.map((line) => line.length));
    return { width: longest * fontSize * averageCharacterWidth, height: lines.length * fontSize };
  }
  const spans = lines.map((line, n) => svgElement("tspan", { x: 0, y: 0, dy: `${n}em` }, line));
  const element = svgElement("text", { x: 0, y: 0, ...attributes }, ...spans) as SVGTextElement;
  const svg = page.body.appendChild(svgElement("svg", { style: "position: fixed" }, element));
  const { width, height } = element.getBBox();
  svg.remove();
  return { width, height };
}

/** Breaks a text at white space into lines of at most `maxWidth`. A wider word stands alone on its line. */
export function wrapText(text: string, maxWidth: number, attributes: Attributes, page?: Document): string[] {
  const lines: string[][] = [[]];
  for (const word of text.split(/\s+/)) {
    const line = lines.at(-1) ?? [];
    if (measureText([...line, word].join(" "), attributes, page).width > maxWidth) lines.push([word]);
    else line.push(word);
  }
  return lines.map((words) => words.join(" ")).filter((line, n) => n > 0 || line !== "");
}

import type { Point } from "#sandbox/models/bpmn";
import { paint } from "./paint.ts";

const lineHeight = 15;
/** East Asian letters are as wide as they are high. */
const letterWidth = (text: string): number =>
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u.test(text) ? 12 : 6.3;

interface Place extends Point {
  /** Width at which lines wrap. */
  width: number;
  /** Alignment relative to the point. */
  grows?: "up" | "down" | "both";
  color?: string;
  align?: "start" | "middle";
  turned?: boolean;
}

/** Writes a name in as many lines as it takes. */
export function drawText(text: string, place: Place): string {
  if (!text) return "";
  const { x, y, width, grows = "both", color = paint.label, align = "middle", turned } = place;
  const lines = breakLines(text, width);
  const height = lines.length * lineHeight;
  const top = grows === "down" ? y : grows === "up" ? y - height : y - height / 2;
  const turn = turned ? ` transform="rotate(270 ${x} ${y})"` : "";
  const spans = lines
    .map((line, index) => `<tspan x="${x}" y="${top + index * lineHeight + 11.5}">${escaped(line)}</tspan>`)
    .join("");
  return `<text fill="${color}" text-anchor="${align}"${turn}>${spans}</text>`;
}

function breakLines(text: string, width: number): string[] {
  const lines: string[] = [];
  // As in the editor, a word that is too wide is cut. Up to the shape's border there is some room left.
  const letters = Math.floor((width + 14) / letterWidth(text));
  const pieces = new RegExp(`.{1,${letters}}`, "gu");
  for (const word of text.split(/\s+/).flatMap((word) => word.match(pieces) ?? [])) {
    const longer = `${lines.at(-1)} ${word}`;
    if (lines.length > 0 && longer.length * letterWidth(longer) <= width) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines;
}

const escaped = (text: string): string =>
  text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");

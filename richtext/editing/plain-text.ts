import { closestElement, isElement, isText } from "#richtext/html";
import { preformatted } from "./blanks.ts";
import { isInline } from "./lines.ts";
import { isAtom, isBlock, isPicture, labels } from "./structure.ts";

const rows = "tr, .table-row, .table-header-row";

/**
 * A piece of markup as text, with a line for each block and row, and pictures between lines. An empty block is an empty
 * line.
 */
export function plainTextOf(piece: Node): string {
  const lines: string[] = [];
  let line: string | undefined;
  const endLine = () => {
    lines.push(line ?? "");
    line = undefined;
  };
  const readText = (node: Text) => {
    const isPreformatted = closestElement(node, preformatted) !== null;
    if (!isPreformatted && !isInline(node)) return;
    const text = isPreformatted
      ? node.data.replaceAll(" ", "\u00a0")
      : node.data.replace(/[ \t\n\f\r]+/g, " ");
    for (const part of text.split(/(\n)/)) {
      if (part === "\n") endLine();
      else if (part) line = (line ?? "") + part;
    }
  };
  const readRow = ({ children }: Element) => {
    if (line !== undefined) endLine();
    // A merged cell is followed by empty ones.
    const textOf = (cell: Element) =>
      plainTextOf(cell).replaceAll("\n", " ") +
      "\t".repeat(Number((cell as HTMLElement).dataset.colspan ?? 1) - 1);
    line = Array.from(children, textOf).join("\t");
    endLine();
  };
  const read = (node: Node) => {
    if (isText(node)) readText(node);
    else if (node.nodeName === "BR") endLine();
    else if (isElement(node) && node.matches(rows)) readRow(node);
    else if (!isElement(node) || !node.matches(labels)) {
      const isBorder = isBlock(node) || isPicture(node);
      if (isBorder && line !== undefined) endLine();
      if (!isPicture(node)) node.childNodes.forEach(read);
      if (isBorder && (line !== undefined || !(node.hasChildNodes() || isAtom(node)))) endLine();
    }
  };
  read(piece);
  if (line !== undefined) endLine();
  // The blanks at the ends of the piece can be between words.
  return lines
    .join("\n")
    .replace(/ *\n */g, "\n")
    .replace(/ +/g, " ")
    .replaceAll("\u00a0", " ");
}

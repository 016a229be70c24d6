import { closestElement, isElement, isText, textsByColumn } from "#richtext/html";
import { preformatted } from "./blanks.ts";
import { isInline } from "./lines.ts";
import { isAtom, isBlock, isPicture, labels } from "./structure.ts";

const tables = "table:not(:has(caption)), .html-editor-table";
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
  const readTable = (table: Element) => {
    const own = [...table.querySelectorAll(rows)].filter((row) => row.closest(tables) === table);
    const textOf = (cell: HTMLElement) => plainTextOf(cell).replaceAll("\n", " ");
    const texts = textsByColumn(
      own.map(({ children }) => [...children] as HTMLElement[]),
      textOf,
    );
    if (line !== undefined) endLine();
    lines.push(...texts.map((row) => row.join("\t")));
  };
  const read = (node: Node) => {
    if (isText(node)) readText(node);
    else if (isElement(node) && node.matches(tables) && node !== piece) readTable(node);
    else if (node.nodeName === "BR") endLine();
    else if (!(node as Partial<Element>).matches?.(labels)) {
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

import { closestElement, isBlank, isElement, isText, textNodesOf } from "#richtext/html";
import { isBlock } from "./structure.ts";

// Where white space collapses, a blank at the edge of a line or beside another doesn't show, and the browser drops it
// on the next edit. So it is written as a no-break space, as browsers do.

/** The text as nodes that show its line breaks, blanks and tabs. `keepBlanks` cares for those at its ends. */
export function textWithBreaks(text: string): ChildNode[] {
  return text
    .split(/(\r\n?|\n)/)
    .flatMap((part) => (/^[\r\n]/.test(part) ? document.createElement("br") : textWithBlanks(part)));
}

function textWithBlanks(text: string): ChildNode[] {
  return text.split(/(\t+)/).flatMap((part) => {
    if (part === "") return [];
    if (!part.startsWith("\t")) return new Text(part.replace(/ (?= )/g, "\u00a0"));
    const tabs = document.createElement("span");
    tabs.style.whiteSpace = "pre";
    tabs.append(part);
    return tabs;
  });
}

/** What shows line breaks and blanks by itself, in markup that may not be in the page. */
export const preformatted = 'pre, [style*="white-space: pre"]';

/** Keeps the line breaks and blanks of preformatted text that goes to a place which wouldn't show them. */
export function keepBreaks(parent: Node, source: Node, place?: Node): void {
  if (!closestElement(source, preformatted) || (place && !collapsesBlanks(place))) return;
  for (const text of textNodesOf(parent)) if (text.length > 0) text.replaceWith(...textWithBreaks(text.data));
}

/** Keeps the blanks where two texts meet, or where the one that is given meets the edge of its line. */
export function keepBlanks(before: Text | undefined, after: Text | undefined): void {
  const startsBlank = after && /^[ \t\n\f\r]/.test(after.data) && collapsesBlanks(after);
  if (before && (!after || startsBlank)) {
    // Blanks that start a line didn't show before either.
    const previous = leafBeside(before, "previousSibling")?.nodeName ?? "BR";
    if (!isBlank(before.data) || previous !== "BR") hold(before, /[ \t\n\f\r]+$/);
  } else if (startsBlank) hold(after, /^[ \t\n\f\r]+/);
  else if (before && after) {
    // Between two words, the row can end at a blank again.
    const line = (textBeside(before, "previousSibling")?.data ?? "") + before.data;
    if (/\S\u00a0$/.test(line)) hold(before, /\u00a0$/, " ");
    else if (/\S$/.test(line)) hold(after, /^\u00a0(?=\S)/, " ");
  }
}

/** The same at a caret, after something was deleted there. */
export function keepBlanksAt(caret: Range): void {
  const marker = new Text();
  caret.insertNode(marker);
  keepBlanks(textBeside(marker, "previousSibling"), textBeside(marker, "nextSibling"));
  marker.remove();
  caret.collapse(true);
}

/** The text next to the node in its line, whatever markup lies between. */
export function textBeside(node: Node, side: "previousSibling" | "nextSibling"): Text | undefined {
  const leaf = leafBeside(node, side);
  return isText(leaf) ? leaf : undefined;
}

/** That text, or a break or picture that lies before it. */
function leafBeside(node: Node, side: "previousSibling" | "nextSibling"): Node | undefined {
  let next: Node | null = node[side];
  if (!next) {
    const parent = node.parentNode;
    return parent && !isBlock(parent) ? leafBeside(parent, side) : undefined;
  }
  if (isBlock(next)) return undefined;
  while (next.firstChild && next.lastChild) next = side === "nextSibling" ? next.firstChild : next.lastChild;
  const isLeaf = isText(next) ? next.length > 0 : isElement(next) && next.matches("br, img, svg, canvas");
  return isLeaf ? next : leafBeside(next, side);
}

export function collapsesBlanks(node: Node): boolean {
  const element = closestElement(node, "*");
  if (!element) return true;
  // A line that isn't in the page yet has no computed style.
  return !/^(pre(-wrap)?|break-spaces)$/.test(
    getComputedStyle(element).whiteSpace || element.style.whiteSpace,
  );
}

function hold(text: Text, blanks: RegExp, blank = "\u00a0"): void {
  const found = blanks.exec(text.data);
  if (!found || !collapsesBlanks(text)) return;
  // Replacing them at once would move a caret behind them to their front.
  text.insertData(found.index, blank);
  text.deleteData(found.index + 1, found[0].length);
}

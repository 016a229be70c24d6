import { emptyCopyOf, isBlockElement, isElement, isText } from "#richtext/html";
import { isAtom } from "./structure.ts";

/** Markup that only gives text a look, unlike a link or a comment. */
export function isFormat(element: HTMLElement): boolean {
  if (element.localName !== "span")
    return element.matches("b, strong, i, em, u, s, strike, font, sub, sup, small, code");
  return (
    [...element.classList].every((name) => name.startsWith("format-")) &&
    !element.matches("[data-comment-id]")
  );
}

/** The formats of the first text in a range, or of that at a caret, innermost first. */
export function formatsAround(range: Range): HTMLElement[] {
  const formats: HTMLElement[] = [];
  for (let node: Node | null = firstText(range); node && !isBlockElement(node); node = node.parentNode)
    if (isElement(node) && !isAtom(node) && isFormat(node)) formats.push(node);
  return formats;
}

/** Copies of the formats, within each other and without content. */
export function withFormats(formats: HTMLElement[]): HTMLElement | undefined {
  let copy: HTMLElement | undefined;
  for (const format of formats) {
    const outer = emptyCopyOf(format);
    if (copy) outer.append(copy);
    copy = outer;
  }
  return copy;
}

function firstText({ startContainer, startOffset, commonAncestorContainer, collapsed }: Range): Node {
  if (collapsed || (isText(startContainer) && startOffset < startContainer.length)) return startContainer;
  const walker = document.createTreeWalker(commonAncestorContainer, NodeFilter.SHOW_TEXT);
  const child = startContainer.childNodes[startOffset];
  if (isText(child)) return child;
  walker.currentNode = child ?? startContainer;
  return walker.nextNode() ?? startContainer;
}

// Turns lines into list items and back. Nodes are moved, so links, images and formats stay.
import { isAtom, isFrame, isIsolated } from "#richtext/editing";
import { hasContent, isBlank, isBlockElement, isElement, isText } from "#richtext/html";
import { createBreakElement, createDivElement, createTaggedElement } from "#richtext/ui";

type Line = ChildNode[];

export const listSelector = "ul, ol";

/** One item for each line that has content. */
export function linesToItems(content: DocumentFragment): HTMLElement[] {
  const items = splitLines(content).map((line) => {
    const item = createTaggedElement("li");
    item.append(...line);
    item.normalize();
    const { firstChild, lastChild } = item;
    if (isText(firstChild)) firstChild.data = firstChild.data.trimStart();
    if (isText(lastChild)) lastChild.data = lastChild.data.trimEnd();
    return item;
  });
  return items.filter(hasContent);
}

/** One block with a line for each item at any depth. */
export function itemsToLines(list: HTMLElement): HTMLElement {
  const block = createDivElement();
  for (const line of linesOfItems(list)) {
    const last = block.lastChild;
    const startsLine =
      !last || isBlockElement(last) || last.nodeName === "BR" || isBlockElement(line[0] ?? null);
    if (!startsLine) block.append(createBreakElement());
    block.append(...line);
  }
  if (!block.hasChildNodes()) block.append(createBreakElement());
  return block;
}

/** An item can go on behind a nested list. */
function linesOfItems(parent: Element): Line[] {
  const lines: Line[] = [[]];
  for (const node of parent.childNodes) {
    if (isElement(node) && node.matches(`li, ${listSelector}`)) lines.push(...linesOfItems(node), []);
    else lines.at(-1)?.push(node);
  }
  return lines.filter((line) => line.some((node) => !isText(node) || !isBlank(node.data)));
}

function splitLines(parent: ParentNode): Line[] {
  const lines: Line[] = [];
  for (const node of [...parent.childNodes]) {
    const own = linesOf(node);
    const [first = [], ...others] = isBlockElement(node) ? [[], ...own, []] : own;
    lines.push([...(lines.pop() ?? []), ...first], ...others);
  }
  return lines;
}

/** The first line of an inline node continues the line before it. */
function linesOf(node: ChildNode): Line[] {
  if (isText(node)) return node.data.split("\n").map((text) => [new Text(text)]);
  if (!isElement(node)) return [];
  if (node.localName === "br") return [[], []];
  if (node.matches(listSelector)) return [...node.children].map((item) => [...item.childNodes]);
  if (node.localName === "div" && [...node.attributes].every(({ value }) => value === ""))
    return splitLines(node);
  if (isAtom(node) || isFrame(node) || isIsolated(node) || !node.querySelector("br")) return [[node]];
  // Each line keeps the format that spanned them all.
  return splitLines(node).map((line, index) => {
    const copy = node.cloneNode() as HTMLElement;
    if (index > 0) copy.removeAttribute("id");
    copy.append(...line);
    return [copy];
  });
}

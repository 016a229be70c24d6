import { closestElement, isBlockElement, isElement, isText } from "#richtext/html";

// What editing may not tear, for the markup of every plugin: a document can be edited without the plugin that made it.
// A plugin that writes such markup adds it here.

export const cells = "td, th, .table-cell, .table-header-cell";

/** They are edited inside, and no edit crosses their border. */
const isolated = [
  `${cells}, caption`,
  "pre:not(.code-block > pre), .code-block code",
  ".block-content",
  ".footnotes-section",
  "summary, figcaption",
].join();

/** They hold isolated elements in fixed places: removed as a whole, or only emptied. */
const frames = [
  "table, thead, tbody, tfoot, tr, colgroup, .html-editor-table, .table-row, .table-header-row",
  ".code-block, .code-block > pre",
  ".editor-block",
].join();

/** They are selected and deleted as one. */
const atoms = ["img, hr, svg, canvas, video, audio", ".chart-container", '[contenteditable="false"]'].join();

/** Atoms without text that belong to what is in front of them, and stay with it when a line is cut in two. */
const markers = ".comment-marker";

/** They hold only what goes into a line, so a block that is inserted there follows them. */
const textOnly = "pre, .code-block, caption, summary, figcaption";

/** Parts of a frame that only its plugin changes. */
export const labels = ".code-header";

const root = ".html-editor";

/** Stands on lines of its own, or holds such lines. */
export function isBlock(node: Node | null | undefined): boolean {
  return isBlockElement(node) || (node?.nodeName === "CODE" && isIsolated(node));
}

export function isRoot(node: Node | null): boolean {
  return isElement(node) && node.matches(root);
}

/** Whether text gets a line of its own there, which can be cut in two without the element. */
export function holdsLines(node: Node | null): boolean {
  return isElement(node) && node.matches(`${root}, details, figure`);
}

/** The content area is, too. */
export function isIsolated(node: Node | null): boolean {
  return isElement(node) && node.matches(`${root}, ${isolated}`);
}

export function isFrame(node: Node | null): boolean {
  return isElement(node) && node.matches(frames) && !isRoot(node);
}

export function isAtom(node: Node | null): boolean {
  return isElement(node) && node.matches(atoms) && !isFrame(node) && !isIsolated(node);
}

export function isMarker(node: Node | null | undefined): node is Element {
  return isElement(node) && node.matches(markers);
}

export function isInLabel(node: Node): boolean {
  return closestElement(node, labels) !== null;
}

/** The label of the frame that a node lies in, if the frame has one. */
export function labelAround(node: Node): HTMLElement | null {
  return closestElement(node, `:has(> ${labels})`)?.querySelector<HTMLElement>(`:scope > ${labels}`) ?? null;
}

/** The isolated element around a node. The editor itself may stand in a cell of the host page. */
export function areaOf(node: Node): HTMLElement | null {
  return closestElement(node, `${root}, ${isolated}`);
}

/** An atom that a click selects. Others, such as a mention or a footnote's number, are a part of the text. */
export function isPicture(node: Node | null): boolean {
  return isAtom(node) && (isBlock(node) || (node as HTMLElement).matches("img, canvas, video"));
}

/** The outermost atom that a node is or lies in. */
export function atomAround(node: Node): HTMLElement | undefined {
  let atom: HTMLElement | undefined;
  for (let current: Node | null = node; current && !isIsolated(current); current = current.parentNode)
    if (isAtom(current)) atom = current as HTMLElement;
  return atom;
}

/** The frame whose own parts a node is among, such as a row or a code block's header. */
export function frameAround(node: Node): HTMLElement | undefined {
  const nearest = closestElement(node, `${root}, ${isolated}, ${frames}`);
  return nearest && isFrame(nearest) ? nearest : undefined;
}

/** The isolated elements that a frame holds, without those within them. Other nodes have none. */
export function partsOf(frame: Node): HTMLElement[] {
  if (!isElement(frame) || !isFrame(frame)) return [];
  return [...frame.querySelectorAll<HTMLElement>("*")].filter(
    (element) => isIsolated(element) && areaOf(element.parentNode ?? element) === areaOf(frame),
  );
}

/** What a block has to follow that is inserted at a node which no block may go into. */
export function textOnlyAround(node: Node): HTMLElement | undefined {
  const element = closestElement(node, `${root} :is(${textOnly})`);
  const parent = element?.parentNode;
  return element && parent ? (textOnlyAround(parent) ?? frameAround(parent) ?? element) : undefined;
}

/** Texts, breaks and atoms. */
export function* leavesOf(parent: Node): Generator<Node> {
  for (let node = parent.firstChild; node; node = node.nextSibling) {
    if (isText(node) || node.nodeName === "BR" || isAtom(node)) yield node;
    else if (isElement(node)) yield* leavesOf(node);
  }
}

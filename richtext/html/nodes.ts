// Nodes in a frame have that frame's classes, so `instanceof` can't tell what a node of the content is.

const blockTags = new Set(
  `address article aside blockquote caption col colgroup dd details div dl dt figcaption figure footer
  h1 h2 h3 h4 h5 h6 header hr li main nav ol p pre section summary table tbody td tfoot th thead tr ul`.split(
    /\s+/,
  ),
);

export function isElement(node: Node | EventTarget | null | undefined): node is HTMLElement {
  return (node as Node | null | undefined)?.nodeType === Node.ELEMENT_NODE;
}

export function isText(node: Node | null | undefined): node is Text {
  return node?.nodeType === Node.TEXT_NODE;
}

/** By its tag, whatever the style sheets say. */
export function isBlockElement(node: Node | null | undefined): boolean {
  return isElement(node) && blockTags.has(node.localName);
}

/** Like `closest`, also for a text node or the target of an event. */
export function closestElement(
  start: Node | EventTarget | null | undefined,
  selector: string,
): HTMLElement | null {
  const element = isElement(start) ? start : (start as Node | null | undefined)?.parentElement;
  return element?.closest<HTMLElement>(selector) ?? null;
}

/** Only white space that HTML collapses; a no-break space isn't blank. */
export function isBlank(text: string | null): boolean {
  return !/[^ \t\n\f\r]/.test(text ?? "");
}

/** Holds text, or something that shows without text, such as an image. */
export function hasContent(root: Element | DocumentFragment): boolean {
  const withoutText = "img, hr, svg, canvas, table, .html-editor-table, .editor-block, .comment-marker";
  return !isBlank(root.textContent) || root.querySelector(withoutText) !== null;
}

export function textNodesOf(root: Node): Text[] {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  return texts;
}

/** Replaces the element by its children. */
export function unwrap(element: Element): void {
  element.replaceWith(...element.childNodes);
}

/** The node without its content, and without its id, which only one can have. */
export function emptyCopyOf<Copied extends Node>(node: Copied): Copied {
  const copy = node.cloneNode() as Copied;
  if (isElement(copy)) copy.removeAttribute("id");
  return copy;
}

/** Replaces an element by one of another tag with the same attributes and children. */
export function changeTag(element: Element, tag: string): HTMLElement {
  const replacement = element.ownerDocument.createElement(tag);
  for (const attribute of element.attributes) replacement.setAttributeNode(attribute.cloneNode() as Attr);
  replacement.append(...element.childNodes);
  element.replaceWith(replacement);
  return replacement;
}

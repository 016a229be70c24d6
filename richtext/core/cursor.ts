import { textNodesOf } from "#richtext/html";

/** A selection counted in characters of the content's text, so that it outlasts replacing the nodes. */
export interface CursorPosition {
  offset: number;
  length: number;
}

/** An offset can't tell empty lines apart, nor the end of a line from the start of the next. The node can. */
const exactStarts = new WeakMap<CursorPosition, { node: WeakRef<Node>; offset: number }>();

export function positionOf(container: HTMLElement, range: Range): CursorPosition {
  const { startContainer, startOffset } = range;
  const position = {
    offset: textOffset(container, startContainer, startOffset),
    length: range.toString().length,
  };
  exactStarts.set(position, { node: new WeakRef(startContainer), offset: startOffset });
  return position;
}

/** A range of `length` characters at the position; a caret at the end for a position beyond the text. */
export function rangeAt(container: HTMLElement, position: CursorPosition, length: number): Range {
  const range = container.ownerDocument.createRange();
  const texts = textNodesOf(container);
  range.setStart(...(exactStart(container, position) ?? editableStart(container, texts, position.offset)));
  range.collapse(true);
  if (length <= 0) return range;
  const [last, offset] = locate(texts, position.offset + length - 1) ?? [];
  if (last && offset !== undefined) range.setEnd(last, offset + 1);
  else range.setEnd(container, container.childNodes.length);
  return range;
}

function exactStart(container: HTMLElement, position: CursorPosition): [Node, number] | undefined {
  const start = exactStarts.get(position);
  const node = start?.node.deref();
  if (!start || !node || !container.contains(node)) return undefined;
  if (start.offset > (node.nodeValue?.length ?? node.childNodes.length)) return undefined;
  return textOffset(container, node, start.offset) === position.offset ? [node, start.offset] : undefined;
}

function editableStart(container: HTMLElement, texts: Text[], offset: number): [Node, number] {
  const isEditable = (text: Text) => text.parentElement?.isContentEditable;
  const found = locate(texts, offset);
  if (found && isEditable(found[0])) return found;
  const before = found && texts.slice(0, texts.indexOf(found[0])).findLast(isEditable);
  return before ? [before, before.length] : [container, container.childNodes.length];
}

/** The text node that holds the character at this offset, and the offset in it. */
function locate(texts: Text[], offset: number): [Text, number] | undefined {
  let rest = offset;
  for (const text of texts) {
    if (rest >= 0 && rest < text.length) return [text, rest];
    rest -= text.length;
  }
  return undefined;
}

function textOffset(container: HTMLElement, node: Node, offset: number): number {
  const before = container.ownerDocument.createRange();
  before.setStart(container, 0);
  before.setEnd(node, offset);
  return before.toString().length;
}

import { closestElement, isBlank, isBlockElement, textNodesOf, unwrap } from "#richtext/html";
import { createSpanElement } from "#richtext/ui";

/**
 * Highlights the range and puts the comment's marker after it, where the range ends up as a caret. A span can't hold
 * several lines, so each gets its own. All carry the comment's id, since editing can part them from the marker.
 */
export function markComment(range: Range, id: string): void {
  const highlights = splitIntoLines(range).map(highlight);
  const last = highlights.at(-1);
  if (!last) throw new Error("The selection holds no text.");
  const marker = Object.assign(createSpanElement("comment-marker"), { contentEditable: "false" });
  for (const element of [...highlights, marker]) element.dataset.commentId = id;
  last.after(marker);
  range.setStartAfter(marker);
  range.collapse(true);
}

export function unmarkComment(container: HTMLElement, id: string): void {
  for (const element of container.querySelectorAll(`[data-comment-id="${id}"]`)) {
    if (element.matches(".commented-text")) {
      unwrap(element);
      continue;
    }
    // In markup from elsewhere, only the marker may have the id.
    const previous = element.previousElementSibling;
    if (previous?.matches(".commented-text:not([data-comment-id])")) unwrap(previous);
    element.remove();
  }
}

function highlight(range: Range): HTMLElement {
  const span = createSpanElement("commented-text");
  span.append(range.extractContents());
  range.insertNode(span);
  return span;
}

function splitIntoLines(range: Range): Range[] {
  if (![...range.cloneContents().querySelectorAll("*")].some(isBlockElement)) return [range];
  const lines: Range[] = [];
  let currentBlock: Node | undefined;
  for (const text of textNodesOf(range.commonAncestorContainer)) {
    const start = text === range.startContainer ? range.startOffset : 0;
    const end = text === range.endContainer ? range.endOffset : text.length;
    if (!range.intersectsNode(text) || isBlank(text.data.slice(start, end))) continue;
    // Its button isn't stored, and its label names the language.
    if (closestElement(text, ".code-header")) continue;
    const block = blockOf(text);
    if (block !== currentBlock) {
      const line = range.cloneRange();
      line.setStart(text, start);
      lines.push(line);
    }
    currentBlock = block;
    lines.at(-1)?.setEnd(text, end);
  }
  return lines;
}

function blockOf(node: Node): Node {
  return isBlockElement(node) || !node.parentNode ? node : blockOf(node.parentNode);
}

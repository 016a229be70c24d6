import { wrapLines } from "#richtext/editing";
import { unwrap } from "#richtext/html";
import { createSpanElement } from "#richtext/ui";

/**
 * Highlights the ranges and puts the comment's marker after them, where the first ends up as a caret. A span can't hold
 * several lines, so each gets its own. All carry the comment's id, since editing can part them from the marker.
 */
export function markComment(range: Range, id: string, further: Range[] = []): void {
  const highlights = wrapLines(range, () => createSpanElement("commented-text"), further);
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

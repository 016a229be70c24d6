import { hasContent } from "#richtext/html";
import { createDivElement } from "#richtext/ui";

// A block is a frame that can't be edited, around one content element that can, or around two text blocks.

export type BlockType = "text" | "container" | "split";
export type Direction = "horizontal" | "vertical";
export type Side = "previousElementSibling" | "nextElementSibling";

export function createBlock(type: "text" | "container", ...content: (Node | string)[]): HTMLElement {
  const element = createDivElement("block-content");
  element.contentEditable = "true";
  element.append(...content);
  return createFrame(type, `${type}-block`, element);
}

export function createSplitContainer(direction: Direction, ...halves: HTMLElement[]): HTMLElement {
  const container = createFrame("split", `split-container ${direction}`, ...halves);
  container.dataset.direction = direction;
  return container;
}

export function isBlock(element: Element | null): element is HTMLElement {
  return element?.matches(".editor-block") ?? false;
}

export function isTextBlock(element: Element | null): boolean {
  return isBlock(element) && element.dataset.blockType === "text";
}

/** The block right beside this one. Any other element between them, such as a `br`, separates them. */
export function neighborOf(block: HTMLElement, side: Side): HTMLElement | undefined {
  const sibling = block[side];
  return isBlock(sibling) ? sibling : undefined;
}

/** Of a split container, that of its first half. */
export function contentOf(block: HTMLElement): HTMLElement | null {
  return block.querySelector(".block-content");
}

/** Without text, and without an image or the like. */
export function isBlankBlock(block: HTMLElement): boolean {
  const content = contentOf(block);
  return content !== null && !hasContent(content);
}

export function isEditable(block: HTMLElement): boolean {
  return contentOf(block)?.contentEditable === "true";
}

export function setEditable(block: HTMLElement, editable: boolean): void {
  if (isEditable(block) !== editable) contentOf(block)?.setAttribute("contenteditable", String(editable));
}

/** A deep copy without ids, which have to stay unique, and without marks of editing. */
export function copyOf(element: HTMLElement): HTMLElement {
  const copy = element.cloneNode(true) as HTMLElement;
  for (const handle of copy.querySelectorAll(".resize-handle")) handle.remove();
  for (const part of [copy, ...copy.querySelectorAll("[id], .active")]) {
    part.removeAttribute("id");
    part.classList.remove("active");
  }
  return copy;
}

function createFrame(type: BlockType, className: string, ...children: HTMLElement[]): HTMLElement {
  const frame = createDivElement(`editor-block ${className}`);
  frame.contentEditable = "false";
  frame.dataset.blockType = type;
  frame.append(...children);
  return frame;
}

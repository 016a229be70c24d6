import { changeTag, isBlockElement, unwrap } from "#richtext/html";
import type { SelectedText } from "./selected-text.ts";
import { isFormatSpan, StyleClassManager, type StyleCommand, styleClassTable } from "./style-classes.ts";

/** Something that an element gives to the text in it: a class or inline style properties. */
export interface InlineFormat {
  isOn(element: HTMLElement): boolean;
  /** Takes the format off `from`, and gives it to `to`. */
  move(from: HTMLElement, to?: HTMLElement): void;
}

export function classFormat(command: StyleCommand): InlineFormat {
  const tags: string[] = styleClassTable[command].tags;
  return {
    isOn: (element) => StyleClassManager.has(element, command),
    move(from, to) {
      if (to) StyleClassManager.set(to, command);
      StyleClassManager.remove(from, command);
      if (tags.includes(from.localName)) dropIfBare(changeTag(from, "span"));
    },
  };
}

export function propertyFormat(...properties: string[]): InlineFormat {
  return {
    isOn: ({ style }) => properties.some((name) => style.getPropertyValue(name) !== ""),
    move(from, to) {
      for (const name of properties) to?.style.setProperty(name, from.style.getPropertyValue(name));
      for (const name of properties) from.style.removeProperty(name);
    },
  };
}

/** Takes the format off the selected text. The text around it keeps the format, and all markup stays. */
export function removeFormat(selected: SelectedText, format: InlineFormat): void {
  for (const text of selected.nodes) {
    const findCarrier = () => selected.ancestorsOf(text).findLast(format.isOn);
    for (let carrier = findCarrier(); carrier; carrier = findCarrier()) {
      if (!isBlockElement(carrier)) selected.isolate(carrier);
      else if (!selected.covers(carrier)) {
        // A block can't be split, so its children take the format over.
        handDown(carrier, format);
        continue;
      }
      format.move(carrier);
      dropIfBare(carrier);
    }
  }
}

/** A span around just this text: the one that it has, if that only formats, or a new one. */
export function createSpanIfNeeded(text: Text): HTMLElement {
  const parent = text.parentElement;
  return parent && isFormatSpan(parent) && parent.childNodes.length === 1 ? parent : wrap([text], "span");
}

/** Moves neighboring nodes into a new element in their place. */
export function wrap(nodes: ChildNode[], tag: string): HTMLElement {
  const wrapper = document.createElement(tag);
  nodes[0]?.before(wrapper);
  wrapper.append(...nodes);
  return wrapper;
}

export function dropIfBare(element: HTMLElement): void {
  if (element.localName === "span" && [...element.attributes].every(({ value }) => value === ""))
    unwrap(element);
}

function handDown(block: HTMLElement, format: InlineFormat): void {
  const children = [...block.childNodes];
  const heirs = children.some(isBlockElement)
    ? children.map((child) => (isBlockElement(child) ? (child as HTMLElement) : wrap([child], "span")))
    : [wrap(children, "span")];
  for (const heir of heirs) if (!format.isOn(heir)) format.move(block.cloneNode() as HTMLElement, heir);
  format.move(block);
}

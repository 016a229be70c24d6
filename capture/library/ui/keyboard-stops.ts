/** Finds the elements of a region that the keyboard can reach. */
import { enumOf } from "../base/json.ts";

/** The values of the attribute zr-keystop. */
export const KeyStop = enumOf("None", "Tab", "Arrow");
export type KeyStop = keyof typeof KeyStop;

export interface KeyboardStop {
  elem: HTMLElement;
  kind: KeyStop;
  expectedOrder: string;
}

/** In tab order. Makes the elements with a zr-keystop attribute focusable. */
export function findStops(host: Element): KeyboardStop[] {
  return inTabOrder(focusableChildren(host)).map((elem) => ({
    elem,
    kind: Object.values(KeyStop).find((kind) => kind === elem.getAttribute("zr-keystop")) ?? KeyStop.None,
    expectedOrder: elem.getAttribute("expectedOrder") ?? "",
  }));
}

export function firstFocusable(document: Document): HTMLElement | undefined {
  const candidates = [...document.querySelectorAll<HTMLElement>(":not(script)")].filter(
    ({ tabIndex }) => tabIndex >= 0,
  );
  return inTabOrder(candidates).find(isShown);
}

/** The nearest stop in the next row above or below. */
export function stopInNextRow(
  stops: readonly KeyboardStop[],
  from: Element,
  direction: 1 | -1,
): KeyboardStop | undefined {
  const origin = from.getBoundingClientRect();
  const offsets = stops.map((stop) => {
    const { left, top } = stop.elem.getBoundingClientRect();
    return { stop, along: Math.round((top - origin.top) * direction), across: Math.abs(left - origin.left) };
  });
  return offsets
    .filter(({ along }) => along > origin.height / 2)
    .sort((a, b) => a.along - b.along || a.across - b.across)[0]?.stop;
}

export const isInputControl = (target: EventTarget | null): boolean =>
  target instanceof HTMLElement &&
  (target.isContentEditable ||
    target.matches("textarea, select, input:not([type=button], [type=checkbox], [type=submit])"));

/** Typing, moving the caret, and the clipboard and undo chords. */
export function isInputKey({ key, altKey, ctrlKey, target }: KeyboardEvent): boolean {
  // AltGr reports both modifiers.
  if (key.length === 1) return altKey === ctrlKey || (ctrlKey && /[acvxyz]/i.test(key));
  if (key === "Enter") return !altKey && !ctrlKey && !(target instanceof HTMLInputElement);
  return !altKey && /^(Arrow\w+|Home|End|Backspace|Delete|Insert)$/.test(key);
}

function focusableChildren(parent: Element): HTMLElement[] {
  if (parent.getAttribute("zr-ignore-element") === "") return [];
  return [...parent.children].flatMap((child) => {
    if (!(child instanceof HTMLElement) || child.matches("[disabled]") || !isShown(child)) return [];
    if (child.hasAttribute("zr-keystop") && child.tabIndex === -1) child.tabIndex = 0;
    const isOwnRegion = /^(CONTAINER|MODAL)/i.test(child.getAttribute("zr-keymap") ?? "");
    return [...(child.tabIndex >= 0 ? [child] : []), ...(isOwnRegion ? [] : focusableChildren(child))];
  });
}

function isShown(element: Element): boolean {
  const { display, visibility } = getComputedStyle(element);
  return display !== "none" && visibility === "visible";
}

/** Elements with a positive tab index come before those in their natural order. */
const inTabOrder = (elements: HTMLElement[]) =>
  elements.toSorted((a, b) => (a.tabIndex || 32767) - (b.tabIndex || 32767));

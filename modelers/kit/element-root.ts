import { ignoreComposingKeys, keysOf } from "#base/keys";

/** Where an element draws itself. */
export function attachRoot(element: HTMLElement): ShadowRoot {
  ignoreComposingKeys(element);
  return element.attachShadow({ mode: "open" });
}

const undoKeys = ["mod+Z", "mod+Shift+Z", "mod+Y"];

/**
 * For an editor without an undo of its own. Chromium would answer these keys outside a text field, too, and take back
 * what was typed in another one.
 */
export function keepTypedText(element: HTMLElement): void {
  element.addEventListener("keydown", (event) => {
    const [target] = event.composedPath();
    const isTyping = target instanceof Element && target.matches("input, textarea");
    if (!isTyping && undoKeys.includes(keysOf(event))) event.preventDefault();
  });
}

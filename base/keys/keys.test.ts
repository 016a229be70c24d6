/*
 * Passes `keysOf` plain objects; a modifier that a row leaves out counts as not pressed.
 */
import { expect, test } from "vitest";
import { keysOf } from "./keys.ts";

// "à" sorts after "~", so its code gives "0"; "-" doesn't, so it stays despite "Digit6".
test.each([
  [{ key: "z", code: "KeyZ", ctrlKey: true, shiftKey: true }, "mod+Shift+Z"],
  [{ key: "я", code: "KeyZ", metaKey: true }, "mod+Z"],
  [{ key: "à", code: "Digit0", ctrlKey: true }, "mod+0"],
  [{ key: "-", code: "Digit6", ctrlKey: true }, "mod+-"],
  [{ key: "Delete", code: "Delete", altKey: true }, "Alt+Delete"],
])("%j is %s on any keyboard", (event, keys) => {
  expect(keysOf(event as KeyboardEvent)).toBe(keys);
});

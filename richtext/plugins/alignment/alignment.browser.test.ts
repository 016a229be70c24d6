/*
 * Drives the alignment plugin in a browser through keys, clicks and editor events, then compares
 * the content left in the editor.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import {
  contentOf,
  createEditor,
  findButton,
  modes,
  pressKeys,
  selectText,
  setCaretAfter,
} from "#richtext/testing";
import { AlignmentPlugin } from "./alignment-plugin.ts";

const lines = (attributes: string) => [..."abc"].map((text) => `<div${attributes}>${text}</div>`).join("");

test.each(modes)("lines selected by keys align together, exclusively, in mode %s", async (mode) => {
  const editor = createEditor({ mode, html: `${lines("")}<div>d</div>`, plugins: [new AlignmentPlugin()] });
  setCaretAfter(editor, "a");
  // Three steps down from the start of "a" end at the start of "d". That line is touched but holds
  // no selected text, so it must stay unaligned.
  await pressKeys("{Home}{Shift>}{ArrowDown}{ArrowDown}{ArrowDown}{/Shift}");
  findButton(editor, "Align Center").click();
  expect(findButton(editor, "Align Center").ariaPressed).toBe("true");
  editor.triggerEvent("align_right");
  expect(contentOf(editor)).toBe(`${lines(' class="format-text-block format-align-right"')}<div>d</div>`);
  // The same alignment again switches it off, and no empty `class` may remain.
  editor.triggerEvent("align_right");
  expect(contentOf(editor)).toBe(`${lines("")}<div>d</div>`);
});

test("pressing a button keeps the selection, and removing the plugin leaves nothing of it", async () => {
  const editor = createEditor({
    mode: "shadowRoot",
    html: "<div>abc</div>",
    plugins: [new AlignmentPlugin()],
  });
  selectText(editor, "b");
  await userEvent.click(findButton(editor, "Align Right"));
  editor.remove("alignment");
  editor.triggerEvent("align_left");
  // The "x" replaces "b" only if the click kept the selection. The result is still aligned right,
  // so the event sent after the removal did nothing.
  await pressKeys("x");
  expect(contentOf(editor)).toBe('<div class="format-text-block format-align-right">axc</div>');
  expect(editor.getToolbar()?.children).toHaveLength(0);
});

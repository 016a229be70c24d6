/*
 * Drives the style popup through its buttons and keys in each editor mode, then checks the
 * attributes written to the paragraph.
 */
import { expect, test } from "vitest";
import { createEditor, findButton, modes, pressKeys, reopen, setCaretAfter } from "#richtext/testing";
import BlockStylePlugin from "./index.ts";

test.each(modes)("Apply adds the new rows and keeps what the lists don't offer (%s)", async (mode) => {
  // The lists offer none of these values, and the quoted name holds a semicolon and a colon that
  // must not split it.
  const style = "margin: 0 auto; font-size: 13.5px; font-family: 'a;b:c'";
  const editor = createEditor({
    mode,
    html: `<p class="old" style="${style}">a</p>`,
    plugins: [new BlockStylePlugin()],
  });
  await editor.waitForIframeReady();
  setCaretAfter(editor, "a");
  // Add Style leaves the focus in the new row's property list, where "z" picks z-index.
  for (const name of ["Block Style", "×", "Add Style"]) findButton(editor, name).click();
  // A single letter: on a busy machine, the second of several could begin another word.
  await pressKeys("z{Tab}1");
  findButton(editor, "Add Class").click();
  await pressKeys("new");
  findButton(editor, "Apply").click();
  expect(new Set(await reopen(editor)).size).toBe(1);
  const block = editor.getContainer().querySelector("p");
  expect([block?.getAttribute("style"), block?.className]).toEqual([`${style}; z-index: 1`, "new"]);
});

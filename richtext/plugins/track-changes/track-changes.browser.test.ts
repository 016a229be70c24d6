/*
 * Checks that marks appear only while the switch is on, stay out of the HTML that the editor
 * returns, and vanish.
 */
import { expect, test } from "vitest";
import { createEditor, findButton, modes, pressKeys, setCaretAfter } from "#richtext/testing";
import { TrackChangesPlugin } from "./track-changes-plugin.ts";

test.each(modes)("the mark shows for a moment and is never stored, in mode %s", async (mode) => {
  const editor = createEditor({ mode, html: "<ul><li>a</li></ul>", plugins: [new TrackChangesPlugin()] });
  const container = editor.getContainer();
  const whileMarked: string[] = [];
  container.addEventListener("input", () => {
    if (container.querySelector("li.tracked-insert")) whileMarked.push(editor.getHtml());
  });
  setCaretAfter(editor, "a");
  await pressKeys("b");
  expect(whileMarked).toEqual([]);

  // Three clicks, from off, end with on, and only the last notice may remain.
  for (let click = 0; click < 3; click++) findButton(editor, "Track Changes").click();
  const notices = editor.getDOMContext().querySelectorAll(".track-changes-notification");
  expect([...notices].map(({ textContent }) => textContent)).toEqual(["Track changes enabled"]);
  await pressKeys("c{Enter}");
  // The pattern allows no class on the item, although the live element had one when this HTML was
  // read.
  expect(whileMarked[0]).toMatch(/<li>abc/);
  await expect.poll(() => container.querySelector(".tracked-insert")).toBeNull();
});

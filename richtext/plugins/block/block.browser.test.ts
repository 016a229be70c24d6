/*
 * Tests the block plugin in a browser, through its menu, its keys and the pointer. Most tests
 * start from frames with given contents, act as a user would, and compare the inner markup of all
 * content elements in document order. Several also reopen the document and expect the same markup,
 * so that nothing temporary gets stored.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import type { HtmlEditor } from "#richtext/core";
import {
  createEditor,
  findButton,
  modes,
  pressKeys,
  reopen,
  rightClick,
  selectText,
  setCaretAfter,
} from "#richtext/testing";
import { BlockPlugin } from "./block-plugin.ts";
import { createBlock } from "./blocks.ts";
import { InsertBlockCommand } from "./commands.ts";

const image = '<img alt="x">';

function editorWithBlocks(contents: string[], mode = modes[0]): HtmlEditor {
  // The frame comes from the real factory, with "…" marking the place of the content, so the tests
  // follow changes to the block markup.
  const frame = createBlock("text", "…").outerHTML;
  const html = contents.map((content) => frame.replace("…", content)).join("");
  return createEditor({ mode, html, plugins: [new BlockPlugin()] });
}

const contentElements = (editor: HtmlEditor) => [
  ...editor.getContainer().querySelectorAll<HTMLElement>(".block-content"),
];
const contents = (editor: HtmlEditor) => contentElements(editor).map((content) => content.innerHTML);

// The menu is opened on the bold "b" between "a" and a blank block. Merge takes in the whole run
// of four: the blank block adds no line, and the image survives though it has no text.
test.each([
  [
    ["Split", "Horizontally"],
    ["a", "<b>b</b>", "<b>b</b>", "", image],
  ],
  [["Merge"], [`a\n<b>b</b>\n${image}`]],
  [
    ["Move", "Up"],
    ["<b>b</b>", "a", "", image],
  ],
  [
    ["Move", "Down"],
    ["a", "", "<b>b</b>", image],
  ],
  [["Duplicate"], ["a", "<b>b</b>", "Duplicated Block", "", image]],
  [["Remove"], ["a", "", image]],
])("the menu's %j on the second block, stable when reopened", async (path, expected) => {
  const editor = editorWithBlocks(["a", "<b>b</b>", "", image]);
  rightClick(contentElements(editor)[1] as HTMLElement);
  // The labels are clicked in order: the first opens a submenu if the path has a second.
  for (const label of path) findButton(editor, label).click();
  expect(contents(editor)).toEqual(expected);
  expect(new Set(await reopen(editor)).size).toBe(1);
  // Stored markup leaves out that a content is editable, so the plugin has to set it again after
  // reopening.
  expect(contentElements(editor).every((content) => content.isContentEditable)).toBe(true);
});

test("after a click beside its text, typing goes into a block", async () => {
  const editor = editorWithBlocks([""]);
  const [content] = contentElements(editor);
  const frame = content?.parentElement as HTMLElement;
  // Three pixels above the bottom edge, the click is meant to hit the frame itself and not its
  // content, which is the case where the plugin moves the focus.
  await userEvent.click(frame, { position: { x: 100, y: frame.offsetHeight - 3 } });
  await pressKeys("a");
  expect(contents(editor)).toEqual(["a"]);
});

test("after the block with the caret was removed, keys still reach the content", async () => {
  const editor = editorWithBlocks(["a", "b"]);
  const [content] = contentElements(editor);
  await userEvent.click(content as HTMLElement);
  rightClick(content as HTMLElement);
  findButton(editor, "Remove").click();
  expect(document.activeElement).toBe(editor.getContainer());
});

test("selected text becomes a block, and clicking it shows a handle without changing the document", async () => {
  const editor = createEditor({ html: "<p>one two three</p>", plugins: [new BlockPlugin()] });
  selectText(editor, "two");
  editor.triggerEvent("block");
  expect(contents(editor)).toEqual(["two"]);
  const texts = await reopen(editor, 2);
  await userEvent.click(contentElements(editor)[0] as HTMLElement);
  expect(editor.getContainer().querySelector(".active > .resize-handle")).not.toBeNull();
  // The handle is in the DOM at this point, yet the editor's HTML must equal the texts from before
  // the click.
  expect(new Set([...texts, editor.getHtml()]).size).toBe(1);
});

const cells = (...texts: string[]) =>
  `<div class="html-editor-table"><div class="table-row">${texts.map((text) => `<div class="table-cell">${text}</div>`).join("")}</div></div>`;

// The first two selections start and end inside words, and the block takes just the selected part
// with its markup. The third runs across two cells, which can't be taken out, so a block with the
// default text is added instead.
test.each([
  ["a bold word", "<p>one <b>two</b> three</p>", "e two t", "e <b>two</b> t"],
  ["lines", "<p>one</p><h2>two</h2><p>three</p>", "netwoth", "<p>ne</p><h2>two</h2><p>th</p>"],
  ["cells", `<p>one</p>${cells("two", "three")}`, "wothr", "New Block"],
])("a block takes or keeps the selected %s", async (_, html, selected, content) => {
  const editor = createEditor({ html, plugins: [new BlockPlugin()] });
  const { textContent } = editor.getContainer();
  selectText(editor, selected);
  await userEvent.click(findButton(editor, "Insert Block"));
  expect(contents(editor)).toEqual([content]);
  // Apart from the default text, no character may be lost or change its place.
  expect(editor.getContainer().textContent.replace("New Block", "")).toBe(textContent);
  expect(new Set(await reopen(editor, 2)).size).toBe(1);
});

test("a split container has two halves with text, also when it is inserted at a caret", () => {
  const editor = createEditor({ html: "<p>one</p>", plugins: [new BlockPlugin()] });
  setCaretAfter(editor, "on");
  new InsertBlockCommand(editor).execute({ type: "split" });
  // With a selection, the first half takes the selected "e" and only the second gets a default
  // text.
  selectText(editor, "e");
  new InsertBlockCommand(editor).execute({ type: "split" });
  expect(contents(editor)).toEqual(["Block 1", "Block 2", "e", "Block 2"]);
});

test.each(modes)("Enter adds a block, Tab moves on and Backspace merges, in mode %s", async (mode) => {
  const editor = editorWithBlocks(["a"], mode);
  setCaretAfter(editor, "a");
  // The new block's content is selected, so "b" replaces it. Shift+Tab then puts the caret at the
  // start of the first block, where "1" makes "1a".
  await pressKeys("{Enter}b{Shift>}{Tab}{/Shift}1");
  expect(contents(editor)).toEqual(["1a", "b"]);
  // Delete empties the second block, Backspace merges it into the first, and the caret lands at
  // the end, so "2" makes "1a2".
  await pressKeys("{Tab}{Delete}{Backspace}2");
  expect(contents(editor)).toEqual(["1a2"]);
  expect(contentElements(editor)[0]?.offsetHeight).toBe(24);
});

test("leaving the editor merges a blank block, but not one with an image", async () => {
  const editor = editorWithBlocks([image, "a", "", "b"]);
  const [first] = contentElements(editor);
  first?.focus();
  first?.blur();
  // The merge waits for a short delay after the focus has left, hence the polling. The blank third
  // block joins "b", while the image block counts as filled.
  await expect.poll(() => contents(editor)).toEqual([image, "a", "b"]);
});

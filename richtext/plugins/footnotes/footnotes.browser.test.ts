/*
 * Inserts and edits footnotes through the popup as a user would, and checks the marks, the items
 * of the section and their numbers. Between insertions the tests reopen or alter the document, so
 * that the next insertion has to reconcile text, section and the plugin's memory.
 */
import { expect, test } from "vitest";
import type { HtmlEditor } from "#richtext/core";
import {
  createEditor,
  findButton,
  modes,
  pressKeys,
  reopen,
  selectText,
  setCaretAfter,
} from "#richtext/testing";
import { FootnotesPlugin } from "./footnotes-plugin.ts";

const all = (editor: HtmlEditor, selector: string) => [
  ...editor.getContainer().querySelectorAll<HTMLElement>(selector),
];
const textsOf = (editor: HtmlEditor, selector: string) =>
  all(editor, selector).map(({ textContent }) => textContent);

async function addFootnote(editor: HtmlEditor, after: string, keys: string): Promise<void> {
  setCaretAfter(editor, after);
  editor.triggerEvent("footnotes");
  // The popup has put the focus into its text field, so the keys go there.
  await pressKeys(keys);
  findButton(editor, "Insert").click();
}

test.each(modes)("footnotes stay editable and go on counting after reopening, in mode %s", async (mode) => {
  const first = createEditor({ mode, html: "<div>a b c</div>", plugins: [new FootnotesPlugin()] });
  // The tag must stay plain text, and the blank line between "one" and "more" gets no paragraph in
  // the item.
  await addFootnote(first, "c", "<i>one{Enter}{Enter}more");
  // The point must land behind the mark, not in it, which gives "c[1]." at the end.
  await pressKeys(".");
  await addFootnote(first, "a", "two");
  // Numbers follow the order of insertion, not the place in the text.
  expect(textsOf(first, "sup")).toEqual(["[2]", "[1]"]);
  expect(new Set(await reopen(first)).size).toBe(1);

  // The new plugin starts with an empty memory, so it has to learn ids, texts and numbers from the
  // HTML alone.
  const editor = createEditor({ mode, html: first.getHtml(), plugins: [new FootnotesPlugin()] });
  await addFootnote(editor, "b", "three");
  // The third mark in the text is the one behind "c", with number 1. Its text opens with the caret
  // at the end, so "more" becomes "more!".
  all(editor, "sup")[2]?.click();
  await pressKeys("!");
  findButton(editor, "Insert").click();
  expect(editor.getContainer().firstChild?.textContent).toBe("a[2] b[3] c[1].");
  expect(textsOf(editor, "li > p")).toEqual(["<i>one", "more!", "two", "three"]);
});

test.each<[string, (editor: HtmlEditor) => void, string[]]>([
  [
    "a deleted section comes back",
    (editor) => all(editor, ".footnotes-section")[0]?.remove(),
    ["1", "2", "3"],
  ],
  ["a deleted item comes back", (editor) => all(editor, "li")[0]?.remove(), ["1", "2", "3"]],
  ["a footnote outlives its reference", (editor) => all(editor, "sup")[0]?.remove(), ["1", "2", "3"]],
  ["text typed into an item stays", (editor) => all(editor, "li p")[0]?.append("x"), ["1x", "2", "3"]],
  [
    "the heading isn't doubled after its format was cleared",
    (editor) => {
      // The selection includes the section, so its heading turns into a plain line that can only
      // be told by its text.
      editor.getSelector().getLiveSelection()?.selectAllChildren(editor.getContainer());
      editor.getTextFormatter().clearBlock();
    },
    ["1", "2", "3"],
  ],
  [
    "those of a pasted document join the others",
    (editor) =>
      editor.getContainer().insertAdjacentHTML(
        "afterbegin",
        `<div>x<sup class="footnote-ref" data-footnote-id="0">[1]</sup></div>
          <div class="footnotes-section"><h2>Footnotes</h2><ol class="footnotes-list"><li id="footnote-0">0</li></ol></div>`,
      ),
    ["0", "1", "2", "3"],
  ],
  ["another document starts afresh", (editor) => editor.replaceContent("<div>c</div>"), ["3"]],
])("at the next insertion, %s", async (_, change, items) => {
  const editor = createEditor({ html: "<div>a b c</div>", plugins: [new FootnotesPlugin()] });
  await addFootnote(editor, "a", "1");
  await addFootnote(editor, "b", "2");
  change(editor);
  await addFootnote(editor, "c", "3");
  // The last mark is the one just inserted behind "c", and its number equals the count of items.
  // With the pasted document there are four items, so it must read [4].
  expect([textsOf(editor, "li"), textsOf(editor, "sup").at(-1)]).toEqual([items, `[${items.length}]`]);
  expect(editor.getContainer().textContent.match(/Footnotes/g)).toHaveLength(1);
});

test("the reference goes behind the selected text, also when the selection reaches the next line", async () => {
  const editor = createEditor({ html: "<div>a b</div><div>c</div>", plugins: [new FootnotesPlugin()] });
  selectText(editor, "a");
  editor.triggerEvent("footnotes");
  await pressKeys("1");
  findButton(editor, "Insert").click();
  setCaretAfter(editor, "b");
  // This selects from the start of the first line to the start of the second. The mark must go
  // behind "b", not before "c".
  await pressKeys("{Home}{Shift>}{ArrowDown}{/Shift}");
  editor.triggerEvent("footnotes");
  await pressKeys("2");
  findButton(editor, "Insert").click();
  // Typing goes on behind the new mark.
  await pressKeys("!");
  expect(
    all(editor, ":scope > div")
      .map(({ textContent }) => textContent)
      .slice(0, 2),
  ).toEqual(["a[1] b[2]!", "c"]);
});

import { expect, test } from "vitest";
import type { HtmlEditor } from "#richtext/core";
import {
  contentOf,
  createEditor,
  findButton,
  modes,
  openPopup,
  pressKeys,
  reopen,
  selectText,
  setCaretAfter,
} from "#richtext/testing";
import { CommentsPlugin } from "./comments-plugin.ts";

const markerOf = (editor: HtmlEditor) =>
  editor.getContainer().querySelector(".comment-marker") as HTMLElement;

async function comment(editor: HtmlEditor, text: string, keys: string): Promise<void> {
  selectText(editor, text);
  editor.triggerEvent("comment");
  await pressKeys(keys);
  findButton(editor, "Save").click();
}

test.each(modes)("a comment is added, shown, edited and deleted in mode %s", async (mode) => {
  const editor = createEditor({ mode, html: "<div>one two</div>", plugins: [new CommentsPlugin()] });
  await comment(editor, "two", " <b>why");
  await pressKeys("!");
  expect(new Set(await reopen(editor)).size).toBe(1);
  expect(editor.getHtml()).not.toContain("why");

  markerOf(editor).click();
  await pressKeys("?");
  findButton(editor, "Save").click();
  markerOf(editor).dispatchEvent(new MouseEvent("mouseover", { bubbles: true }));
  expect(editor.getDOMContext().querySelector(".comment-tooltip:not([hidden])")?.textContent).toBe("<b>why?");
  expect(markerOf(editor).previousSibling?.textContent).toBe("two");

  markerOf(editor).click();
  findButton(editor, "Delete Comment").click();
  expect(contentOf(editor)).toBe("<div>one two!</div>");
});

test("a comment across lines leaves the lines as they are", async () => {
  const header = '<div class="code-header"><span class="code-language">css</span></div>';
  const code = `<div class="code-block">${header}<pre><code>fg</code></pre></div>`;
  const html = `<div>ab</div><ul><li>c<b>d</b>e</li></ul>${code}`;
  const editor = createEditor({ html, plugins: [new CommentsPlugin()] });
  await comment(editor, "bcdecssf", "x");
  const highlights = editor.getContainer().querySelectorAll(".commented-text");
  expect([...highlights].map(({ innerHTML }) => innerHTML)).toEqual(["b", "c<b>d</b>e", "f"]);
  markerOf(editor).click();
  findButton(editor, "Delete Comment").click();
  expect(contentOf(editor)).toBe(html);
});

test("a comment on a part of a link, in bold text, tears neither", async () => {
  const link = '<a href="#x" contenteditable="false">my link</a>';
  const html = `<div>a<b>b${link}</b>c</div>`;
  const editor = createEditor({ html, plugins: [new CommentsPlugin()] });
  await comment(editor, "abmy", "x");
  await pressKeys("!");
  expect(editor.getContainer().querySelector(".commented-text")?.innerHTML).toBe(`a<b>b${link}</b>`);
  markerOf(editor).click();
  findButton(editor, "Delete Comment").click();
  expect(contentOf(editor)).toBe(`<div>a<b>b${link}</b>!c</div>`);
});

test("a caret, a selection outside and a blank text are refused", async () => {
  const editor = createEditor({ html: "<div>ab</div>", plugins: [new CommentsPlugin()] });
  const refusal = () => {
    editor.triggerEvent("comment");
    const message = openPopup(editor)?.textContent;
    findButton(editor, "OK").click();
    return message;
  };
  setCaretAfter(editor, "a");
  expect(refusal()).toContain("Please select some text");
  getSelection()?.selectAllChildren(document.body);
  expect(refusal()).toContain("inside the editor");
  await comment(editor, "a", "  ");
  expect([Boolean(openPopup(editor)), contentOf(editor)]).toEqual([true, "<div>ab</div>"]);
});

/*
 * Exercises code blocks in a real browser, from the dialog to the stored HTML. The tests open the
 * dialog by command or menu, fill it through `save` and then check the document. Together they
 * cover reopening, copy and paste, markup typed as code, links and comments that survive an edit,
 * and where typing lands.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { HtmlEditor } from "#richtext/core";
import {
  contentOf,
  createEditor,
  expectHarmless,
  findButton,
  hostileHtml,
  modes,
  openPopup,
  pressKeys,
  readSketch,
  reopen,
  rightClick,
  selectText,
  sendClipboardEvent,
  setCaretAfter,
  writeSketch,
} from "#richtext/testing";
import { CodeBlockPlugin } from "./code-block-plugin.ts";

/**
 * Needs an open popup. It writes the fields directly and clicks Save, so the dialog's own trimming
 * and its refusal of an empty code still apply.
 */
function save(editor: HtmlEditor, code: string, language: string): void {
  const popup = openPopup(editor) as HTMLElement;
  (popup.querySelector("textarea") as HTMLTextAreaElement).value = code;
  (popup.querySelector("select") as HTMLSelectElement).value = language;
  findButton(editor, "Save").click();
}

/**
 * Searches anew on each call, so it doesn't hold on to a block that reopening may have replaced.
 */
const blockOf = (editor: HtmlEditor) => editor.getContainer().querySelector(".code-block") as HTMLElement;

test.each(modes)("a block survives reopening, and is typed in and edited, in mode %s", async (mode) => {
  const editor = createEditor({ mode, html: "<p>before after</p>", plugins: [new CodeBlockPlugin()] });
  setCaretAfter(editor, "before");
  editor.triggerEvent("code-block");
  // A single space is trimmed to nothing and refused. The dialog therefore stays open, and the
  // next `save` uses the same one.
  save(editor, " ", "javascript");
  save(editor, " if (a < b)\n    run();\n", "javascript");
  const { id } = blockOf(editor);
  // A set of size 1 means that the results of reopening are all alike, so storing and loading
  // again changes nothing.
  expect(new Set(await reopen(editor)).size).toBe(1);
  expect(editor.getHtml()).not.toContain("Copy");
  expect(blockOf(editor).previousElementSibling?.textContent).toBe("before");

  setCaretAfter(editor, "run();");
  await pressKeys("{Enter}x");
  rightClick(blockOf(editor));
  findButton(editor, "Edit").click();
  // The first line has lost its leading space on saving, while the second keeps its four. The
  // Enter typed in the block is read back as a line feed.
  expect(openPopup(editor)?.querySelector("textarea")?.value.trim()).toBe("if (a < b)\n    run();\nx");
  save(editor, "def f", "python");
  // The id survives because an edit replaces the `code` element and not the frame around it.
  expect(blockOf(editor).id).toBe(id);
  expect(blockOf(editor).querySelector(".language-python .keyword")?.textContent).toBe("def");
});

test("a copied block is pasted without the text of its button", () => {
  const html = `<div>ab</div><div class="code-block"><div class="code-header"><span class="code-language">css</span></div><pre><code class="language-css">cd</code></pre></div><div>ef</div>`;
  const editor = createEditor({ html, plugins: [new CodeBlockPlugin()] });
  const clipboardData = new DataTransfer();
  // Selects from "ab" to "ef", so the block lies wholly inside the selection, its header included.
  selectText(editor, String(editor.getContainer().textContent));
  clipboardData.setData("text/plain", String(editor.getSelector().getLiveSelection()));
  for (const type of ["copy", "paste"] as const)
    sendClipboardEvent(editor.getContainer(), type, clipboardData);
  // Pasting over the same selection must give back the starting HTML, without the button that the
  // plugin has put into the header.
  expect(contentOf(editor)).toBe(html);
});

test("markup in code stays text, and the button of a reopened block copies it", async () => {
  const editor = createEditor({ plugins: [new CodeBlockPlugin()] });
  editor.triggerEvent("code-block");
  save(editor, hostileHtml, "html");
  await expectHarmless(blockOf(editor));
  const [stored] = await reopen(editor, 1);
  // The one expected call is replaced, so the test doesn't write to the real clipboard.
  const write = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValueOnce();
  // Pairs the button's label with the HTML, to show that "Copied!" appears on screen while the
  // HTML stays equal to the stored one.
  const state = () => [blockOf(editor).textContent.includes("Copied!"), editor.getHtml()];
  // On a busy machine the label may be gone again before the click is reported as done.
  await Promise.all([
    userEvent.click(findButton(editor, "Copy to clipboard")),
    expect.poll(state).toEqual([true, stored]),
  ]);
  expect(write).toHaveBeenCalledWith(hostileHtml);
});

test("Format and Edit keep what marks words that stay, and ask before a link goes", () => {
  // Has no text of its own, which decides how an edit treats it: `changeCode` removes only
  // elements that had text before and have lost it.
  const marker = '<span class="comment-marker" contenteditable="false" data-comment-id="c"></span>';
  const editor = createEditor({
    html: `<div class="code-block"><div class="code-header"><span class="code-language">go</span></div><pre><code class="language-go"><a href="#run">run(</a>x) // <span class="commented-text" data-comment-id="c">why</span>${marker}<br>end</code></pre></div>`,
    plugins: [new CodeBlockPlugin()],
  });
  const choose = (name: string) => {
    rightClick(blockOf(editor));
    findButton(editor, name).click();
  };
  const edit = (text: string) => {
    choose("Edit");
    save(editor, text, "go");
  };
  const marked = () => {
    const textOf = (selector: string) => blockOf(editor).querySelector(selector)?.textContent;
    return [textOf("code"), textOf("a"), textOf(".commented-text")];
  };
  choose("Format");
  // Coloring goes inside the link: the token for `run` becomes a child of the `a`, which itself
  // stays.
  expect(blockOf(editor).querySelector("a > .function")?.textContent).toBe("run");
  // The `br` of the starting HTML is now a line feed, because the highlighter writes line breaks
  // as text first.
  expect(marked()).toEqual(["run(x) // why\nend", "run(", "why"]);
  // Adds text in three places. "a = " comes before the first word and so before the link, "y, "
  // follows "(" at the link's end and lands behind the link, and " not" lands behind both the
  // commented text and its marker.
  edit("a = run(y, x) // why not\nend");
  expect(marked()).toEqual(["a = run(y, x) // why not\nend", "run(", "why"]);
  // The marker is still the very next sibling of the commented text, so " not" didn't come between
  // them.
  expect(blockOf(editor).querySelector(".commented-text + .comment-marker")).not.toBeNull();

  // Declines the first question and accepts the second.
  const ask = vi.spyOn(window, "confirm").mockReturnValueOnce(false).mockReturnValueOnce(true);
  // No word of the old text is left, so the link would go and the question comes up. As it is
  // declined, the link is still there and the dialog is open again with "stop".
  edit("stop");
  expect(marked()[1]).toBe("run(");
  expect(openPopup(editor)?.querySelector("textarea")?.value).toBe("stop");
  findButton(editor, "Save").click();
  expect(marked()).toEqual(["stop", undefined, undefined]);
  // The commented text is gone with its words, but its marker had no text to lose and stays.
  expect(blockOf(editor).querySelector(".comment-marker")).not.toBeNull();
  expect(ask).toHaveBeenCalledTimes(2);
});

test("what is selected stays when a block is inserted, also in several cells", async () => {
  const table =
    '<div class="html-editor-table"><div class="table-row"><div class="table-cell">three</div><div class="table-cell">four</div></div></div>';
  const editor = createEditor({ html: `<p>one two</p>${table}`, plugins: [new CodeBlockPlugin()] });
  // "two" lies in one paragraph, while "reefo" runs from the end of "three" into "four" and so
  // covers parts of two cells.
  for (const selected of ["two", "reefo"]) {
    selectText(editor, selected);
    editor.triggerEvent("code-block");
    save(editor, "run", "go");
  }
  await pressKeys("x");
  // Both blocks stand in front of what was selected, and none of it is gone: "two" follows the
  // first, "ree" the second, and "four" is whole. The typed x comes right behind the second block.
  expect(writeSketch(readSketch(editor))).toBe("one ¶{[run]}¶two¶{[th¶{[run]}¶x|ree][four]}");
});

test("the name of the language can't be typed over or deleted", async () => {
  const editor = createEditor({ plugins: [new CodeBlockPlugin()] });
  editor.triggerEvent("code-block");
  save(editor, "run", "go");
  const label = blockOf(editor).querySelector(".code-language") as HTMLElement;
  // A double click would normally select the word, so that Delete and x would replace "go". Here
  // the label stays and the x arrives at the start of the code.
  await userEvent.dblClick(label);
  await pressKeys("{Delete}x");
  expect([label.textContent, blockOf(editor).querySelector("code")?.textContent]).toEqual(["go", "xrun"]);
});

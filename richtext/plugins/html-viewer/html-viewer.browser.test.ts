/*
 * Checks the highlighter alone, then the plugin through its popup: editing and saving in each
 * mode, and copying. The plugin tests open the popup by triggering the command's event and then
 * press its buttons as a user would.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import {
  contentOf,
  createEditor,
  expectHarmless,
  findButton,
  hostileHtml,
  modes,
  openPopup,
  pressKeys,
} from "#richtext/testing";
import { HtmlSourceHighlighter } from "./html-source-highlighter.ts";
import { HtmlViewerPlugin } from "./html-viewer-plugin.ts";

// Each row lists the texts of the spans in document order, so a nested span follows the one around
// it, as "<br/>" follows its comment. A ">" within quotes must not end the tag, and the "<" in "1
// < 2" gets no span.
test.each([
  ['<div class="a>b" hidden>x &amp; y</div>', ["<div", "class", '"a>b"', ">", "</div>"]],
  ["<!-- a <br/> -->", ["<!-- a <br/> -->", "<br/>"]],
  ["1 < 2 <img src='x' />", ["<img", "src", "'x'", "/>"]],
])("the source %s is colored and stays as written", (source, colored) => {
  const code = Object.assign(document.createElement("code"), { textContent: source });
  new HtmlSourceHighlighter().highlight(code);
  expect(code.textContent).toBe(source);
  expect([...code.querySelectorAll("*")].map((span) => span.textContent)).toEqual(colored);
});

test.each(modes)("edited source is saved without its scripts, in mode %s", async (mode) => {
  const editor = createEditor({ mode, html: "<div>old</div>", plugins: [new HtmlViewerPlugin()] });
  editor.triggerEvent("html-viewer");
  const popup = openPopup(editor) as HTMLElement;
  const textarea = popup.querySelector("textarea") as HTMLTextAreaElement;
  findButton(editor, "Edit").click();
  expect(textarea.value).toBe(editor.getHtml());
  textarea.value = hostileHtml;
  findButton(editor, "Save").click();
  // Saving doesn't wait for the editor to take the HTML, so the test polls until the old content
  // is gone.
  await expect.poll(() => contentOf(editor)).not.toContain("old");
  await expectHarmless(editor.getContainer());
  await expectHarmless(popup.querySelector("code"));

  // Escape closes the popup and gives the focus back to the editor. The content then changes, so
  // the next opening must replace the draft.
  findButton(editor, "Edit").click();
  await pressKeys("{Escape}");
  expect(editor.getDOMContext().getRoot().activeElement).toBe(editor.getContainer());
  editor.replaceContent("newer");
  editor.triggerEvent("html-viewer");
  expect(textarea.value).toBe(editor.getHtml());
});

test('"Copied!" shows only once the clipboard has the source', async () => {
  const editor = createEditor({ html: "<div>a</div>", plugins: [new HtmlViewerPlugin()] });
  // The first write fails, and the label has to stay "Copy". Only the second one succeeds.
  const write = vi.spyOn(navigator.clipboard, "writeText").mockRejectedValueOnce(new Error("Denied"));
  editor.triggerEvent("html-viewer");
  const copy = findButton(editor, "Copy");
  await userEvent.click(copy);
  expect(copy.textContent).toBe("Copy");
  write.mockResolvedValueOnce();
  // Within the page, so that the label is still there on a busy machine.
  copy.click();
  await expect.poll(() => copy.textContent).toBe("Copied!");
  expect(write).toHaveBeenLastCalledWith(editor.getHtml());
});

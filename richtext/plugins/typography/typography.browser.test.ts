/*
 * Drives the plugin with real keys and selections and compares the resulting HTML or text. The
 * cases cover applying and clearing a heading, rules, the page-wide Ctrl+T, Shift+Tab as both
 * character and way out, and no-break spaces. Several of them build on the state left by their
 * earlier steps, so the order of the steps counts.
 */
import { expect, test } from "vitest";
import { server } from "vitest/browser";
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
import TypographyPlugin from "./index.ts";

test.each(modes)("a heading keeps links and images, also when it is cleared (%s)", async (mode) => {
  const line = 'a<a href="#x" contenteditable="false">b</a><img src="i.png">c';
  const editor = createEditor({ mode, html: `<div>${line}</div>`, plugins: [new TypographyPlugin()] });
  await editor.waitForIframeReady();
  // The selection runs across the link and the image, which have to survive both changes of the
  // block.
  selectText(editor, "abc");
  editor.triggerEvent("typography");
  findButton(editor, "Heading 2").focus();
  await pressKeys("{Enter}");
  expect([contentOf(editor), openPopup(editor)]).toEqual([
    `<h2 class="format-text-block">${line}</h2>`,
    undefined,
  ]);
  findButton(editor, "Typography").click();
  findButton(editor, "Clear Formatting").click();
  expect(contentOf(editor)).toBe(`<div>${line}</div>`);
});

// Others select a single range.
test.runIf(server.browser === "firefox")(
  "cells that are selected by a range each all become headings",
  () => {
    const html = "<table><tbody><tr><td>a</td><td>b</td></tr></tbody></table>";
    const editor = createEditor({ html, plugins: [new TypographyPlugin()] });
    selectText(editor, "a");
    const selection = editor.getSelector().getLiveSelection();
    selection?.removeAllRanges();
    for (const cell of editor.getContainer().querySelectorAll("td")) {
      const range = document.createRange();
      // The range lies around the cell, so it starts in the row and not in a text.
      range.selectNode(cell);
      selection?.addRange(range);
    }
    editor.triggerEvent("typography");
    findButton(editor, "Heading 2").click();
    expect(contentOf(editor).match(/<h2/g)).toHaveLength(2);
  },
);

test("a rule splits its paragraph, survives reopening, and typing goes on below it", async () => {
  const editor = createEditor({ html: "<p>ab</p>", plugins: [new TypographyPlugin()] });
  // The first pass splits the paragraph between "a" and "b", and what is typed lands in front of
  // "b". The second has nothing after the caret, so "y" gets a new block.
  for (const [after, keys] of [
    ["a", "x{Shift>}{Tab}{/Shift}"],
    ["b", "y"],
  ] as const) {
    setCaretAfter(editor, after);
    editor.triggerEvent("typography");
    findButton(editor, "Horizontal Line").click();
    await pressKeys(keys);
  }
  const rule = '<hr class="my-4 border-t border-gray-300">';
  expect(contentOf(editor)).toBe(
    `<p>a</p>${rule}<p>x<span style="white-space: pre;">\t</span>b</p>${rule}<div>y</div>`,
  );
  // The set has a single member only if everything that reopen returns is equal.
  expect(new Set(await reopen(editor)).size).toBe(1);
});

test("Ctrl+T anywhere in the page opens the menu, but not that of an inert editor", () => {
  const editors = [false, true].map((inert) => {
    const editor = createEditor({ mode: "shadowRoot", plugins: [new TypographyPlugin()] });
    editor.getInnerContainer().inert = inert;
    return editor;
  });
  // Sent to the document itself, so the key comes from neither editor and both get to handle it.
  document.dispatchEvent(new KeyboardEvent("keydown", { key: "t", ctrlKey: true }));
  expect(editors.map((editor) => openPopup(editor) !== undefined)).toEqual([true, false]);
});

test.each(modes)("Shift+Tab types a tab, but leaves selected text, also in passing (%s)", async (mode) => {
  const editor = createEditor({ mode, html: "<div>ab</div>", plugins: [new TypographyPlugin()] });
  const focused = () => editor.getDOMContext().getRoot().activeElement;
  setCaretAfter(editor, "a");
  await pressKeys("{Shift>}{Tab}{/Shift}c");
  // After Escape, and after Tab has come back from the button, Shift+Tab has to leave. In the
  // third case "x" ends that exception, and it is the selected text that prevents a tab.
  for (const before of ["{Escape}", "{Tab}", "{Tab}x{ControlOrMeta>}a{/ControlOrMeta}"]) {
    await pressKeys(`${before}{Shift>}{Tab}{/Shift}`);
    expect(focused(), before).toBe(findButton(editor, "Typography"));
  }
  // Only the first Shift+Tab has typed a tab, and the selected text is still there.
  expect(editor.getContainer().textContent).toBe("a\tcxb");
});

test("no-break spaces stay beside what is typed, replaced and deleted, and ordinary blanks stay ordinary", async () => {
  const editor = createEditor({ html: "<div>a</div>", plugins: [new TypographyPlugin()] });
  // Makes no-break spaces visible as "~", since they look like ordinary blanks in a failure
  // message.
  const expectText = (text: string) =>
    expect(editor.getContainer().textContent.replaceAll("\u00a0", "~")).toBe(text);
  setCaretAfter(editor, "a");
  await pressKeys(" dit\u00a0: «\u00a0bon mot\u00a0».");
  expectText("a dit~: «~bon mot~».");
  selectText(editor, "bon");
  await pressKeys("un");
  setCaretAfter(editor, "mot");
  // Backspace takes the "p" right before a no-break space, which must not turn into an ordinary
  // blank.
  await pressKeys(" de trop{Backspace}");
  expectText("a dit~: «~un mot de tro~».");
  selectText(editor, "un ");
  await pressKeys("{Delete}");
  expectText("a dit~: «~mot de tro~».");
  setCaretAfter(editor, "«\u00a0");
  // Backspace deletes the no-break space itself. The blank typed in its place must stay ordinary
  // and not inherit its hardness.
  await pressKeys("{Backspace} x");
  expectText("a dit~: « xmot de tro~».");
});

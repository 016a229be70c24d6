/*
 * Checks the calculator on short HTML texts, and then the bar of a live editor, which must catch
 * up with typing without serializing the document.
 */
import { expect, test, vi } from "vitest";
import { createEditor, modes, pressKeys, setCaretAfter } from "#richtext/testing";
import { FooterPlugin } from "./footer-plugin.ts";
import { StatisticsCalculator } from "./statistics.ts";

// In the second case, "Hello world", "Second" and "line" have 11 + 6 + 4 = 21 characters. The bold
// tag doesn't split "Second", but the line break does separate "line", which makes 4 words.
test.each([
  ["<div><br></div>", { words: 0, characters: 0, sentences: 0, paragraphs: 1, readingTime: 1 }],
  ["<div>Hello world</div><p>Sec<b>ond</b><br>line</p>", { words: 4, characters: 21, paragraphs: 2 }],
  ["Well... Really?! a&nbsp;b.", { sentences: 3, words: 4, charactersNoSpaces: 18 }],
  ["a ".repeat(201), { readingTime: 2 }],
])("statistics %#", (html, expected) => {
  expect(new StatisticsCalculator().calculate(html)).toMatchObject(expected);
});

test.each(modes)("the bar follows typing, and a key press reads no document, in mode %s", async (mode) => {
  const editor = createEditor({ mode, html: "<div>one</div>", plugins: [new FooterPlugin()] });
  const bar = editor.getContainer().nextElementSibling;
  expect(bar?.textContent).toContain("Words: 1");
  using calculate = vi.spyOn(StatisticsCalculator.prototype, "calculate");
  using getHtml = vi.spyOn(editor, "getHtml");
  setCaretAfter(editor, "one");
  editor.insertTextAtCursor(" two");
  // This lets the observer's callback run. The count must still be waiting for its delay.
  await Promise.resolve();
  expect(calculate).not.toHaveBeenCalled();
  await pressKeys(" three");
  await expect.poll(() => bar?.textContent).toContain("Words: 3");
  expect(getHtml).not.toHaveBeenCalled();
});

/*
 * Runs the editor in a browser with its plugins, the toolbar left out, and checks that what they
 * insert survives storing, reopening, further editing and undo. The tests act as a user would:
 * they select a word or place the caret, then hand `perform` a list of button names and keys. The
 * table of pieces ties a word to such steps and to a selector that proves their result; it feeds
 * both the document built up piece by piece and the test of single undos.
 * `expectStableAndEditable` takes an open editor and has to leave its document as it found it.
 */
import { beforeAll, expect, test } from "vitest";
import { page } from "vitest/browser";
import type { EditorMode, HtmlEditor } from "#richtext/core";
import {
  contentOf,
  createEditor,
  findButton,
  modes,
  openPopup,
  pressKeys,
  rightClick,
  selectText,
  setCaretAfter,
} from "#richtext/testing";
import { loadPlugins, pluginNames } from "../define.ts";
import { sampleDocument } from "./document.ts";

beforeAll(() => page.viewport(1200, 800));

/**
 * The HTML goes in before the plugins load, so they meet a document that is already there. Callers
 * can press buttons as soon as the promise resolves.
 */
async function openWithAllPlugins(html: string, mode?: EditorMode): Promise<HtmlEditor> {
  const editor = createEditor({ mode, html });
  await loadPlugins(
    editor,
    pluginNames.filter((name) => name !== "toolbar"),
  );
  return editor;
}

/** Each step is the name of a button, or keys after a ">". */
async function perform(editor: HtmlEditor, ...steps: string[]): Promise<void> {
  for (const step of steps) {
    // Just the first character is cut off, so ">@" types an @, and ">{End} too" presses End and
    // then types a blank and the word.
    if (step.startsWith(">")) await pressKeys(step.slice(1));
    else findButton(editor, step).click();
  }
}

/**
 * Throws instead of returning null, so a bare call is already a check that the markup exists.
 */
function find(editor: HtmlEditor, selector: string): HTMLElement {
  const element = editor.getContainer().querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`The document has no ${selector}.`);
  return element;
}

const insertTable = ["Insert Table", ">{ArrowDown}{ArrowRight}{Enter}"];

/** The word that is selected, what is done with it, and what the document has afterwards. */
const pieces: [word: string, steps: string[], selector: string][] = [
  ["heading", ["Typography", "Heading 1"], "h1"],
  ["centered", ["Align Center"], ".format-align-center"],
  ["bold", ["Bold"], ".format-bold"],
  ["red", ["Text Color", "#FF0000", "Apply"], 'span[style*="color"]'],
  ["item", ["Bullet List"], "ul > li"],
  ["styled", ["Block Style", "Add Style", ">z{Tab}1", "Apply"], '[style*="z-index"]'],
  ["report", ["Insert Link", ">#target", "Insert"], 'a[href="#target"]'],
  ["target", ["Insert Anchor", "Insert"], "a.anchor-link"],
  ["grid", insertTable, ".html-editor-table"],
  ["frame", ["Insert Block"], ".text-block"],
  ["source", ["Insert Code Block", ">a < b{Enter}  c", "Save"], ".code-block"],
  ["chart", ["Insert Chart", "Insert"], ".chart-container > img"],
  ["remark", ["Insert Comment", ">why", "Save"], ".comment-marker"],
  ["note", ["Insert Footnote", ">because", "Insert"], ".footnote-ref"],
  ["person", ["Track Changes", ">@", ">ann", "Insert"], ".mention"],
];

async function expectStableAndEditable(editor: HtmlEditor): Promise<void> {
  const stored = editor.getHtml();
  // Each round is compared with the HTML from the start, not with the round before, so a change
  // that creeps in slowly shows as well.
  for (let round = 0; round < 20; round++) {
    await editor.setHtml(editor.getHtml());
    expect(editor.getHtml()).toBe(stored);
  }

  for (const selector of ["h1", "ul > li", ".format-bold", ".table-cell", ".block-content", "pre > code"]) {
    const element = find(editor, selector);
    // Cells, blocks and code can be editable areas of their own, and keys go to what has the
    // focus. The nearest editable element gets it, or the element itself if there is none.
    (element.closest<HTMLElement>('[contenteditable="true"]') ?? element).focus();
    editor.getSelector().setCaret(element, element.childNodes.length);
    await pressKeys("~");
    // Looked up anew, since the edit may have replaced the element.
    expect(find(editor, selector).textContent, selector).toMatch(/~$/);
  }

  const edits: [selector: string, steps: string[], result: string][] = [
    ["a.underline", ["Edit", ">{End}-new", "Insert"], '-new"'],
    [".table-cell", ["Cell Operations", "Merge Cells", "Merge Horizontally"], 'data-colspan="2"'],
    [".block-content", ["Split", "Vertically"], 'data-direction="vertical"'],
    ["pre > code", ["Edit", ">{End} edited", "Save"], "edited"],
  ];
  for (const [selector, steps, result] of edits) {
    // Without this, a result that was there from the start would pass for the work of the edit.
    expect(editor.getHtml()).not.toContain(result);
    rightClick(find(editor, selector));
    await perform(editor, ...steps);
    expect(editor.getHtml()).toContain(result);
  }

  // The string is read before the edit, because a new title has to leave the chart's data as they
  // were.
  const { chartData } = find(editor, ".chart-container").dataset;
  rightClick(find(editor, ".chart-container"));
  await perform(editor, "Edit");
  openPopup(editor)?.querySelector<HTMLElement>('input[type="text"]')?.focus();
  await perform(editor, ">{End}Retitled", "Insert");
  expect(find(editor, ".chart-container").dataset.chartOptions).toContain("Retitled");
  expect(find(editor, ".chart-container").dataset.chartData).toBe(chartData);

  find(editor, ".footnote-ref").click();
  await perform(editor, ">{End} too", "Insert");
  expect(find(editor, ".footnotes-list").textContent).toMatch(/\w too$/);

  find(editor, ".comment-marker").click();
  await perform(editor, "Delete Comment");
  // The word stands in the classes and attributes of both the commented text and its marker, so
  // its absence shows that neither is left.
  expect(editor.getHtml()).not.toContain("comment");

  // Six typed characters, four edits by menu, the chart, the footnote and the comment are 13
  // changes. The limit of 20 leaves room for some that take two undos, and still ends the loop if
  // the HTML never comes back.
  for (let step = 0; step < 20 && editor.getHtml() !== stored; step++) await perform(editor, "Undo");
  expect(editor.getHtml()).toBe(stored);
}

test.each(modes)(
  "a document made with every plugin is reopened unchanged and can still be edited (%s)",
  { timeout: 90_000 },
  async (mode) => {
    const editor = await openWithAllPlugins(pieces.map(([word]) => `<div>a ${word} z</div>`).join(""), mode);
    for (const [word, steps, selector] of pieces) {
      // The blank in front matters: "red" is also the end of "centered", which stands earlier in
      // the document.
      selectText(editor, word === "red" ? " red" : word);
      await perform(editor, ...steps);
      find(editor, selector);
    }
    await expectStableAndEditable(editor);
  },
);

test("one undo takes back each piece, and selects the word again", { timeout: 90_000 }, async () => {
  const editor = await openWithAllPlugins("");
  const undone: string[] = [];
  // The last piece is left out, as its steps press a button and type into the document before they
  // insert anything, which is more than one undo can take back.
  for (const [word, steps] of pieces.slice(0, -1)) {
    editor.replaceContent(`<div>a ${word} z</div>`);
    // The history reads a new document with the next change.
    await new Promise((resolve) => setTimeout(resolve));
    selectText(editor, word);
    await perform(editor, ...steps, "Undo");
    await new Promise((resolve) => setTimeout(resolve));
    // A range turns into its text here, so the entry for "bold" has to read "<div>a bold z</div>
    // bold".
    undone.push(`${contentOf(editor)} ${editor.getRange()}`);
  }
  expect(undone).toEqual(pieces.slice(0, -1).map(([word]) => `<div>a ${word} z</div> ${word}`));
});

test("so is the sample page's document", { timeout: 90_000 }, async () => {
  await expectStableAndEditable(await openWithAllPlugins(sampleDocument));
});

test.each([
  ["a list", ["Bullet List"]],
  ["a heading", ["Typography", "Heading 2"]],
  ["a table", insertTable],
  ["a chart", ["Insert Chart", "Insert"]],
  ["a block", ["Insert Block"]],
])("%s never goes into a code block", async (_, steps) => {
  const code = '<div class="code-block"><pre><code>one two three</code></pre></div>';
  const editor = await openWithAllPlugins(code);
  selectText(editor, "two");
  await perform(editor, ...steps);
  expect(openPopup(editor)).toBeUndefined();
  // Something may be inserted behind the code block, but the document must still begin with the
  // block as it was.
  expect(contentOf(editor).slice(0, code.length)).toBe(code);
});

test("Backspace and Delete never join code with the lines around it", async () => {
  const editor = await openWithAllPlugins("<div>before</div>");
  setCaretAfter(editor, "before");
  await perform(editor, "Insert Code Block", ">source", "Save", ">after");
  const stored = editor.getHtml();
  // One key for each side of both borders. Home first brings the caret to the front of the line,
  // where Backspace would otherwise pull it up into the line above.
  for (const [text, keys] of [
    ["before", "{Delete}"],
    ["source", "{Home}{Backspace}"],
    ["source", "{Delete}"],
    ["after", "{Home}{Backspace}"],
  ] as const) {
    setCaretAfter(editor, text);
    await pressKeys(keys);
    expect(editor.getHtml(), text + keys).toBe(stored);
  }
  setCaretAfter(editor, "source");
  // Within the code, Backspace still deletes, which turns "source" into "sourc", and an @ is a
  // plain character that opens no popup for mentions.
  await pressKeys("{Backspace}@");
  expect([find(editor, "code").textContent, openPopup(editor)]).toEqual(["sourc@", undefined]);
});

test.each(modes)("after undo, typing goes on in the same line, block or cell (%s)", async (mode) => {
  const editor = await openWithAllPlugins(sampleDocument, mode);
  for (const text of ["water damage", "Right-click it.", "Drying"]) {
    setCaretAfter(editor, text);
    // The undo takes back the "b" alone, so "Drying" becomes "Dryingab", then "Dryinga", and
    // "Dryingac" if the caret is still in its place.
    await perform(editor, ">ab", "Undo", ">c");
    expect(editor.getHtml()).toContain(`${text}ac\n`);
  }
});

test("a comment that Enter has split is deleted whole, and undo brings its text back", async () => {
  const editor = await openWithAllPlugins("<div>onetwo</div>");
  selectText(editor, "onetwo");
  await perform(editor, "Insert Comment", ">why", "Save");
  setCaretAfter(editor, "one");
  // Now the commented text stands in two lines, and deleting by the one marker has to unwrap both
  // halves.
  await pressKeys("{Enter}");
  find(editor, ".comment-marker").click();
  await perform(editor, "Delete Comment");
  expect(contentOf(editor)).toBe("<div>one</div><div>two</div>");
  await perform(editor, "Undo");
  find(editor, ".comment-marker").click();
  expect(openPopup(editor)?.querySelector("textarea")?.value).toBe("why");
});

test("text in and below the footnotes outlasts a list command and the next footnote", async () => {
  const editor = await openWithAllPlugins("<div>one</div>");
  setCaretAfter(editor, "one");
  await perform(editor, "Insert Footnote", ">first", "Insert");
  setCaretAfter(editor, "first");
  await perform(editor, "Bullet List", ">{Enter}{Enter}below");
  setCaretAfter(editor, "on");
  await perform(editor, "Insert Footnote", ">second", "Insert");
  // Footnotes are numbered as they are made, so the second one is [2] although it stands before
  // [1]. The line typed below the footnotes ends up above their heading.
  expect(editor.getContainer().textContent).toBe("on[2]e[1]belowFootnotesfirstsecond");
});

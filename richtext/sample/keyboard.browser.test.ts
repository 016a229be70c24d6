/*
 * Presses real keys, clicks and pastes in an editor inside a browser and compares the markup that
 * results, mainly around tables, code, charts, text blocks and markers, where a caret can get
 * stuck. A test builds its own editor, sets a caret after some known text, sends keys and reads
 * the content back. The letter typed at the end of many key strings is a probe: the place where it
 * lands shows where the caret was. The tests share only the markup strings and helpers declared
 * between them.
 */
import { expect, test } from "vitest";
import { server, userEvent } from "vitest/browser";
import type { EditorMode } from "#richtext/core";
import {
  contentOf,
  createEditor,
  modes,
  openPopup,
  pressKeys,
  selectText,
  sendClipboardEvent,
  setCaretAfter,
} from "#richtext/testing";
import { bindHotkeys, loadPlugins } from "../define.ts";

/**
 * Waits for the plugins, so a snapshot taken after this call already holds whatever they do to the
 * markup. Tests that need lists or history load them on their own.
 */
async function open(html: string, mode?: EditorMode) {
  const editor = createEditor({ mode, html });
  await loadPlugins(editor, ["table", "charts", "code-block", "block", "comments", "footnotes"]);
  return editor;
}

const row = (...cells: string[]) =>
  `<div class="table-row">${cells.map((cell) => `<div class="table-cell">${cell}</div>`).join("")}</div>`;
/**
 * The letters differ from cell to cell, so "a" picks the first cell and "g" the last one. The code
 * sample below starts and ends with the same pairs, which lets one test run on both.
 */
const table = `<div class="html-editor-table">${row("ab", "cd")}${row("ef", "gh")}</div>`;
const code = `<div class="code-block"><div class="code-header"><span class="code-language">css</span></div><pre><code>ab\ngh</code></pre></div>`;
const chart =
  '<div class="chart-container" contenteditable="false" style="width: 90px; height: 60px;"></div>';

// The rows run once per mode. A caret after "a" in "ab" needs two presses of ArrowLeft: one to
// pass the "a", one to leave the table. "{ArrowUp>4/}" repeats the key four times before its
// release, and still only one line may appear.
test.each(
  modes.flatMap((mode) =>
    [
      ["a table", table, "a", "{ArrowUp}"],
      ["a table", table, "a", "{ArrowLeft}{ArrowLeft}"],
      ["a table", table, "g", "{ArrowDown}"],
      ["a table", `<div>${table}</div>`, "g", "{ArrowRight}{ArrowRight}"],
      ["code", code, "a", "{ArrowUp>3/}"],
      ["code", code, "g", "{ArrowDown}"],
      ["a chart", `<div class="chart-wrapper">${chart}<br></div><div>ab</div>`, "a", "{ArrowUp>4/}"],
      ["a chart", `<div>ab</div>${chart}`, "a", "{ArrowRight>4/}"],
    ].map(([name = "", html = "", after = "", keys = ""]) => ({ name, html, after, keys, mode })),
  ),
)("$keys adds one line beyond $name in mode $mode", async ({ html, after, keys, mode }) => {
  const editor = await open(html, mode);
  const before = contentOf(editor);
  setCaretAfter(editor, after);
  await pressKeys(`${keys}x`);
  // Up and Left must put the new line in front of the old content, Down and Right behind it. The
  // exact match also rules out a second empty line from the repeated presses.
  expect(contentOf(editor)).toBe(/Up|Left/.test(keys) ? `<div>x</div>${before}` : `${before}<div>x</div>`);
});

test.each([table, code])("arrow keys that have somewhere to go add no line", async (html) => {
  const editor = await open(html);
  const before = editor.getHtml();
  setCaretAfter(editor, "g");
  await pressKeys("{ArrowUp}{ArrowDown}");
  setCaretAfter(editor, "g");
  // ArrowRight moves from "g" to behind "h", the end of the content. Shift and ArrowDown have
  // nothing to select there, so the "x" must follow "gh" and no line may be added.
  await pressKeys("{ArrowRight}{Shift>}{ArrowDown}{/Shift}x");
  expect(editor.getHtml()).toBe(before.replace("gh", "ghx"));
});

test("arrow keys leave a table for the line below it, and enter it from there", async () => {
  const editor = await open(`${table}<div>i</div>`);
  setCaretAfter(editor, "gh");
  await pressKeys("{ArrowRight}x");
  expect(contentOf(editor)).toBe(`${table}<div>xi</div>`);
  // The caret stands between "x" and "i". The first press passes the "x", the second enters the
  // last cell at its end, which gives "ghy".
  await pressKeys("{ArrowLeft}{ArrowLeft}y");
  expect(contentOf(editor)).toBe(`${table.replace("gh", "ghy")}<div>xi</div>`);
});

test.each([table, `${table}<div>i</div>`])(
  "Shift and an arrow key select nothing before the end of a table",
  async (html) => {
    const editor = await open(html);
    setCaretAfter(editor, "gh");
    // Tries both the plain and the word-wise selection at the end of the last cell. Each letter
    // shows that nothing beyond the cell was selected, since it would have replaced it.
    await pressKeys(
      "{Shift>}{ArrowRight}{/Shift}x{ControlOrMeta>}{Shift>}{ArrowRight}{/Shift}{/ControlOrMeta}y",
    );
    expect(contentOf(editor)).toBe(html.replace("gh", "ghxy"));
  },
);

test("typing over a selection that only touches a code block leaves the code", async () => {
  const editor = await open(`<div>i</div>${code}`);
  setCaretAfter(editor, "i");
  // The selection runs from behind "i" to the start of the code, so it holds no character. Typing
  // must neither pull the code into the line nor remove its block.
  await pressKeys("{Shift>}{ArrowRight}{/Shift}x");
  expect(contentOf(editor)).toBe(`<div>ix</div>${code}`);
});

const blockOf = (text: string) =>
  `<div class="editor-block text-block" contenteditable="false" data-block-type="text"><div class="block-content">${text}</div></div>`;

test("an arrow key goes from one text block to the next", async () => {
  const editor = await open(blockOf("ab") + blockOf("cd"));
  setCaretAfter(editor, "ab");
  await pressKeys("{ArrowRight}x");
  expect(contentOf(editor)).toBe(blockOf("ab") + blockOf("xcd"));
});

// The second row tries typing, splitting, deleting and leaving the block in turn. Any one of them
// that got through would change the markup.
test.each([
  ["<ul><li>ab</li></ul>", "{ControlOrMeta>}{Enter}{/ControlOrMeta}"],
  [blockOf("ab"), "x{Enter}{Delete}{ArrowDown}"],
])("in a document that isn't editable, %s stays as it is", async (html, keys) => {
  const editor = await open(html);
  await loadPlugins(editor, ["lists"]);
  // Without a tab index, a container that isn't editable couldn't take the focus, and the keys
  // wouldn't reach it.
  Object.assign(editor.getContainer(), { contentEditable: "false", tabIndex: 0 });
  setCaretAfter(editor, "a");
  // The list row has no such element, so nothing happens here for it.
  editor.getContainer().querySelector<HTMLElement>(".block-content")?.focus();
  await pressKeys(keys);
  expect(contentOf(editor)).toBe(html);
});

test("arrow keys leave a text block in the midst of a document", async () => {
  const block = blockOf("ab");
  const editor = await open(`<div>c</div>${block}<div>d</div>`);
  // The caret is set anew for each direction, but the edits add up: "x" lands before "d", then "y"
  // behind "c". Both neighbours exist, so no line may be added.
  for (const keys of ["{ArrowRight}x", "{Home}{ArrowLeft}y"]) {
    setCaretAfter(editor, "ab");
    await pressKeys(keys);
  }
  expect(contentOf(editor)).toBe(`<div>cy</div>${block}<div>xd</div>`);
});

// Firefox selects the last word there.
test.skipIf(server.browser === "firefox")(
  "after a double click behind a line, typing stays in that line",
  async () => {
    const editor = await open("<div>ab <i>cd</i></div><div><br></div><div>ef</div>");
    // Both elements are taken before any typing, so the empty line must still be the same element
    // after the first letter.
    const [first, empty] = editor.getContainer().children;
    // The point lies far to the right of the short text. The "x" must end up inside the italic
    // element, as the line ends there.
    await userEvent.dblClick(first as Element, { position: { x: 300, y: 5 } });
    await pressKeys("x");
    await userEvent.dblClick(empty as Element, { position: { x: 300, y: 5 } });
    await pressKeys("y");
    expect(contentOf(editor)).toBe("<div>ab <i>cdx</i></div><div>y</div><div>ef</div>");
  },
);

test.each(modes)(
  "in mode %s, a document that holds only a chart or text block changes with the first letter, not with the focus",
  async (mode) => {
    const editor = await open(chart, mode);
    for (const html of [chart, blockOf("b")]) {
      editor.getContainer().blur();
      // Removes the old caret, so that the focus has to cope without one.
      editor.getSelector().getLiveSelection()?.removeAllRanges();
      editor.replaceContent(html);
      editor.getContainer().focus();
      // Focus alone must not add the line that the first letter will need.
      expect(contentOf(editor)).toBe(html);
      await pressKeys("a");
      expect(contentOf(editor)).toBe(`${html}<div>a</div>`);
    }
  },
);

test("a document that holds only a text block can be left by an arrow key, and deleted", async () => {
  const block = blockOf("ab");
  const editor = await open(block);
  setCaretAfter(editor, "ab");
  await pressKeys("{ArrowDown}x");
  expect(contentOf(editor)).toBe(`${block}<div>x</div>`);
  editor.replaceContent(block);
  editor.getContainer().focus();
  // Once everything is deleted, one empty line has to remain to type in.
  await pressKeys("{ControlOrMeta>}a{/ControlOrMeta}{Delete}");
  expect(contentOf(editor)).toBe("<div><br></div>");
});

const link = '<a href="#x" contenteditable="false">b</a>';

test.each([
  ["the line", `<div>a${link}</div><div>cd</div>`],
  ["the cell", `<table><tbody><tr><td>a${link}</td><td>cd</td></tr></tbody></table>`],
  ["the selection", `<div>a${link}</div><div>cd</div>`],
])("the End key stays in %s that ends with a link", async (name, html) => {
  const editor = await open(html);
  setCaretAfter(editor, "a");
  // Shift and End select the link as well, so there the "x" replaces it. Without Shift the "x"
  // follows the link, still in the same line or cell.
  await pressKeys(name === "the selection" ? "{Shift>}{End}{/Shift}x" : "{End}x");
  expect(contentOf(editor)).toBe(html.replace(link, name === "the selection" ? "x" : `${link}x`));
});

test("in a document that the host has replaced, a click on the first letter and the End key reach the first line", async () => {
  const editor = await open("<div>ef</div>");
  setCaretAfter(editor, "ef");
  // No caret is set after this, so the End key has to work from wherever the replacement leaves
  // it.
  editor.replaceContent(`<div>a${link}</div><div>cd</div>`);
  await pressKeys("{End}x");
  expect(contentOf(editor)).toBe(`<div>a${link}x</div><div>cd</div>`);
  editor.replaceContent("<pre>ab</pre>");
  await userEvent.click(editor.getContainer().querySelector("pre") as Element, { position: { x: 1, y: 5 } });
  await pressKeys("x");
  expect(contentOf(editor)).toBe("<pre>xab</pre>");
});

test.each(modes)(
  "in mode %s, the first action in a document that starts with a chart or text block can be a paste or a letter",
  async (mode) => {
    const editor = await open(`${chart}<div>b</div>`, mode);
    editor.getSelector().getLiveSelection()?.removeAllRanges();
    editor.getContainer().focus();
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", "a");
    sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
    // Unlike a chart that stands alone, this one has a line after it, so the text goes to the
    // start of that line and no new one is made.
    expect(contentOf(editor)).toBe(`${chart}<div>ab</div>`);
    editor.replaceContent(`${blockOf("b")}<div>c</div>`);
    await pressKeys("a");
    expect(contentOf(editor)).toBe(`${blockOf("b")}<div>ac</div>`);
  },
);

test("text in the details of another program can be typed in", async () => {
  const editor = await open("<details open><summary>ab</summary>cd</details>");
  setCaretAfter(editor, "c");
  await pressKeys("x{Enter}y");
  // The bare text gets a line of its own once Enter splits it, while the summary stays as it was.
  // A boolean attribute is written out with an empty value, hence the changed "open".
  expect(contentOf(editor)).toBe(
    '<details open=""><summary>ab</summary><div>cx</div><div>yd</div></details>',
  );
});

const marker = '<span class="comment-marker" contenteditable="false" data-comment-id="c"></span>';
const reference = '<sup class="footnote-ref" contenteditable="false" data-footnote-id="f">[1]</sup>';
const inBlock = (html: string) =>
  `<div class="editor-block text-block" contenteditable="false" data-block-type="text"><div class="block-content">${html}</div></div>`;

test.each<[string, string, EditorMode]>([
  ["comment-menu", `<div>a${marker}b</div>`, "shadowRoot"],
  ["comment-menu", `<div><span class="commented-text">a</span>${marker}</div>`, "direct"],
  ["footnote-menu", `<div>a${reference}b</div>`, "iframe"],
  ["footnote-menu", inBlock(`a${reference}`), "direct"],
])("Enter opens the %s of the selected marker in %s", async (menu, html, mode) => {
  const editor = await open(html, mode);
  setCaretAfter(editor, "a");
  const before = contentOf(editor);
  // Selects just the marker behind "a". Enter must open its menu instead of replacing the
  // selection, which the comparison after Escape confirms.
  await pressKeys("{Shift>}{ArrowRight}{/Shift}{Enter}");
  expect(openPopup(editor)?.classList).toContain(menu);
  await pressKeys("{Escape}");
  expect(contentOf(editor)).toBe(before);
  setCaretAfter(editor, "a");
  // With a mere caret beside the marker, Enter is an ordinary key and opens nothing.
  await pressKeys("{Enter}");
  expect(openPopup(editor)).toBeUndefined();
});

test("the blanks around a word that was typed in bold can end a row", async () => {
  const editor = createEditor({ html: "<div>so</div>" });
  setCaretAfter(editor, "so");
  const toggle = "{ControlOrMeta>}b{/ControlOrMeta}";
  await pressKeys(` ${toggle}it${toggle} is  `);
  // Ordinary blanks at the end of a line would collapse on display, so the last two have to be
  // non-breaking. Those between words stay plain.
  expect(contentOf(editor)).toMatch(/^<div>so <span class="format-bold">it<\/span> is(&nbsp;){2}<\/div>$/);
});

// The new line must take over neither the bold format nor the heading.
test.each([
  ["<div>a</div>", '<div>a<span class="format-bold">b</span></div><div>c</div>'],
  ["<h1>a</h1>", '<h1>a<span class="format-bold">b</span></h1><div>c</div>'],
])("in %s, Enter after bold text that was ended starts a plain line", async (html, expected) => {
  const editor = createEditor({ html });
  setCaretAfter(editor, "a");
  const toggle = "{ControlOrMeta>}b{/ControlOrMeta}";
  await pressKeys(`${toggle}b${toggle}{Enter}c`);
  expect(contentOf(editor)).toBe(expected);
});

test("Ctrl+Shift+Z redoes, although the table plugin lists it for a command of its own", async () => {
  const editor = createEditor({ html: "<div>a</div>" });
  await loadPlugins(editor, ["table", "history"]);
  const lifetime = new AbortController();
  // The hotkeys are read after both plugins are loaded, so that the entries of both can compete
  // for the keys.
  bindHotkeys(editor, editor.getHotkeys(), lifetime.signal);
  setCaretAfter(editor, "a");
  // The "b" gives "ab", the first "z" undoes it to "a", and the one with Shift has to bring "ab"
  // back without opening a popup.
  await pressKeys("b{ControlOrMeta>}z{Shift>}z{/Shift}{/ControlOrMeta}");
  lifetime.abort();
  expect([contentOf(editor), openPopup(editor)]).toEqual(["<div>ab</div>", undefined]);
});

test.each(["{Enter}", "{Shift>}{Enter}{/Shift}"])(
  "%s over several cells is undone in one step",
  async (keys) => {
    const editor = createEditor({ html: table });
    await loadPlugins(editor, ["table", "history"]);
    // Starts in the first cell behind "a" and ends with the second cell, so the key has to deal
    // with a selection across cells.
    selectText(editor, "bcd");
    await pressKeys(keys);
    const edited = contentOf(editor);
    editor.triggerEvent("undo");
    // The first value proves that the key changed something. Otherwise an undo that did nothing
    // would pass as well.
    expect([edited === table, contentOf(editor)]).toEqual([false, table]);
  },
);

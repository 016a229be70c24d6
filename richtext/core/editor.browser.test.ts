/*
 * Drives a live editor in a real browser with key presses, synthetic clipboard and drag events and
 * direct calls, then compares the markup, text or selection that results. Many tests go the same
 * way: create an editor from markup, put the caret behind a piece of text or select one, act, and
 * read the content back. The first group runs again for each entry of `modes`, while the tests
 * behind it mostly use the default setup. Clipboard tests pass one `DataTransfer` from copy to
 * paste, so what the editor writes into it is what it reads later. Several tests also save and
 * reopen the content, because markup can look right and still change when it is parsed again.
 */
import { describe, expect, test, vi } from "vitest";
import { deleteRange } from "#richtext/editing";
import {
  contentOf,
  createEditor,
  modes,
  pressKeys,
  reopen,
  selectText,
  sendClipboardEvent,
  setCaretAfter,
} from "#richtext/testing";
import { HtmlEditor } from "./editor.ts";

/** Without a file, some browsers take its text for a part of the line. */
const picture = '<img src="data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7">';
/**
 * A table built of `div` elements with a single cell and no row. As the closing tags are part of
 * it, an expected value such as `cell("Z<br>x")` also states that the table wasn't split.
 */
const cell = (content: string) =>
  `<div class="html-editor-table"><div class="table-cell">${content}</div></div>`;

/**
 * Builds the object that clipboard and drag events carry. Texts are stored under their MIME type
 * and files are added behind them in the order given, which the test of dropped files relies on.
 */
function transfer(data: Record<string, string>, ...files: File[]): DataTransfer {
  const result = new DataTransfer();
  for (const [type, value] of Object.entries(data)) result.setData(type, value);
  for (const file of files) result.items.add(file);
  return result;
}

// Whatever is in this block has to hold for each way to host the editor, so it finds roots and
// containers through the editor instead of assuming the page's document.
describe.each(modes)("in mode %s", (mode) => {
  // The capital Z marks the caret and stays in the text. The x typed after Enter shows where the
  // caret has gone: in `neZtw` it must open the second line, and the bold element has to be closed
  // in the first line and opened again in the second. Tables and preformatted text take a break
  // within them instead of being split.
  test.each([
    ["splits a line", "<div>o<b>neZtw</b>o</div>", "<div>o<b>neZ</b></div><div><b>xtw</b>o</div>"],
    ["adds a line", "<h1>Z</h1>", "<h1>Z</h1><div>x</div>"],
    ["keeps an image", '<div>Z<img alt="a"></div>', '<div>Z</div><div>x<img alt="a"></div>'],
    ["leaves lists to the browser", "<ul><li>Z</li></ul>", "<ul><li>Z</li><li>x</li></ul>"],
    ["keeps a table whole", cell("Z"), cell("Z<br>x")],
    ["keeps code whole", "<pre>Zb</pre>", "<pre>Z\nxb</pre>"],
  ])("Enter %s", async (_, html, expected) => {
    const editor = createEditor({ mode, html });
    setCaretAfter(editor, "Z");
    await pressKeys("{Enter}x");
    expect(contentOf(editor)).toBe(expected);
  });

  // The clipboard offers two forms that differ on purpose. The result has to come from the plain
  // one, with its `<b>` as visible characters, and its line feed has to start a new line. So "two"
  // gives way to `<b>a` in the first line and `b` in a second.
  test("pasted markup arrives as its plain text, in place of the selection", () => {
    const editor = createEditor({ mode, html: "<div>one two</div>" });
    selectText(editor, "two");
    const clipboardData = transfer({ "text/html": "<img src=x onerror=alert(1)>", "text/plain": "<b>a\nb" });
    sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
    expect(contentOf(editor)).toBe("<div>one &lt;b&gt;a</div><div>b</div>");
  });

  // Typing "cd" behind "b" makes more than one change, and the last report has to hold both
  // letters. Subscribers get the formatted text, in which top-level lines are joined by line
  // feeds, so the expected value has breaks that the DOM doesn't have.
  test("subscribers hear each key, and plugins each move of the caret", async () => {
    const editor = createEditor({ mode, html: "<div>a</div><div>b</div>" });
    const [onChange, onSelection] = [vi.fn(), vi.fn()];
    editor.subscribeToContentChange(onChange);
    editor.on("selectionchange", onSelection);
    setCaretAfter(editor, "b");
    await pressKeys("cd");
    expect(onChange).toHaveBeenLastCalledWith("<div>a\n</div>\n<div>bcd\n</div>");
    // Browsers fire `selectionchange` some time after the selection has moved, so this has to be
    // polled rather than checked at once.
    await expect.poll(() => onSelection).toHaveBeenCalled();
  });

  // Focusing the field takes the focus from the content, yet both insertions must go behind "a".
  // The second one also shows that the remembered place moves on: "4" lands behind the inserted
  // `<i>`, not in front of it. The script is dropped together with its text.
  test("content is inserted where the caret was before the focus left", () => {
    const editor = createEditor({ mode, html: "<div>ab</div>" });
    setCaretAfter(editor, "a");
    // Appending through the DOM context puts the field beside the editor in the same root or
    // frame, but outside the content, so it can't turn up in the result.
    const field = editor.getDOMContext().appendChild(document.createElement("input"));
    field.focus();
    editor.insertContent("<b>1</b><script>2</script><i>3</i>");
    editor.insertContent("4");
    field.remove();
    expect(contentOf(editor)).toBe("<div>a<b>1</b><i>3</i>4b</div>");
  });

  test("styles reach the content, but not the host page, and leave with the editor", () => {
    const html = '<h1 class="hidden">a</h1><ul class="popup"><li>b</li></ul>';
    const outside = document.body.appendChild(
      Object.assign(document.createElement("div"), { innerHTML: html }),
    );
    // Computed styles are live objects. They are turned into strings here, because otherwise the
    // earlier look would change along with the page and the comparison could never fail.
    const look = () =>
      [...outside.querySelectorAll("*")].map((element) =>
        Object.values({ ...getComputedStyle(element) }).join(),
      );
    const before = look();
    const editor = createEditor({ mode, html });
    expect(look()).toEqual(before);
    // The counterpart to the unchanged host page: the same class name does hide the heading inside
    // the editor, so the styles have been applied there.
    expect(editor.getContainer().querySelector("h1")?.checkVisibility()).toBe(false);
    // The root has to be fetched before `destroy`, which makes the context forget its shadow root
    // and frame. Asked afterwards, it would return the page's document, and leftover sheets in the
    // real root would go unnoticed.
    const root = editor.getDOMContext().getRoot();
    editor.destroy();
    outside.remove();
    expect(root.adoptedStyleSheets).toEqual([]);
  });
});

// Three places where plain splitting would go wrong. Only the inner paragraph is split, not the
// `div` around it. An `id` stays with the first half, as it must be unique in a document. A
// caption can't be doubled within a table, so it gets a line break.
test.each([
  ["<div><p>Z</p><p>b</p></div>", "<div><p>Z</p><p>x</p><p>b</p></div>"],
  ['<div><a id="k">Zb</a></div>', '<div><a id="k">Z</a></div><div><a>xb</a></div>'],
  ["<table><caption>Zb</caption></table>", "<table><caption>Z<br>xb</caption></table>"],
])("Enter in %s leaves sound markup", async (html, expected) => {
  const editor = createEditor({ html });
  setCaretAfter(editor, "Z");
  await pressKeys("{Enter}x");
  expect(contentOf(editor)).toBe(expected);
});

/** Where the caret goes, keys and pasted texts in turn, and the lines that are shown then. */
test.each<[line: string, caretAfter: string, keysAndPastes: string[], shown: string[]]>([
  ["hello world", "hello ", ["{Enter}{Backspace}"], ["hello world"]],
  ["hello world", "hello", ["{Enter}{Backspace}"], ["hello world"]],
  ["six<i> seven </i>eight", "seven", ["{Enter}{Backspace}"], ["six seven eight"]],
  ["six <i>seven </i>eight", "seven ", ["{Shift>}{Enter}{/Shift}{Backspace}"], ["six seven eight"]],
  ["hello world", "hello ", ["{Enter}{ArrowUp}{End}y{Delete}"], ["hello yworld"]],
  ["a <b>word</b>", "a", ["{Backspace}the"], ["the word"]],
  ["hello", "hello", ["", "  a  word ", "next"], ["hello  a  word next"]],
  ["one two three", "one ", ["{Shift>}{ArrowRight>3/}{/Shift}", " new "], ["one  new  three"]],
  ['a <img alt="">b', "a", ["x y{ArrowRight}{Delete}"], ["ax y b"]],
  ['a<img alt=""> b', "b", ["{ArrowLeft} x"], ["a  xb"]],
  ["a<br>b", "a", ["{ArrowRight}{Enter}x"], ["a", "", "xb"]],
  ["a", "a", ["", "b\tc\n d ", "e"], ["ab\tc", " d e"]],
  ["a", "a", ["", "b\n\tc\td\n\te"], ["ab", "\tc\td", "\te"]],
  // Office programs write such line breaks.
  ["a", "a", ["", "b\vc\u2028d"], ["ab", "c", "d"]],
  ["<ul><li>six <b>seven</b> eight</li></ul>", "six", ["{Enter}"], ["six", " seven eight"]],
  ["<ul><li>six <b>seven</b> eight</li></ul>", "seven", ["{Enter}{Backspace}"], ["six seven eight"]],
  ["<ul><li>a<ul><li>b</li></ul></li></ul>", "a", ["{Enter}x"], ["a", "x", "b"]],
])("in %j after %j, %j loses no blank", async (line, caretAfter, keysAndPastes, shown) => {
  // Each case is wrapped in one `div`, even the lists, so Enter also has to cope with a list
  // nested in a line.
  const editor = createEditor({ html: `<div>${line}</div>` });
  setCaretAfter(editor, caretAfter);
  // Even entries are keys and odd ones are pasted. With `["", "b\tc\n d ", "e"]` behind "a",
  // nothing is typed first, then two lines are pasted, then "e" is typed, which gives `ab`, tab,
  // `c` and then ` d e`: the blank in front of "d" and the one behind it both have to survive.
  for (const [index, text] of keysAndPastes.entries()) {
    // An empty entry only keeps the alternation going when a case starts with a paste. Shift alone
    // changes no text.
    if (index % 2 === 0) await pressKeys(text || "{Shift}");
    else {
      const clipboardData = transfer({ "text/plain": text });
      sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
    }
  }
  // Reads the lines as the browser shows them, since a blank can be in the markup and still not be
  // visible. Non-breaking blanks count as plain ones, because either may be used to keep a blank
  // visible. The indent is removed only in whole groups of four, so the single blank that starts `
  // d e` remains. This replaces the selection, so no keys may follow that depend on the caret.
  const linesOf = () => {
    const selection = editor.getSelector().getLiveSelection();
    selection?.selectAllChildren(editor.getContainer());
    // Firefox indents lists by four blanks.
    return String(selection)
      .replaceAll("\u00a0", " ")
      .replace(/^(?: {4})+/gm, "")
      .split("\n");
  };
  expect(linesOf()).toEqual(shown);
  // A blank that shows now can still collapse once the saved markup is loaded again, so the same
  // lines are expected a second time.
  await reopen(editor, 1);
  expect(linesOf()).toEqual(shown);
});

test.each([
  ["<div>a</div><h1>b</h1>", "a", "{Delete}x", "<div>axb</div>"],
  ["<h1>a</h1><blockquote>b</blockquote>", "a", "{ArrowRight}{Backspace}x", "<h1>axb</h1>"],
  ["<h1>a</h1><ul><li>b</li><li>c</li></ul>", "a", "{Delete}", "<h1>ab</h1><ul><li>c</li></ul>"],
  ["<div><br></div><h1>a</h1>", "a", "{ArrowUp}{Delete}x", "<h1>xa</h1>"],
  ["<div>ab</div><h1>cd</h1>", "a", "{Shift>}{ArrowRight>3/}{/Shift}x", "<div>axd</div>"],
  ["<div>a</div><div>b</div>", "a", "{ControlOrMeta>}a{/ControlOrMeta}{Delete}", "<div><br></div>"],
  ...["{ArrowDown}", "{ArrowRight>2/}"].map((keys) => [
    '<div>a</div><div><img alt="b">c</div>',
    "a",
    `{Home}{Shift>}${keys}{/Shift}x`,
    '<div>x</div><div><img alt="b">c</div>',
  ]),
  ["<pre>a</pre>", "a", "{Enter}b{Enter}{Enter}x", "<pre>a\nb</pre><div>x</div>"],
  ["<pre>a\nb</pre>", "a", "{Home}{Shift>}{ArrowDown}{/Shift}x", "<pre>x\nb</pre>"],
  ["<pre>a</pre>", "a", "{ArrowDown}x", "<pre>a</pre><div>x</div>"],
  ["<pre>a\nb</pre>", "b", "{Backspace}x", "<pre>a\nx</pre>"],
  ["<pre>  a</pre>", "a", "{Backspace}x", "<pre>  x</pre>"],
  [
    "<div><i>a<br></i>b<ul><li>c</li></ul></div>",
    "b",
    "{Backspace}x",
    "<div><i>a<br></i>x<ul><li>c</li></ul></div>",
  ],
  ['<div>a<img alt="b"> c</div>', " ", "xy", '<div>a<img alt="b"> xyc</div>'],
  ["<div>ที่👩‍🚀</div>", "👩‍🚀", "{Backspace>2/}", "<div>ที</div>"],
  ["<ul><li><p>ab</p></li></ul>", "a", "{Enter}", "<ul><li><p>a</p></li><li><p>b</p></li></ul>"],
  [
    "<blockquote><p>a</p></blockquote>",
    "a",
    "{Enter}{Enter}x",
    "<blockquote><p>a</p></blockquote><div>x</div>",
  ],
  [
    "<ul><li>a<ul><li>b</li></ul></li></ul>",
    "a",
    "{ArrowLeft}{Shift>}{ArrowDown}{End}{/Shift}{Delete}x",
    "<ul><li>x</li></ul>",
  ],
  ["<ul><li>ab<div>c</div></li></ul>", "c", "{Home}{Backspace}x", "<ul><li>abxc</li></ul>"],
  [
    "<ol><li>a<ul><li>b</li></ul>c</li></ol>",
    "b",
    "{Home}{Backspace}x",
    "<ol><li>a</li><li>xb</li><li>c</li></ol>",
  ],
  [
    "<ol><li><ul><li>a</li></ul>b</li></ol>",
    "a",
    "{Shift>}{ArrowRight}{/Shift}{Enter}x",
    "<ol><li>a</li><li>xb</li></ol>",
  ],
  ["<ol><li><ul><li>a</li></ul>b</li></ol>", "a", "{Delete}x", "<ol><li>axb</li></ol>"],
  [
    "<ol><li><ul><li>a</li></ul>bc</li></ol>",
    "b",
    "{Enter}x",
    "<ol><li><ul><li>a</li></ul>b</li><li>xc</li></ol>",
  ],
  ["<ol><li>a<ul><li>b</li></ul>c</li></ol>", "a", "{Delete}x", "<ol><li>axb<br>c</li></ol>"],
  [
    "<ol><li>a<ul><li>b</li><li>c</li></ul></li></ol>",
    "a",
    "{Backspace}{Delete}x",
    "<ol><li>xb</li><li>c</li></ol>",
  ],
  [
    "<ul><li>a</li><li>b<ul><li>c</li></ul></li></ul>",
    "a",
    "{Delete}x",
    "<ul><li>axb<ul><li>c</li></ul></li></ul>",
  ],
  [
    "<ul><li>a</li><li>b<ul><li>c</li></ul></li></ul>",
    "b",
    "{Shift>}{ArrowLeft>3/}{/Shift}x",
    "<ul><li>x<ul><li>c</li></ul></li></ul>",
  ],
  [
    "<ol><li>a<ul><li>b</li></ul>cd</li></ol>",
    "b",
    "{Backspace}{Shift>}{ArrowRight>2/}{/Shift}x",
    "<ol><li>a<br>xd</li></ol>",
  ],
  [
    "<ul><li><div>ab<ul><li>c</li></ul></div></li></ul>",
    "a",
    "{Enter}x",
    "<ul><li><div>a</div></li><li><div>xb<ul><li>c</li></ul></div></li></ul>",
  ],
  [
    "<ol><li><ul><li>a</li><li>b</li></ul>c</li></ol>",
    "a",
    "{Home}{Backspace}x",
    "<ol><li>xa<ul><li>b</li></ul></li><li>c</li></ol>",
  ],
])("in %s after %j, %s gives lines without the browser's own styles", async (html, text, keys, expected) => {
  // When lines are joined, the first one gives the element: `div` and `h1` become a `div`. An
  // empty first line gives way instead, so the heading survives there. In lists, Backspace at the
  // start of a nested item lifts it out by one level; with "c" behind the nested list, "a", "b"
  // and "c" end up as three items of the outer list, in their old order.
  const editor = createEditor({ html });
  setCaretAfter(editor, text);
  // `{Shift>}` holds the key until `{/Shift}`, and `{ArrowRight>3/}` presses it three times. In
  // `ab` and `cd` with the caret behind "a", that selects "b", the line break and "c", so typing
  // "x" leaves `axd`. Where a picture starts the next line, the selection must not take it in. Two
  // presses of Backspace in the Thai case remove the whole joined emoji first, and then just the
  // last mark of the letter, not the letter.
  await pressKeys(keys);
  // Some browsers keep a last break in preformatted text, which doesn't show.
  expect(contentOf(editor).replace("\n</pre>", "</pre>")).toBe(expected);
});

// Typed letters belong to the browser's own undo history, so the first undo removes "bc" in full.
test("without a history, the browser's undo takes back only what the browser did", async () => {
  const editor = createEditor({ html: "<div>a</div>" });
  setCaretAfter(editor, "a");
  await pressKeys("bc{ControlOrMeta>}z{/ControlOrMeta}");
  expect(contentOf(editor)).toBe("<div>a</div>");
  // The Enter between typing and undo splits the line at "d". Undo followed by redo must leave
  // both the letters and the split in place, neither joining the lines nor losing or doubling
  // text.
  await pressKeys("bcd{ArrowLeft}{Enter}{ControlOrMeta>}z{Shift>}z{/Shift}{/ControlOrMeta}");
  expect(contentOf(editor)).toBe("<div>abc</div><div>d</div>");
});

// The selection may cross lines, cells or formats. Two lines grow together when text replaces
// their border, but a line and a table cell stay apart, each losing only its selected part. Links
// can't be nested, so the old link is split around the new one. A block splits the line it goes
// into, and no empty remainder is left when the selection reached the line's end.
test.each([
  ["<div>ab</div><div>cd</div>", "bc", "x", "<div>axd</div>"],
  ["<div>a</div><ul><li>b</li></ul>", "ab", "x", "<div>x</div>"],
  [`<div>ab</div>${cell("cd")}`, "bc", "x", `<div>ax</div>${cell("d")}`],
  ["<div><a>abc</a></div>", "b", '<a id="x">x</a>', '<div><a>a</a><a id="x">x</a><a>c</a></div>'],
  ["<h1>abc</h1>", "b", "<h2>x</h2>", "<h1>a</h1><h2>x</h2><h1>c</h1>"],
  ["<div>ab</div><div>c</div>", "b", "<p>x</p>", "<div>a</div><p>x</p><div>c</div>"],
  [
    "<div>a<ul><li>b</li></ul>c</div><div>de</div>",
    "cd",
    "<i>x</i>",
    "<div>a<ul><li>b</li></ul><i>x</i>e</div>",
  ],
])("in %s, replacing %j by %s", (html, selected, content, expected) => {
  const editor = createEditor({ html });
  selectText(editor, selected);
  editor.insertContent(content);
  // Compares the DOM itself rather than the formatted text, so stray empty elements would show
  // here.
  expect(editor.getContainer().innerHTML).toBe(expected);
});

test.each([
  ['<div>a<span style="color: red">b</span></div>', "b", '<span style="color: red">x</span>'],
  [
    '<div>a<span style="font-family: Georgia">b</span></div>',
    "b",
    '<span style="font-family: Georgia">x</span>',
  ],
  [
    '<div>a<span class="format-strikethrough">b</span></div>',
    "b",
    '<span class="format-strikethrough">x</span>',
  ],
  ['<div><a href="#a">b</a></div>', "b", "<div>x"],
])(
  "text typed in place of a deleted one in %s has its formats, but isn't its link",
  async (html, text, expected) => {
    // Deleting the whole text empties the element that carried the format, so the format has to be
    // remembered until the next letter. For the link, the expected `<div>x` means that the letter
    // stands directly in the line, outside any `a`.
    const editor = createEditor({ html });
    selectText(editor, text);
    await pressKeys("{Backspace}x");
    // The set has one member only if each round of reopening gave the same result.
    expect(new Set(await reopen(editor, 2)).size).toBe(1);
    expect(editor.getHtml()).toContain(expected);
  },
);

// Fields named `attributes` and `replaceWith` hide the form's own properties of these names, so
// code that reads them from the form would get an input element instead. The other cases lose a
// comment or are taken apart where a block stands inside a heading or paragraph. The last one
// keeps the empty second half of its paragraph.
test.each([
  ["<p>a&lt;b<!-- note --></p>", "<p>a&lt;b</p>"],
  ['<form><p>a</p><input name="attributes"><input name="replaceWith"></form>', "<p>a</p>"],
  ["<h1>a<center><h2>b</h2></center></h1>", "<h1>a</h1><h2>b</h2>"],
  ["<p>a<object><table></table></object></p>", "<p>a</p><table></table><p></p>"],
])("the foreign document %s loads whole, in the form that it keeps", (html, expected) => {
  expect(createEditor({ html }).getContainer().innerHTML).toBe(expected);
});

test("a document can't cover the page around it", () => {
  const editor = createEditor({
    html: '<a href="#a" style="position: fixed; inset: -999px; z-index: 99">a</a>',
  });
  const { left, bottom } = editor.getContainer().getBoundingClientRect();
  // The link asks to be fixed and to reach far beyond each side of the window. It may fill the
  // editor, so the point 40 pixels above the lower edge hits it, but the point 5 pixels below the
  // edge must not.
  expect(document.elementFromPoint(left + 20, bottom - 40)?.localName).toBe("a");
  expect(document.elementFromPoint(left + 20, bottom + 5)?.localName).not.toBe("a");
});

// Both events carry the same data, as in a real drag. Its plain text alone would bring back "ab"
// without the bold part, so the unchanged markup shows that the drop used more than that text.
test("a selection that is dragged and dropped keeps its markup", () => {
  const editor = createEditor({ html: "<div><b>a</b>b</div>" });
  selectText(editor, "ab");
  const dataTransfer = transfer({ "text/plain": "ab" });
  for (const type of ["dragstart", "drop"])
    editor.getContainer().dispatchEvent(new DragEvent(type, { dataTransfer }));
  expect(contentOf(editor)).toBe("<div><b>a</b>b</div>");
});

// The typed blank between "x" and "y" must stay an ordinary one, and the break or blank that was
// there before must be neither swallowed nor moved.
test.each([
  [`<div>a<br>${picture}</div>`, `<div>ax y<br>${picture}</div>`],
  [`<div><i>a</i> ${picture}</div>`, `<div><i>ax y</i> ${picture}</div>`],
])("what is typed leaves the break or blank between it and a picture", async (html, expected) => {
  const editor = createEditor({ html });
  setCaretAfter(editor, "a");
  await pressKeys("x y");
  expect(contentOf(editor)).toBe(expected);
});

test("a selection that only touches a link leaves it", async () => {
  const link = (text: string) => `<a href="#x" contenteditable="false">${text}</a>`;
  const editor = createEditor({ html: `<div>a${link("b")}</div><div>cd</div><div>${link("e")}f</div>` });
  selectText(editor, "bcde");
  const range = editor.getRange();
  // Moves the start behind the only letter of the first link and the end in front of the letter of
  // the second. Both boundaries are still inside the links, but no character of either is
  // selected, so Delete may take only the line between them. "x" then goes behind the first link,
  // and the second link keeps its own line.
  range?.setStart(range.startContainer, 1);
  range?.setEnd(range.endContainer, 0);
  if (range) editor.getSelector().select(range);
  await pressKeys("{Delete}x");
  expect(contentOf(editor)).toBe(`<div>a${link("b")}x</div><div>${link("e")}f</div>`);
});

// The target is a line nested in another one, with text below it. The first copied line joins "y",
// the second becomes a line beside it, and "z" must not be drawn up to "c".
test("lines pasted at the end of a line leave the text below it on its own line", () => {
  const source = "<div>ab</div><div>cd</div>";
  const editor = createEditor({ html: `${source}<div>x<div>y</div>z</div>` });
  selectText(editor, "bc");
  // The data starts with the selection's own text. Copy and paste then share this object, so the
  // paste sees whatever the copy has written.
  const data = transfer({ "text/plain": String(editor.getSelector().getLiveSelection()) });
  sendClipboardEvent(editor.getContainer(), "copy", data);
  setCaretAfter(editor, "y");
  sendClipboardEvent(editor.getContainer(), "paste", data);
  expect(contentOf(editor)).toBe(`${source}<div>x<div>yb</div><div>c</div>z</div>`);
});

// The selection starts in one cell and ends in another. Pasted into a cell, it must not bring
// cells or rows along: "b" joins the text at the caret, bold "c" becomes a line, and the rest of
// the old text, "b", follows in that last line. The cell it was copied from stays as it was.
test("text that was copied across cells becomes lines in a cell", () => {
  const editor = createEditor({
    html: "<table><tbody><tr><td>ab</td><td><b>cd</b></td></tr></tbody></table>",
  });
  selectText(editor, "bc");
  const data = transfer({ "text/plain": String(editor.getSelector().getLiveSelection()) });
  sendClipboardEvent(editor.getContainer(), "copy", data);
  setCaretAfter(editor, "a");
  sendClipboardEvent(editor.getContainer(), "paste", data);
  expect(contentOf(editor)).toContain("<td>ab<div><b>c</b>b</div></td><td><b>cd</b></td>");
});

test("what is copied has its tables and formats in other programs, too, and comes back as it was", () => {
  const row = (kind: string, text: string) =>
    `<div class="${kind}-row"><div class="${kind}-cell">${text}</div></div>`;
  const html = [
    '<div class="format-text-block format-align-center"><span class="format-underline format-strikethrough">a</span></div>',
    `<div class="html-editor-table">${row("table-header", "b")}${row("table", "c")}</div>`,
    '<div><img src="data:," alt="d">e</div>',
  ].join("");
  // Other programs don't know the editor's classes, so the copy has to state alignment and
  // decoration as inline styles and turn the `div` table into a real one. The paste at the end has
  // to undo all of that.
  const editor = createEditor({ html });
  editor.getSelector().getLiveSelection()?.selectAllChildren(editor.getContainer());
  const data = new DataTransfer();
  const onInput = vi.fn();
  editor.getContainer().addEventListener("input", onInput);
  sendClipboardEvent(editor.getContainer(), "cut", data);
  // A cut event sent by a script deletes nothing by itself, so the editor does the work, and
  // whoever listens for input has to hear of it exactly once.
  expect(onInput).toHaveBeenCalledOnce();
  const copy = new DOMParser().parseFromString(data.getData("text/html"), "text/html");
  expect(copy.querySelector("div")?.style.textAlign).toBe("center");
  expect(copy.querySelector("span")?.style.textDecoration).toBe("underline line-through");
  // The selectors ask for header cells within `thead` and data cells within `tbody`, so a table
  // with the right cells in the wrong sections would fail.
  expect([...copy.querySelectorAll("thead th, tbody td, img")].map(({ localName }) => localName)).toEqual([
    "th",
    "td",
    "img",
  ]);
  sendClipboardEvent(editor.getContainer(), "paste", data);
  expect(contentOf(editor)).toBe(html);
});

test("a word of a link is copied as a link for other programs, and as text for the editor", () => {
  const editor = createEditor({ html: '<div><a href="https://a.test/">one two</a></div><div>b</div>' });
  const [word] = editor.getContainer().querySelector("a")?.childNodes ?? [];
  // Both ends lie in the text node inside the link, so the selected range itself doesn't contain
  // the `a` element. Offsets 0 to 3 cover "one".
  if (word) editor.getSelector().getLiveSelection()?.setBaseAndExtent(word, 0, word, 3);
  const data = new DataTransfer();
  sendClipboardEvent(editor.getContainer(), "copy", data);
  // The link has to be added around the bare word for other programs. When the same data returns
  // to the editor, it must be left out again, as "bone" without a link shows.
  expect(data.getData("text/html")).toBe('<a href="https://a.test/">one</a>');
  setCaretAfter(editor, "b");
  sendClipboardEvent(editor.getContainer(), "paste", data);
  expect(contentOf(editor)).toContain("<div>bone</div>");
});

test("copied lines keep their directions in other programs", () => {
  // Direction follows the first letter that has one. Digits and full stops have none, so the first
  // line is right-to-left although it starts with "1.", while "Paid" makes the second one
  // left-to-right in spite of the Hebrew word. The list needs the direction as well as its item.
  const editor = createEditor({ html: "<div>1. שולם.</div><div>Paid שולם.</div><ol><li>שולם</li></ol>" });
  editor.getSelector().getLiveSelection()?.selectAllChildren(editor.getContainer());
  const data = new DataTransfer();
  sendClipboardEvent(editor.getContainer(), "copy", data);
  const list = '<ol dir="rtl"><li dir="rtl">שולם</li></ol>';
  const html = `<div dir="rtl">1. שולם.</div><div dir="ltr">Paid שולם.</div>${list}`;
  expect(data.getData("text/html")).toContain(html);
});

test("bold text is pasted without its format where the browser gives only its text", () => {
  const editor = createEditor({ html: "<div><b>a</b></div><div>b</div>" });
  selectText(editor, "a");
  sendClipboardEvent(editor.getContainer(), "copy", new DataTransfer());
  setCaretAfter(editor, "b");
  // The paste brings a new object with nothing but text, not the one that the copy was given. The
  // text equals what was copied, and even so the editor must not bring the bold format back from
  // memory.
  sendClipboardEvent(editor.getContainer(), "paste", transfer({ "text/plain": "a" }));
  expect(contentOf(editor)).toBe("<div><b>a</b></div><div>ba</div>");
});

test("a document that is copied whole brings no line break behind its last line", async () => {
  const editor = createEditor({ html: "<div>a</div><div>b</div>" });
  editor.getContainer().focus();
  await pressKeys("{ControlOrMeta>}a{/ControlOrMeta}");
  const data = new DataTransfer();
  sendClipboardEvent(editor.getContainer(), "copy", data);
  expect(data.getData("text/plain")).toBe("a\nb");
  editor.replaceContent("<div>cd</div>");
  setCaretAfter(editor, "c");
  sendClipboardEvent(editor.getContainer(), "paste", data);
  // One line break inside the copied text splits "cd" once: "a" joins "c", and "b" goes in front
  // of "d". A further break behind "b" would push "d" onto a third line.
  expect(contentOf(editor)).toBe("<div>ca</div><div>bd</div>");
});

// Spreadsheets hand over even a single cell as a table, and as text with a line feed at its end.
// Neither may split the line or put a table into it.
test("a cell of a spreadsheet is pasted into a line", () => {
  const editor = createEditor({ html: "<div>one two</div>" });
  setCaretAfter(editor, "one");
  const clipboardData = transfer({ "text/html": "<table><td>A1</td></table>", "text/plain": "A1\n" });
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  expect(contentOf(editor)).toBe("<div>oneA1 two</div>");
});

test("a cell that is selected from outside, as some browsers do, is emptied and stays", () => {
  const table = "<table><tbody><tr><td>a</td><td>b</td></tr></tbody></table>";
  const editor = createEditor({ html: table });
  setCaretAfter(editor, "a");
  editor.edit((range) => {
    // Selecting the node puts both boundaries into the row, so the cell element itself lies inside
    // the range. Deleting its contents in the ordinary way would remove the cell and shift "b"
    // into the first column.
    range.selectNode(editor.getContainer().querySelector("td") as Node);
    deleteRange(range);
  });
  // Also checks where the range was left: the new text has to land in the emptied cell.
  editor.insertTextAtCursor("c");
  expect(contentOf(editor)).toBe(table.replace("a</td>", "c</td>"));
});

test("the caret is in view behind many new lines", () => {
  const editor = createEditor({ html: "<div>a</div>" });
  setCaretAfter(editor, "a");
  // 200 line feeds put "c" on the 201st line, too far down to be visible without scrolling.
  editor.insertTextAtCursor(`${"b\n".repeat(200)}c`);
  // Without a rectangle for the caret, the defaults fail both checks below, so a caret that can't
  // be measured doesn't pass as visible.
  const { top = -1, bottom = Infinity } = editor.getRange()?.getClientRects()[0] ?? {};
  expect(top).toBeGreaterThan(0);
  expect(bottom).toBeLessThanOrEqual(innerHeight);
});

// While text is being composed, Enter accepts the suggestion and is no request for a new line.
// Each of the two marks has to be enough by itself.
test("Enter that confirms composed input leaves the line whole", () => {
  const editor = createEditor({ html: "<div>ab</div>" });
  setCaretAfter(editor, "a");
  // Safari has ended the composition by then.
  for (const composing of [{ isComposing: true }, { keyCode: 229 }])
    editor.getContainer().dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", ...composing }));
  expect(contentOf(editor)).toBe("<div>ab</div>");
});

test("Delete with Shift is left to the browser, which cuts", () => {
  const editor = createEditor({ html: "<div>ab</div>" });
  selectText(editor, "b");
  // The event must be cancelable, or `defaultPrevented` would stay false whatever the editor did.
  const event = new KeyboardEvent("keydown", { key: "Delete", shiftKey: true, cancelable: true });
  editor.getContainer().dispatchEvent(event);
  expect(event.defaultPrevented).toBe(false);
  expect(contentOf(editor)).toBe("<div>ab</div>");
});

test("a document that isn't editable stays as it is", async () => {
  const editor = createEditor({ html: "<div>ab</div>" });
  const container = editor.getContainer();
  // An element that isn't editable takes no focus by default. The tab index lets it have the
  // focus, so that the keys really reach it and the test doesn't pass for lack of events.
  Object.assign(container, { contentEditable: "false", tabIndex: 0 });
  selectText(editor, "b");
  await pressKeys("{Delete}{Enter}");
  const data = transfer({ "text/plain": "x" });
  sendClipboardEvent(container, "paste", data);
  container.dispatchEvent(new DragEvent("drop", { dataTransfer: data, cancelable: true }));
  expect(contentOf(editor)).toBe("<div>ab</div>");
});

test("a document is equal after twenty rounds of saving and opening", async () => {
  // The parser drops a line feed directly behind `<pre>`, so of the two here only the second is
  // content. Each save has to write the extra one again, or one would be lost with every round.
  // The markup also has blanks at the edges of formats and a non-breaking blank at the end of a
  // line.
  const html = `<div>he<b>ll</b>o <i>a</i> <u>b</u>&nbsp;</div><pre>\n\n  a\n<b>b</b> </pre><ul><li>x<ul><li>y</li></ul></li></ul>`;
  const editor = createEditor({ html });
  expect(new Set(await reopen(editor)).size).toBe(1);
  expect(editor.getContainer().textContent).toBe("hello a b\u00a0\n  a\nb xy");
});

test.each(["p", "h2"])("a block inserted into a %s splits it", async (tag) => {
  const editor = createEditor({ html: `<${tag}><b>ab</b></${tag}>` });
  setCaretAfter(editor, "a");
  editor.insertContent("<div>x</div>");
  // A paragraph can't hold a `div`: when parsed again, the `div` would close it. Reopening the
  // content shows that the split form is stable.
  expect(new Set(await reopen(editor, 2)).size).toBe(1);
  expect(contentOf(editor)).toBe(`<${tag}><b>a</b></${tag}><div>x</div><${tag}><b>b</b></${tag}>`);
});

// The caret is at the very end, so the block goes behind the line and no empty second half may
// appear. The typed "y" shows that the caret is at the end of the new paragraph.
test.each(["div", "pre"])("typing goes on in a paragraph that was inserted behind a %s", async (tag) => {
  const editor = createEditor({ html: `<${tag}>a</${tag}><div>b</div>` });
  setCaretAfter(editor, "a");
  editor.insertContent("<p>x</p>");
  await pressKeys("y");
  expect(contentOf(editor)).toBe(`<${tag}>a</${tag}><p>xy</p><div>b</div>`);
});

// The three loose nodes form one line and aren't wrapped one by one, and the blank behind the
// paragraph makes no line of its own. In the second document nothing is left to show, although a
// field named `classList` hides that property of the form.
test("loose text becomes a line without being cut, and nothing becomes the empty line", async () => {
  const editor = createEditor();
  await editor.setHtml("he<b>ll</b>o<p>a</p> ");
  expect(contentOf(editor)).toBe("<div>he<b>ll</b>o</div><p>a</p>");
  await editor.setHtml(`<script>a</script><form class="a"><input name="classList"></form>`);
  expect(editor.getHtml()).toBe("<div>\n  <br>\n</div>");
});

test("the text follows a line that changed while it was out of the document", async () => {
  const editor = createEditor({ html: "<div>a</div><div>b</div>" });
  const line = editor.getContainer().children[0] as Element;
  // Reading the text once makes the watcher store it for each line. Without this call there would
  // be nothing outdated to return later.
  editor.getHtml();
  line.remove();
  // An observer still reports changes in a removed line until its pending records have been
  // delivered. Waiting ends that, so "c" is added unnoticed and only the return of the line can
  // tell the watcher to format it again.
  await editor.waitForDOMStabilization(0);
  line.append("c");
  editor.getContainer().append(line);
  expect(contentOf(editor)).toBe("<div>b</div><div>ac</div>");
});

test("a saved position finds its empty line again, and its offset in replaced content", () => {
  const editor = createEditor({ html: "<div>ab</div><div><br></div><div>cd</div>" });
  const emptyLine = editor.getContainer().children[1] as Element;
  editor.getSelector().setCaret(emptyLine, 0);
  // The fallback lies outside the text, so a position that wasn't saved makes the test fail
  // instead of stopping it with a type error.
  const position = editor.saveCursorPosition() ?? { offset: -1, length: 0 };
  selectText(editor, "a");
  // The empty line has offset 2, the same as the end of "ab" and the start of "cd". Only the
  // remembered node tells them apart.
  editor.restoreCursorPosition(position);
  expect(editor.getRange()?.startContainer).toBe(emptyLine);
  editor.replaceContent("<div>abc<b>de</b></div>");
  // The old node is gone now, so the offset decides. In "abc" and "de", offset 2 is "c", and a
  // length of 2 reaches one character into the bold text, which gives "cd". The length passed here
  // takes the place of the saved one, which is 0.
  editor.restoreCursorPosition(position, 2);
  expect(String(editor.getRange())).toBe("cd");
});

test("dropped files are reported in order, after the drop", async () => {
  const editor = createEditor();
  const heard: string[] = [];
  editor.on("drag-drop", () => heard.push("drop"));
  editor.on("file-drop", ({ content }) => heard.push(content));
  const files = [
    new File(["a"], "a.txt", { type: "text/plain" }),
    new File(["b"], "b.png", { type: "image/png" }),
  ];
  editor.getContainer().dispatchEvent(new DragEvent("drop", { dataTransfer: transfer({}, ...files) }));
  // Files are read asynchronously, so their order could depend on which is finished first. The
  // text file arrives as its text and the image as a data URL.
  await expect.poll(() => heard).toEqual(["drop", "a", "data:image/png;base64,Yg=="]);
});

test("the first plugin keeps its name and its hotkeys", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const hotkey = (keys: string) => ({ keys, command: keys, description: "", icon: "" });
  const first = { name: "one", hotkeys: [hotkey("A")], initialize() {}, destroy: vi.fn() };
  const second = { name: "code-block", hotkeys: [hotkey("A"), hotkey("B")], initialize() {} };
  const editor = createEditor({ plugins: [first, second] });
  // A second plugin of the same name is turned down with `false` rather than an exception. Hotkeys
  // are settled one by one: the other plugin loses "A", which is taken, but keeps "B".
  expect(editor.use({ name: "one", initialize() {} })).toBe(false);
  expect(editor.getHotkeys()).toEqual({ "One Plugin": [hotkey("A")], "Code-block Plugin": [hotkey("B")] });
  editor.destroy();
  expect(first.destroy).toHaveBeenCalledOnce();
  // After `destroy`, asking for the content has to give an empty string and not throw.
  expect(editor.getHtml()).toBe("");
  warn.mockRestore();
});

test("an editor in a host's shadow root is styled, and formats its selection", () => {
  const host = document.body.appendChild(document.createElement("div"));
  const dialog = host.attachShadow({ mode: "open" }).appendChild(document.createElement("dialog"));
  dialog.showModal();
  // The editor is given no mode, so it makes no root of its own and has to put its styles into the
  // host's shadow root. Sheets of the page wouldn't apply in there.
  const editor = new HtmlEditor(dialog);
  editor.replaceContent("<div>one two</div>");
  expect(getComputedStyle(editor.getContainer()).minHeight).toBe("300px");
  selectText(editor, "two");
  editor.getTextFormatter().toggleStyle("bold");
  expect(contentOf(editor)).toBe('<div>one <span class="format-bold">two</span></div>');
  // Outside of an open dialog, nobody could use it.
  expect(editor.getDOMContext().appendChild(document.createElement("div")).parentNode).toBe(dialog);
  editor.destroy();
  host.remove();
});

test("what was set up before the frame loaded moves into it", async () => {
  const host = document.createElement("div");
  // The host isn't in the page yet, so its frame can't have loaded. Until it has, the context
  // falls back to the page's document, which is where the tooltip and the styles go first.
  const editor = new HtmlEditor(host, { mode: "iframe" });
  const tooltip = editor.getDOMContext().appendChild(document.createElement("div"));
  document.body.append(host);
  await editor.waitForIframeReady();
  expect(tooltip.ownerDocument).toBe(editor.getIframe()?.contentDocument);
  expect(getComputedStyle(editor.getContainer()).minHeight).toBe("300px");
  // Moving means leaving, too: the sheets that were adopted by the page in the meantime have to be
  // gone from it.
  expect(document.adoptedStyleSheets).toEqual([]);
  editor.destroy();
  host.remove();
});

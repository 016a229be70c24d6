/*
 * Drives the lists plugin through real editors, with key presses, toolbar buttons and triggered
 * commands, and compares the resulting HTML. Each test builds an editor, places a selection or
 * caret, runs the command and checks the markup once styling classes are stripped. Where typing
 * follows a command, the position of the typed letters also shows where the caret or selection was
 * left.
 */
import { expect, test } from "vitest";
import type { HtmlEditor } from "#richtext/core";
import {
  contentOf,
  createEditor,
  findButton,
  modes,
  pressKeys,
  reopen,
  selectText,
  setCaretAfter,
} from "#richtext/testing";
import ListsPlugin from "./index.ts";

/**
 * The tests that pass no mode run in the first of the modes only.
 */
const create = (html: string, mode = modes[0]) => createEditor({ mode, html, plugins: [new ListsPlugin()] });
/**
 * Strips the classes that begin with "list-" or "pl-2", with a dir="auto" right behind them, so
 * that expectations show structure alone. Other classes stay, such as "my-4" on the paragraph
 * below a list.
 */
const shapeOf = (editor: HtmlEditor) =>
  contentOf(editor).replace(/ class="(list-|pl-2)[^"]*"( dir="auto")?/g, "");
/**
 * Puts a link and an image between letters, so that a conversion that rebuilds items from plain
 * text would fail.
 */
const rich = '<a href="#x">b</a><img src="i.png">c';

test.each(modes)("two typed lines become two items, change their kind, and go back (%s)", async (mode) => {
  const editor = create("", mode);
  await editor.waitForIframeReady();
  editor.getContainer().focus();
  // The held modifier with "a" selects both lines, so the button works on a selection and not on a
  // caret.
  await pressKeys("one{Enter}two{ControlOrMeta>}a{/ControlOrMeta}");
  findButton(editor, "Bullet List").click();
  expect(shapeOf(editor)).toBe("<ul><li>one</li><li>two</li></ul>");
  // The word is broken off at "thr" and ended after the click, which shows that changing the
  // list's kind keeps the caret in place.
  await pressKeys("{End}{Enter}thr");
  findButton(editor, "Numbered List").click();
  await pressKeys("ee");
  expect(shapeOf(editor)).toBe("<ol><li>one</li><li>two</li><li>three</li></ol>");
  expect(["Bullet List", "Numbered List"].map((name) => findButton(editor, name).ariaPressed)).toEqual([
    "false",
    "true",
  ]);
  selectText(editor, "onetwothree");
  // The list already has this kind, so the command dissolves it into lines; the same command then
  // builds it again.
  editor.triggerEvent("lists-ordered");
  expect(shapeOf(editor)).toBe("<div>one<br>two<br>three</div>");
  editor.triggerEvent("lists-ordered");
  // Enter with the modifier leaves the list and goes on in a paragraph below it, where plain Enter
  // would add an item.
  await pressKeys("{ControlOrMeta>}{Enter}{/ControlOrMeta}end");
  expect(shapeOf(editor)).toBe('<ol><li>one</li><li>two</li><li>three</li></ol><p class="my-4">end</p>');
});

// Each row holds a name, the HTML, the text to select and the expected shape. The selected text
// may run over several blocks: "bc" starts within "ab" and ends within "cd", and both lines become
// whole items. In a paragraph, "cd" cuts out just those letters instead and leaves "ab" and "e" as
// paragraphs.
test.each([
  [
    "links and images",
    `<div>a${rich}</div><div><img src="j.png"></div><div><br></div><div>d</div>`,
    "abcd",
    `<ul><li>a${rich}</li><li><img src="j.png"></li><li>d</li></ul>`,
  ],
  [
    "a part of a paragraph",
    "<p>a<b>bc</b>de</p>",
    "cd",
    "<p>a<b>b</b></p><ul><li><p><b>c</b>d</p></li></ul><p>e</p>",
  ],
  [
    "lines that are selected but for some letters",
    "<div>ab</div><div>cd</div><div>e</div>",
    "bc",
    "<ul><li>ab</li><li>cd</li></ul><div>e</div>",
  ],
  [
    "a format over lines",
    "<div><b>a<br>b</b><br>c</div>",
    "ab",
    "<ul><li><b>a</b></li><li><b>b</b></li></ul><div>c</div>",
  ],
  [
    "a list that is reached into",
    "<div>a</div><ol><li>b</li><li>c</li></ol>",
    "ab",
    "<ul><li>a</li><li>b</li><li>c</li></ul>",
  ],
  [
    "cells",
    "<table><tbody><tr><td>a</td><td>b</td></tr></tbody></table>",
    "ab",
    "<table><tbody><tr><td><ul><li>a</li></ul></td><td>b</td></tr></tbody></table>",
  ],
  [
    "a nested list, dissolved",
    `<ul><li>a<ol><li>${rich}</li></ol>e</li><li>d</li></ul>`,
    "a",
    `<div>a<br>${rich}<br>e<br>d</div>`,
  ],
])("the bullet command loses nothing: %s", async (_name, html, selected, expected) => {
  const editor = create(html);
  selectText(editor, selected);
  editor.triggerEvent("lists-unordered");
  expect(shapeOf(editor)).toBe(expected);
  // A set of size one means that all the contents that reopening yields are equal, so the new
  // markup survives being loaded again.
  expect(new Set(await reopen(editor)).size).toBe(1);
});

test("a selection that starts in an empty cell makes a list there", () => {
  const editor = create("<table><tbody><tr><td><br></td><td>a</td></tr></tbody></table>");
  // An empty cell has no text to search for, so the range is first laid over "a" and its start is
  // then moved back into the first cell.
  selectText(editor, "a");
  const range = editor.getRange();
  range?.setStart(editor.getContainer().querySelector("td") as Node, 0);
  if (range) editor.getSelector().select(range);
  editor.triggerEvent("lists-unordered");
  // Only the cell where the selection starts gets a list, and as it is empty, the item is filled
  // with the text "List item".
  expect(shapeOf(editor)).toBe(
    "<table><tbody><tr><td><ul><li>List item</li></ul></td><td>a</td></tr></tbody></table>",
  );
});

test("a caret starts a list whose text is typed over", async () => {
  const editor = create("<div>a</div><div><br></div>");
  editor.getContainer().focus();
  await pressKeys("{ArrowDown}");
  editor.triggerEvent("lists-unordered");
  // The filler text is selected, so the first typed letter replaces it and nothing has to be
  // deleted by hand.
  expect(editor.getRange()?.toString()).toBe("List item");
  await pressKeys("b");
  expect(shapeOf(editor)).toBe("<div>a</div><ul><li>b</li></ul>");
});

// Each row holds the HTML, the shape after the first click and a typed "|", and the shape after
// the second click and a typed ".". For "bcd" with the caret behind "b" this gives "b|cd" as an
// item and then "b|.cd" as a line. In the third row the new item joins the lists on both sides,
// and the second click parts them again.
test.each([
  ["<div>a</div><div>bcd</div>", "<div>a</div><ul><li>b|cd</li></ul>", "<div>a</div><div>b|.cd</div>"],
  [
    "<div>a<br><b>bc</b>d<br>e</div>",
    "<div>a<br></div><ul><li><b>b|c</b>d</li></ul><div>e</div>",
    "<div>a<br></div><div><b>b|.c</b>d</div><div>e</div>",
  ],
  [
    "<ul><li>a</li></ul><div>bc</div><ul><li>d</li></ul>",
    "<ul><li>a</li><li>b|c</li><li>d</li></ul>",
    "<ul><li>a</li></ul><div>b|.c</div><ul><li>d</li></ul>",
  ],
  ["<h1>bc</h1>", "<ul><li><h1>b|c</h1></li></ul>", "<h1>b|.c</h1>"],
])("with a caret in %s the button makes an item of its line, and a line again", async (html, item, line) => {
  const editor = create(html);
  setCaretAfter(editor, "b");
  for (const [typed, expected] of [
    ["|", item],
    [".", line],
  ] as const) {
    findButton(editor, "Bullet List").click();
    await pressKeys(typed);
    expect(shapeOf(editor)).toBe(expected);
  }
});

test("a list that the selection only reaches stays as it is", async () => {
  const editor = create("<div>a</div><ol><li>b</li></ol>");
  setCaretAfter(editor, "a");
  // The selection runs from before "a" to the start of "b", so it touches the numbered list
  // without covering a letter of it. Selecting "ab" in the table above does reach into the list
  // and converts it whole.
  await pressKeys("{Home}{Shift>}{ArrowDown}{/Shift}");
  editor.triggerEvent("lists-unordered");
  expect(shapeOf(editor)).toBe("<ul><li>a</li></ul><ol><li>b</li></ol>");
});

test("the line behind which a selection of several lines starts stays as it is", async () => {
  const editor = create("<h1>a</h1><div>b</div><div>c</div>");
  // The selection starts at the end of the heading and covers none of its letters, so only the two
  // lines below it become items.
  setCaretAfter(editor, "a");
  await pressKeys("{Shift>}{ArrowDown}{ArrowDown}{/Shift}");
  editor.triggerEvent("lists-unordered");
  expect(shapeOf(editor)).toBe("<h1>a</h1><ul><li>b</li><li>c</li></ul>");
});

/*
 * Pins the exact output of the text, HTML, address and style filters, for what must stay as well
 * as for what must go. It needs a page, since addresses resolve against `location`.
 */
import { expect, test } from "vitest";
import { filterHttpUrl, sanitizeRichHtml, sanitizeStyleText, stripAllTags } from "./index.ts";

test.each([
  ["a <b>bold</b> word", "a bold word"],
  ["a < b & c", "a < b & c"],
  ["&nbsp;", "\u00a0"],
  ["<img src=x onerror=alert(1)>x<script>alert(1)</script>", "x"],
  [0, "0"],
  [null, ""],
])("stripAllTags(%j) is the plain text %j", (text, expected) => {
  expect(stripAllTags(text)).toBe(expected);
});

// An editable region is switched off rather than stripped of its attribute, and a forbidden form
// element leaves its text behind.
test.each([
  ['<p onclick="x()">a</p><script>x()</script>', "<p>a</p>"],
  ['<div contenteditable="true" data-n="1">a</div>', '<div contenteditable="false" data-n="1">a</div>'],
  ['<a href="javascript:x()">a</a>', "<a>a</a>"],
  ['<a href="docs/a.html">a</a>', '<a href="docs/a.html">a</a>'],
  ["<form><button>a</button></form>", "a"],
])("sanitizeRichHtml(%j)", (html, expected) => {
  expect(sanitizeRichHtml(html)).toBe(expected);
});

test("filterHttpUrl passes only web addresses", () => {
  expect(filterHttpUrl("/a b")).toBe(`${location.origin}/a%20b`);
  for (const url of [" JavaScript:x()", "mailto:a@b.c", "data:text/html,a", "http://", " ", null]) {
    expect(filterHttpUrl(url)).toBe("");
  }
});

// In the second row, removing the inner `url()` joins `u` and `rl(` into a new `url(`, which only
// a further pass removes.
test.each([
  ["color: red; background: URL (a.png); mask: url(b)", "color: red; background: ; mask: "],
  ["background: uurl()rl(a.png)", "background: "],
  ['background: image-set("a.png" 1x)', "background: "],
  ["background: u\\72l(a.png)", "background: u72l(a.png)"],
  ["background: url(a.png", "background: "],
])("sanitizeStyleText(%j)", (style, expected) => {
  expect(sanitizeStyleText(style)).toBe(expected);
});

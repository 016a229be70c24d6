/*
 * Checks the formatter, the sanitizer and the link check in a real browser, whose own parser takes
 * part in the results. Each table pairs an input with the exact text expected from it.
 */
import { expect, test } from "vitest";
import { HtmlOutputFormatter } from "./formatter.ts";
import { sanitizeLinkUrl } from "./link-url.ts";
import { HtmlInputSanitizer } from "./sanitizer.ts";

// In the second case the bare paragraph doesn't raise the depth but still lowers it at its end:
// the div sets it to 1, the paragraph's end takes it to 0, so `</p>` stands without indentation.
// The `pre` and `pre-wrap` cases must keep every blank, because it shows there.
test.each([
  ["<div><br></div>", "<div>\n  <br>\n</div>"],
  ["<div><p>text</p></div>", "<div>\n  <p>text\n</p>\n</div>"],
  [" plain text ", "plain text"],
  ["<div>he<b>ll</b>o <i>a</i> <i>b</i></div>", "<div>he<b>ll</b>o <i>a</i> <i>b</i>\n</div>"],
  ["<pre>\n\n a<div>b</div> </pre>", "<pre>\n\n a<div>b</div> </pre>"],
  ['<div style="white-space: pre-wrap">a </div>', '<div style="white-space: pre-wrap">a </div>'],
  ['a<div style="display: inline">b</div>c', 'a<div style="display: inline">b</div>c'],
  [
    '<b class="selected hover" style="position: relative;" contenteditable="true" draggable="true">hover</b>',
    "<b>hover</b>",
  ],
  ['<b style="color: red; ">a</b>', '<b style="color: red;">a</b>'],
  ['a<span class=""><span>b</span></span><i class="x-resize-handle"><u>c</u>d</i>', "ab"],
  [`<b title='class="selected" <span>'>a</b>`, '<b title="class=&quot;selected&quot; &lt;span&gt;">a</b>'],
])("formats %j, and again the same", (html, expected) => {
  const formatter = new HtmlOutputFormatter();
  expect(formatter.format(html)).toBe(expected);
  // Stored text is loaded and formatted again, so its own output must come back unchanged, without
  // growing blanks or line breaks.
  expect(formatter.format(expected)).toBe(expected);
});

test.each([
  ["<script>alert(1)</script><style>*{}</style><svg onload=alert(1)><a>b</a></svg>", ""],
  ["<form action=x><p onclick=alert(1)>a</p><button>b</button></form>", "<p>a</p>b"],
  ['<img src="docs/1.png" onerror="alert(1)">', '<img src="docs/1.png">'],
  ['<a href=" java\tscript:alert(1)">a</a>', "<a>a</a>"],
  ['<a href="ms-word:x">a</a><a href="data:text/html,x">b</a>', "<a>a</a><a>b</a>"],
  ['<math><mtext><table><mglyph><style><img src=x onerror="alert(1)">', ""],
  ['<p contenteditable="plaintext-only" id="body">a</p>', '<p contenteditable="false">a</p>'],
  ['<p data-colspan="2" data-rowspan="1e9" data-other="1" data-richtext>a</p>', '<p data-colspan="2">a</p>'],
  ['<p data-lazy-url="javascript:1" data-lazy-delimiter="\t">a</p>', '<p data-lazy-delimiter="\t">a</p>'],
  ['<p data-chart-data="[1]"></p><p data-chart-data="[1"></p>', '<p data-chart-data="[1]"></p><p></p>'],
  [`<p data-chart-data='["a --> b"]'></p>`, '<p data-chart-data="[&quot;a --&gt; b&quot;]"></p>'],
])("sanitizes %j", (html, expected) => {
  // An empty table may remain of the `math` case. Taking it out lets that case pass with or
  // without it, as only the nested content matters.
  expect(HtmlInputSanitizer(html).replace("<table></table>", "")).toBe(expected);
});

test.each([
  [" mailto:a@b.test ", "mailto:a@b.test"],
  ["#part", "#part"],
  ["docs/a.html", "docs/a.html"],
  ["JavaScript:alert(1)", ""],
  ["\u0001 java\nscript:alert(1)", ""],
  ["https://", ""],
])("the link address %j becomes %j", (address, expected) => {
  expect(sanitizeLinkUrl(address)).toBe(expected);
});

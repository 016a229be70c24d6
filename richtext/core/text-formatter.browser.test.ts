/*
 * Drives a text formatter through an editor: a test builds content from HTML, selects a stretch by
 * its text, applies an action and checks the serialized content. The small actions and markup
 * builders at the top feed tables of cases, so what they write must match the output character by
 * character, down to the order of classes. Some tests apply a second action without selecting
 * again, which works only because an edit selects its text anew. Others load the produced HTML
 * into the editor in between, so the formatting must also survive that round trip.
 */
import { describe, expect, test } from "vitest";
import { contentOf, createEditor, modes, selectText } from "#richtext/testing";
import type { TextFormatter } from "./text-formatter.ts";

type Action = (formatter: TextFormatter) => void;

const bold: Action = (formatter) => formatter.toggleStyle("bold");
const red: Action = (formatter) => formatter.setColor("red");
const heading: Action = (formatter) => formatter.applyBlock("h1");
const clear: Action = (formatter) => formatter.clearBlock();
const b = (content: string) => `<span class="format-bold">${content}</span>`;
/**
 * The space after the colon and the final semicolon are how the browser serializes an inline style
 * that was set by script.
 */
const colored = (content: string, color = "red") => `<span style="color: ${color};">${content}</span>`;
const h1 = (content: string) => `<h1 class="format-text-block">${content}</h1>`;
const link = (content: string) => `<a href="#a">${content}</a>`;
const codeHeader = '<div class="code-header"><span class="code-language">js</span></div>';
const image = '<img alt="i">';
/**
 * The marker holds no text. When b becomes a heading, isolateChildren must take the marker along
 * as the sibling behind the last selected child, or the comment would be torn apart.
 */
const comment =
  '<span class="commented-text">b</span><span class="comment-marker" contenteditable="false"></span>';

describe.each(modes)("in mode %s", (mode) => {
  // "hello you" fills the div with two text nodes, so one span wraps the whole line, image
  // included. "you and" runs from the link into the paragraph and gets a span in each block.
  test.each(["ll", "hello you", "you and", "u and me"])("bold goes on %j and off again", (text) => {
    const html = `<div>hello ${link("you")}${image}</div><p> and me too</p>`;
    const editor = createEditor({ mode, html });
    const formatter = editor.getTextFormatter();
    selectText(editor, text);
    bold(formatter);
    const marked = [...editor.getContainer().querySelectorAll(".format-bold")];
    // Joining the text of all bold spans finds both faults at once: a nested span would count its
    // text twice, and a span that is too wide would add letters.
    expect(marked.map((span) => span.textContent).join("")).toBe(text);
    expect(formatter.hasClass("bold")).toBe(true);
    // This acts on the selection that the first toggle left. If that covered any text that isn't
    // bold, the style would go on again instead of coming off.
    bold(formatter);
    expect(contentOf(editor)).toBe(html);
    expect(formatter.hasClass("bold")).toBe(false);
  });
});

// The columns are a name, the content of a single div, the text to select, the action and the
// content expected in that div. For "abc" in a, bold b, cd, not all of the selection is bold, so a
// and c get spans of their own, b keeps its span and d stays plain.
test.each<[string, string, string, Action, string]>([
  ["the middle of bold text", b(`a${image}bcd`), "c", bold, `${b(`a${image}b`)}c${b("d")}`],
  ["a part of a link in bold text", b(link("ab")), "a", bold, link("a") + b(link("b"))],
  ["the browser's own bold", "<b>abc</b>", "bc", bold, "<b>a</b>bc"],
  [
    "bold as an inline style",
    '<span style="font-weight: 700">ab</span>',
    "b",
    bold,
    '<span style="font-weight: 700">a</span>b',
  ],
  ["partly bold text", `a${b("b")}cd`, "abc", bold, `${b("a")}${b("b")}${b("c")}d`],
  ["a whole line", `a${link("b")}${image}`, "ab", bold, b(`a${link("b")}${image}`)],
  [
    "read-only text",
    'a<span contenteditable="false">b</span>c',
    "ab",
    bold,
    `${b("a")}<span contenteditable="false">b</span>c`,
  ],
  ["text, but no code's header", `a${codeHeader}c`, "ajsc", bold, `${b("a")}${codeHeader}${b("c")}`],
  [
    "all of a code block's text",
    `<div class="code-block">${codeHeader}<pre><code>a<i>b</i></code></pre></div>`,
    "ab",
    bold,
    `<div class="code-block">${codeHeader}<pre><code>${b("a<i>b</i>")}</code></pre></div>`,
  ],
  ["half a list item", "<ul><li>ab</li></ul>", "a", red, `<ul><li>${colored("a")}b</li></ul>`],
  ["a part of colored text", colored("ab", "blue"), "b", red, colored("a", "blue") + colored("b")],
  ["a heading in a list", "<ul><li>a</li></ul>", "a", heading, `<ul><li>${h1("a")}</li></ul>`],
  ["a heading from a part of a line", `a${b("bc")}`, "ab", heading, h1(`a${b("b")}`) + b("c")],
  [
    "a heading from an item's line",
    `<ul><li>a${image}<ul><li>b</li></ul></li></ul>`,
    "a",
    heading,
    `<ul><li>${h1(`a${image}`)}<ul><li>b</li></ul></li></ul>`,
  ],
  [
    "a heading from a part of a line that starts with an image",
    `${h1("a")}${image}bc`,
    "ab",
    heading,
    `${h1("a")}${h1(`${image}b`)}c`,
  ],
  ["a heading from commented text", `a${comment}`, "b", heading, `a${h1(comment)}`],
  ["headings around a heading", `a${h1("b")}c`, "abc", heading, h1("a") + h1("b") + h1("c")],
  ["clearing a part of a line", `a${b(colored("b"))}`, "b", clear, "ab"],
])("formats %s", (_, line, text, action, expected) => {
  const editor = createEditor({ html: `<div>${line}</div>` });
  selectText(editor, text);
  action(editor.getTextFormatter());
  expect(contentOf(editor)).toBe(`<div>${expected}</div>`);
  // Asks only that the selection still holds the first selected character, not that its ends are
  // exact.
  expect(String(editor.getRange())).toContain(text[0]);
});

test("lines become headings and lines again, with their links and images", () => {
  const html = `<div>a${link("b")}${image}</div><div>c</div>`;
  const editor = createEditor({ html });
  selectText(editor, "abc");
  heading(editor.getTextFormatter());
  // Both lines are top-level divs that are selected whole, so their tags are changed and no
  // heading is nested in a div.
  expect(contentOf(editor)).toBe(h1(`a${link("b")}${image}`) + h1("c"));
  clear(editor.getTextFormatter());
  expect(contentOf(editor)).toBe(html);
});

// The break moves into the heading, where it ends the line. On clearing, it keeps the text behind
// it from counting as a neighbor, so the heading dissolves into the line again.
test.each([
  ["ab<br>cd", "ab", `${h1("ab<br>")}cd`],
  ["ab<br>cd<br>ef", "cd", `ab<br>${h1("cd<br>")}ef`],
  ["<sub>ab</sub><sub><br>cd</sub>", "ab", `${h1("<sub>ab</sub><br>")}<sub>cd</sub>`],
])("a line of %s becomes a heading without an empty line below it, and a line again", (line, text, made) => {
  const editor = createEditor({ html: `<div>${line}</div>` });
  selectText(editor, text);
  heading(editor.getTextFormatter());
  expect(contentOf(editor)).toBe(`<div>${made}</div>`);
  editor.replaceContent(editor.getHtml());
  selectText(editor, text);
  clear(editor.getTextFormatter());
  // In the sub row the break was taken out of the second sub and stays in front of it, which looks
  // the same. The replacement evens this out and changes nothing in the other rows.
  expect(contentOf(editor).replace("<br><sub>", "<sub><br>")).toBe(`<div>${line}</div>`);
});

test.each([heading, clear])("preformatted lines stay lines as other text", (action) => {
  const editor = createEditor({ html: "<pre>a\n  b</pre>" });
  selectText(editor, "a\n  b");
  action(editor.getTextFormatter());
  editor.replaceContent(editor.getHtml());
  // One pattern serves both actions. The style must be there because neither an h1 nor a div keeps
  // line feeds and double blanks by itself.
  expect(contentOf(editor)).toMatch(/^<(h1|div) [^>]*white-space: pre-wrap[^>]*>a\n {2}b</);
});

// In the first two rows the blanks beside the heading become no-break spaces, so it can dissolve
// into the line. In the others a letter or a colon would meet a letter, as in "onetwo", so the
// block becomes a div instead.
test.each([
  ["one two three", "two", "one&nbsp;two&nbsp;three"],
  ["one two three", "two ", "one&nbsp;two&nbsp;three"],
  ["one<h2>two</h2>three", "two", "one<div>two</div>three"],
  ["<h2>two:</h2>three", "two", "<div>two:</div>three"],
])("a heading in the line %s glues no words when it is cleared", (line, text, expected) => {
  const editor = createEditor({ html: `<div>${line}</div>` });
  selectText(editor, text);
  // Rows with a tag bring their own heading.
  if (!line.includes("<")) heading(editor.getTextFormatter());
  editor.replaceContent(editor.getHtml());
  selectText(editor, "two");
  clear(editor.getTextFormatter());
  expect(contentOf(editor)).toBe(`<div>${expected}</div>`);
});

const centered = "format-text-block format-align-center";

test.each([
  [
    "a cell",
    "<table><tbody><tr><td>a</td><td>b</td></tr></tbody></table>",
    `<td><div class="${centered}">a</div></td>`,
  ],
  ["an item", "<ul><li>b</li><li>a</li></ul>", `<li class="${centered}">a</li>`],
  [
    "an item of a list that was stored with another alignment",
    '<ul class="format-text-block format-align-right"><li>b</li><li>a</li></ul>',
    `<li class="${centered}">a</li>`,
  ],
  [
    "an item with a nested list",
    "<ul><li>a<ul><li>b</li></ul></li></ul>",
    `<li><div class="${centered}">a</div>`,
  ],
])("%s is aligned without its neighbor", (_, html, expected) => {
  const editor = createEditor({ html });
  const formatter = editor.getTextFormatter();
  selectText(editor, "a");
  formatter.toggleStyle("alignCenter");
  // The dot stands for the slash of the closing tag, which is optional: in the item with a nested
  // list, a is followed by the inner list, so only the opening tag and a are replaced.
  expect(contentOf(editor)).toBe(html.replace(/<(td|li)>a(<.\1>)?/, expected));
  expect(formatter.hasClass("alignCenter")).toBe(true);
  formatter.clearBlock();
  // Only the centering must go. The list stored with right alignment keeps it, as clearing touches
  // the innermost block, here the item.
  expect(contentOf(editor)).not.toContain("center");
});

test("a list that was stored with an alignment of its own loses it as a whole, but not by an item with another", () => {
  const list = `<ul class="${centered}"><li>a</li><li class="format-text-block format-align-right">b</li></ul>`;
  const editor = createEditor({ html: list });
  // The item's own right alignment is nearer than the list's, so the item is centered and the list
  // isn't touched.
  selectText(editor, "b");
  editor.getTextFormatter().toggleStyle("alignCenter");
  expect(contentOf(editor)).toBe(`<ul class="${centered}"><li>a</li><li class="${centered}">b</li></ul>`);
  selectText(editor, "a");
  // This item has no alignment of its own, so the toggle reaches the list and takes the centering
  // off it.
  editor.getTextFormatter().toggleStyle("alignCenter");
  expect(contentOf(editor)).toBe(`<ul><li>a</li><li class="${centered}">b</li></ul>`);
});

test("a font set on a line can be read and cleared in a part of it", () => {
  const editor = createEditor({ html: "<div>ab</div>" });
  const formatter = editor.getTextFormatter();
  selectText(editor, "ab");
  // The line is selected whole, so the div itself carries the font. The empty size and line height
  // set nothing.
  formatter.setFont("serif", "", "");
  selectText(editor, "b");
  expect(formatter.getStyle("fontFamily")).toBe("serif");
  formatter.clearFont();
  // Clearing b takes the font off the div, so a needs a span to keep it.
  expect(contentOf(editor)).toBe('<div><span style="font-family: serif;">a</span>b</div>');
});

/*
 * Drives links in a real browser: inserting them by keyboard and over several lines, editing and
 * removing them through the context menu, and clicking or dragging on them. Most results are
 * compared as the editor's content. The last two tests create their editors without the plugin, so
 * they check how the editor itself treats a link that isn't editable.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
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
import LinkPlugin from "./index.ts";

test.each(modes)(
  "the selection becomes a link by keyboard, and typing goes on behind it (%s)",
  async (mode) => {
    const editor = createEditor({ mode, html: "<div>the Report</div>", plugins: [new LinkPlugin()] });
    await editor.waitForIframeReady();
    selectText(editor, "Report");
    editor.triggerEvent("link");
    findButton(editor, "Insert").click();
    // Insert was pressed without an address, so the popup must still be open for the typing that
    // follows.
    expect(openPopup(editor)).toBeDefined();
    // The leading blank is trimmed from the address. Three tabs pass the anchor and the title to
    // reach the first checkbox, a blank ticks it, and another tab and blank tick the second. Enter
    // submits, and the "!" shows that the caret is behind the link.
    await pressKeys(" docs/a.html{Tab}{Tab}{Tab} {Tab} {Enter}!");
    expect(contentOf(editor)).toBe(
      '<div>the <a class="text-blue-500 hover:text-blue-700 underline" href="docs/a.html" target="_blank" contenteditable="false" rel="nofollow noopener noreferrer">Report</a>!</div>',
    );
    // A set of size 1 means that all results of reopening are the same.
    expect(new Set(await reopen(editor)).size).toBe(1);
  },
);

test("an edit keeps a fragment and an image, and refuses a script; Remove keeps the content and the focus", () => {
  const editor = createEditor({
    html: '<div><a href="#part" contenteditable="false">a<img src="i.png"></a></div>',
    plugins: [new LinkPlugin()],
  });
  const link = editor.getContainer().querySelector("a");
  const choose = (name: string) => {
    // As a right click does.
    link?.focus();
    // The event has to bubble, since the plugin handles it for the whole editor and looks up the
    // link from its target.
    link?.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true }));
    findButton(editor, name).click();
  };
  // The first pass types nothing, so the fragment must come back as written and not as a full
  // address. The second puts a control character and a tab into a script address, which must still
  // be refused and become "#".
  for (const [typed, expected] of [
    [undefined, "#part"],
    ["\u0001java\tscript:alert(1)", "#"],
  ]) {
    choose("Edit");
    if (typed) Object.assign(openPopup(editor)?.querySelector("#link-url") ?? {}, { value: typed });
    findButton(editor, "Insert").click();
    expect(link?.getAttribute("href")).toBe(expected);
  }
  choose("Remove");
  expect(contentOf(editor)).toBe('<div>a<img src="i.png"></div>');
  expect(document.activeElement).toBe(editor.getContainer());
});

test("a new link keeps the selected image, and leaves the blank after the word in the line", async () => {
  const editor = createEditor({ html: '<div>a<img alt="i">b c</div>', plugins: [new LinkPlugin()] });
  // The selection covers the image and the blank after "b", while the offered anchor is just "ab".
  // As that stays unchanged, the content is wrapped rather than replaced, and the blank is left
  // outside.
  selectText(editor, "ab ");
  editor.triggerEvent("link");
  await pressKeys("#x");
  findButton(editor, "Insert").click();
  expect(contentOf(editor)).toMatch(/^<div><a [^>]+>a<img alt="i">b<\/a> c<\/div>$/);
});

test.each([
  ["a.example", "a.example"],
  ["www.a.example/?to=b@c", "https://www.a.example/?to=b@c"],
  ["b-a.com/c", "https://b-a.com/c"],
  ["b@a.com", "mailto:b@a.com"],
])("with only a caret and no text, the link shows its address, %s, and leads to %s", async (typed, href) => {
  const editor = createEditor({ html: "<div>see</div>", plugins: [new LinkPlugin()] });
  setCaretAfter(editor, "see");
  editor.triggerEvent("link");
  await pressKeys(typed);
  findButton(editor, "Insert").click();
  const link = editor.getContainer().querySelector("a");
  expect([link?.textContent, link?.getAttribute("href")]).toEqual([typed, href]);
});

test("over several lines each gets a link, and keeps its look; another text replaces them", async () => {
  const html = "<h2>one</h2><ul><li>t<b>wo</b></li></ul><div>three</div>";
  const editor = createEditor({ html, plugins: [new LinkPlugin()] });
  const insertLink = async (keys: string) => {
    setCaretAfter(editor, "one");
    // The selection runs from before "one" to the start of "three", so the last line is touched
    // but has nothing selected in it and must get no link.
    await pressKeys("{Home}{Shift>}{ArrowDown}{ArrowDown}{/Shift}");
    editor.triggerEvent("link");
    await pressKeys(keys);
    findButton(editor, "Insert").click();
    return contentOf(editor).replace(/<a [^>]+>/g, "<a>");
  };
  expect(await insertLink("#x")).toBe(
    "<h2><a>one</a></h2><ul><li><a>t<b>wo</b></a></li></ul><div>three</div>",
  );
  editor.replaceContent(html);
  // The tab leads to the anchor field, where "!" is added to "one two". The changed text makes one
  // link replace the selected lines, and the list goes with them.
  expect(await insertLink("#x{Tab}{End}!")).toBe("<h2><a>one two!</a></h2><div>three</div>");
});

test.each(modes)("a click on a link stays in the document (%s)", async (mode) => {
  const html = '<div><a href="#left">one</a> <a href="#left" contenteditable="false"><b>two</b></a></div>';
  const editor = createEditor({ mode, html, plugins: [new LinkPlugin()] });
  await editor.waitForIframeReady();
  const { location } = editor.getDOMContext().getWindow();
  for (const link of editor.getContainer().querySelectorAll("a")) {
    // The mouse of the tests doesn't reach into a frame.
    if (mode === "iframe") link.click();
    else await userEvent.click(link);
  }
  // Following either link would have set the hash to "#left". The "!" typed next shows that the
  // editor still takes input.
  expect(location.hash).toBe("");
  await pressKeys("!");
  expect(editor.getContainer().textContent).toContain("!");
});

// Each row says what typing "x" must give after that many clicks: the letter lands behind the
// link, replaces it, or replaces its whole line.
test.each([
  ["a click on a link puts the caret behind it", 1, (link: string) => `<div>a</div><div>b${link}xc</div>`],
  ["a double click selects it", 2, () => "<div>a</div><div>bxc</div>"],
  ["a triple click selects its line", 3, () => "<div>a</div><div>x</div>"],
])("%s", async (_, clickCount, expected) => {
  const link = '<a href="#x" contenteditable="false">link</a>';
  const editor = createEditor({ html: `<div>a</div><div>b${link}c</div>` });
  setCaretAfter(editor, "a");
  // Everything is selected first, so the clicks have to replace a wide selection and not just move
  // a caret.
  await pressKeys("{ControlOrMeta>}a{/ControlOrMeta}");
  await userEvent.click(editor.getContainer().querySelector("a") as Element, { clickCount });
  await pressKeys("x");
  expect(contentOf(editor)).toBe(expected(link));
});

test("a selection that was dragged out of a link reaches to where the mouse went", async () => {
  const editor = createEditor({ html: '<div>ab <a href="#x" contenteditable="false">link</a></div>' });
  const link = editor.getContainer().querySelector("a") as HTMLElement;
  selectText(editor, "b");
  // The place of "b" is measured before the second call moves the selection to the link.
  const { left, top } = (editor.getRange() as Range).getBoundingClientRect();
  selectText(editor, "link");
  const place = { clientX: left, clientY: top + 5, detail: 1 };
  // The click goes to the link's parent with the coordinates of "b", as when the mouse is released
  // outside the link. The selection must then reach from "b" through the link, so typing "x"
  // leaves "ax".
  link.parentElement?.dispatchEvent(new MouseEvent("click", { ...place, bubbles: true }));
  await pressKeys("x");
  expect(contentOf(editor)).toBe("<div>ax</div>");
});

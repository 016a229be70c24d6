import { expect, test } from "vitest";
import {
  contentOf,
  createEditor,
  findButton,
  modes,
  openPopup,
  pressKeys,
  reopen,
  selectText,
} from "#richtext/testing";
import { LinkPlugin } from "./index.ts";

test.each(modes)(
  "the selection becomes a link by keyboard, and typing goes on behind it (%s)",
  async (mode) => {
    const editor = createEditor({ mode, html: "<div>the Report</div>", plugins: [new LinkPlugin()] });
    await editor.waitForIframeReady();
    selectText(editor, "Report");
    editor.triggerEvent("link");
    findButton(editor, "Insert").click();
    expect(openPopup(editor)).toBeDefined();
    await pressKeys(" docs/a.html{Tab}{Tab}{Tab} {Tab} {Tab}{Tab}{Enter}!");
    expect(contentOf(editor)).toBe(
      '<div>the <a class="text-blue-500 hover:text-blue-700 underline" href="docs/a.html" target="_blank" contenteditable="false" rel="nofollow noopener noreferrer">Report</a>!</div>',
    );
    expect(new Set(await reopen(editor)).size).toBe(1);
  },
);

test("an edit keeps a fragment and an image, and refuses a script; Remove keeps the content", () => {
  const editor = createEditor({
    html: '<div><a href="#part">a<img src="i.png"></a></div>',
    plugins: [new LinkPlugin()],
  });
  const link = editor.getContainer().querySelector("a");
  const choose = (name: string) => {
    link?.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true }));
    findButton(editor, name).click();
  };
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
});

test("a new link keeps the selected image, and leaves the blank after the word in the line", async () => {
  const editor = createEditor({ html: '<div>a<img alt="i">b c</div>', plugins: [new LinkPlugin()] });
  selectText(editor, "ab ");
  editor.triggerEvent("link");
  await pressKeys("#x");
  findButton(editor, "Insert").click();
  expect(contentOf(editor)).toMatch(/^<div><a [^>]+>a<img alt="i">b<\/a> c<\/div>$/);
});

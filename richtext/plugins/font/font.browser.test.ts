/*
 * Drives the font plugin through its toolbar buttons, its settings popup and its editor events,
 * and compares the markup that results. The first test runs once per editor mode and toggles a
 * format on a selection, while the other two confirm or clear the popup's lists and check which
 * styles stay untouched.
 */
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
import FontPlugin from "./index.ts";

test.each(modes)("bold on half a word and off again (%s)", async (mode) => {
  const editor = createEditor({ mode, plugins: [new FontPlugin()] });
  await editor.waitForIframeReady();
  editor.getContainer().focus();
  // The two steps back with Shift select "lo", so the format has to split "hello" behind "hel".
  await pressKeys("hello{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}");
  const bold = findButton(editor, "Bold");
  bold.focus();
  await pressKeys("{Enter}");
  expect([contentOf(editor), bold.ariaPressed]).toEqual([
    '<div>hel<span class="format-bold">lo</span></div>',
    "true",
  ]);
  editor.triggerEvent("bold");
  expect([contentOf(editor), bold.ariaPressed]).toEqual(["<div>hello</div>", "false"]);
});

test("the settings show the selection's font, keep a size that isn't offered, and clear", async () => {
  const html = `<div>a<span style="font-family: 'Courier New'; font-size: 7.5px">b</span></div>`;
  const editor = createEditor({ html, plugins: [new FontPlugin()] });
  selectText(editor, "b");
  findButton(editor, "Font Settings").click();
  const lists = [...(openPopup(editor)?.querySelectorAll("select") ?? [])];
  // No option matches 7.5px, so the size list is empty. Confirming with that empty value must
  // leave the size as it is.
  expect(lists.map(({ value }) => value)).toEqual(["Courier New", "", "normal"]);
  lists[2]?.focus();
  await pressKeys("2");
  findButton(editor, "Confirm").click();
  expect(editor.getContainer().querySelector("span")?.style.cssText).toBe(
    'font-family: "Courier New"; font-size: 7.5px; line-height: 2;',
  );
  expect(new Set(await reopen(editor)).size).toBe(1);
  selectText(editor, "b");
  editor.triggerEvent("font");
  findButton(editor, "Clear").click();
  expect(contentOf(editor)).toBe("<div>ab</div>");
});

test("another family for a heading and a line leaves their sizes", async () => {
  const editor = createEditor({
    html: '<h1>a</h1><div>b<span style="font-size: 9px">c</span></div>',
    plugins: [new FontPlugin()],
  });
  selectText(editor, "abc");
  findButton(editor, "Font Settings").click();
  const [family, size] = openPopup(editor)?.querySelectorAll("select") ?? [];
  // The selection starts in the heading, so its computed size is shown, not the 9px of "c".
  expect(size?.value).toBe(getComputedStyle(editor.getContainer().querySelector("h1") as Element).fontSize);
  family?.focus();
  // Letters typed into a focused list pick the option that starts with them, here Georgia.
  await pressKeys("Geo");
  findButton(editor, "Confirm").click();
  const font = 'style="font-family: Georgia;"';
  expect(contentOf(editor)).toBe(
    `<h1 ${font}>a</h1><div ${font}>b<span style="font-size: 9px">c</span></div>`,
  );
});

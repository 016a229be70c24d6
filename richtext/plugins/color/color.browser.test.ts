/*
 * Drives the color plugin in a real browser through its buttons, field and commands, and checks
 * the resulting markup and the stored recent colors. The later tests concern dark mode, where
 * black text has to turn light unless it stands on a background of its own, without any change to
 * the content.
 */
import { beforeEach, expect, test } from "vitest";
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
import ColorPlugin from "./index.ts";

/**
 * Has to equal the picker's own storage key, which isn't exported.
 */
const key = "html-editor-recent-colors";
const create = (mode = modes[0]) =>
  createEditor({ mode, html: "<div>half line</div>", plugins: [new ColorPlugin()] });
// Each applied color is stored, so without this a test would see the recent colors of the one
// before.
beforeEach(() => localStorage.removeItem(key));

test.each(modes)("red colors the selected half, and a mistyped color leaves it (%s)", async (mode) => {
  const editor = create(mode);
  await editor.waitForIframeReady();
  selectText(editor, "half");
  for (const name of ["Text Color", "#FF0000", "Apply", "Text Color"]) findButton(editor, name).click();
  openPopup(editor)?.querySelector<HTMLElement>(".color-input")?.focus();
  // An `x` after the hex digits makes a value that `CSS.supports` refuses, so the red from the
  // first round must survive the second Apply.
  await pressKeys("{End}x");
  findButton(editor, "Apply").click();
  expect(contentOf(editor)).toBe('<div><span style="color: rgb(255, 0, 0);">half</span> line</div>');
  expect(new Set(await reopen(editor)).size).toBe(1);
});

test("Apply without a choice applies the black that is shown, which pushes out the oldest recent color", () => {
  const stored = Array.from({ length: 8 }, (_, index) => `#11111${index}`);
  // Comes before the editor is created, as the picker reads the storage only once, when it is
  // built.
  localStorage.setItem(key, JSON.stringify(stored));
  const editor = create();
  selectText(editor, "line");
  editor.triggerEvent("hilite-color");
  expect(openPopup(editor)?.querySelectorAll("#recent-colors button")).toHaveLength(8);
  findButton(editor, "Apply").click();
  expect(contentOf(editor)).toContain('"background-color: rgb(0, 0, 0);">line');
  // Black is the ninth color and the limit is eight, so `#111117`, the last in the list, drops
  // out.
  expect(JSON.parse(localStorage.getItem(key) ?? "")).toEqual(["#000000", ...stored.slice(0, 7)]);
});

/** The colors of the lines and spans in dark mode. */
function darkColors(html: string): string[] {
  const editor = createEditor({ html });
  const { classList } = document.documentElement;
  classList.add("dark");
  const lines = [...editor.getContainer().querySelectorAll("div, span")];
  // The computed style is live, so the color itself has to be read while the class is still set;
  // the style objects would later give the light mode's values.
  const colors = lines.map((element) => getComputedStyle(element).color);
  classList.remove("dark");
  return colors;
}

const [light, dark] = ["rgb(249, 250, 251)", "rgb(17, 24, 39)"];

test("in dark mode, text on a background of its own stays dark, and black text elsewhere turns light", () => {
  const black = (content: string) => `<span style="color: rgb(0, 0, 0);">${content}</span>`;
  const marked = (content: string) => `<span style="background-color: yellow">${content}</span>`;
  // The elements come in document order: the line, the black `b`, the marked `c`, the marked `d`
  // and the black `e`. The last shows that a background on an ancestor is enough to keep black
  // text dark.
  const colors = darkColors(`<div>a${black(`b${marked("c")}`)}${marked(`d${black("e")}`)}</div>`);
  expect(colors).toEqual([light, light, dark, dark, dark]);
});

test.each([
  ["color:#000", light],
  ["color: #000; margin: 0", light],
  ["font-size:11pt;color:#000000;background-color:transparent", light],
  ["margin:0;color:Black", light],
  ["color:rgb(0,0,0)", light],
  ["background:yellow;color:black", dark],
  ["background:yellow", dark],
  ["color:#000080", "rgb(0, 0, 128)"],
  ["border-color:#000;color:#f00", "rgb(255, 0, 0)"],
])("in dark mode, the style '%s' of another editor gives %s and stays as it is", (style, color) => {
  const html = `<div style="${style}">a</div>`;
  expect(darkColors(html)).toEqual([color]);
  // A new editor must give the style back letter for letter, with spellings such as `color:Black`
  // left as they are.
  expect(contentOf(createEditor({ html }))).toBe(html);
});

/*
 * Runs the plugin in a browser with real key presses and the real local storage. Most steps go
 * through the popup, while a separate manager on the same storage key prepares templates, checks
 * them and plays the part of another window. The cases cover reuse across editors, concurrent
 * edits, plain text, hostile HTML and a store that can't be parsed.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { HtmlEditor } from "#richtext/core";
import {
  contentOf,
  createEditor,
  expectHarmless,
  findButton,
  hostileHtml,
  modes,
  openPopup,
  pressKeys,
} from "#richtext/testing";
import { TemplateManager } from "./template-manager.ts";
import { TemplatesPlugin } from "./templates-plugin.ts";

const manager = new TemplateManager();
// All tests share one storage key, so a template left behind would become the first row of the
// next test.
afterEach(() => localStorage.removeItem(manager.storageKey));

function openMenu(mode = modes[0]): HtmlEditor {
  const editor = createEditor({ mode, html: "<div>old</div>", plugins: [new TemplatesPlugin()] });
  editor.triggerEvent("templates");
  return editor;
}

const firstLabel = (editor: HtmlEditor) => openPopup(editor)?.querySelector<HTMLElement>(".template-label");

test.each(modes)("a typed template replaces the document of another editor, in mode %s", async (mode) => {
  const first = openMenu(mode);
  findButton(first, "New Template").click();
  // Escape closes the form without storing. Triggering the command again has to bring the form
  // back with its text, or Save would have nothing to keep.
  await pressKeys("Letter{Tab}Dear <b>you</b>{Escape}");
  first.triggerEvent("templates");
  findButton(first, "Save").click();
  await pressKeys("{Escape}");

  const second = openMenu(mode);
  // textContent joins the name and the age without a blank, although the age stands on its own
  // line.
  expect(firstLabel(second)?.textContent).toBe("LetterUpdated just now");
  firstLabel(second)?.click();
  expect(contentOf(second)).toBe("<div>Dear <b>you</b></div>");
  expect(openPopup(second)).toBeUndefined();
});

test("editing keeps the place and what another window has changed, and deleting asks first; neither inserts", async () => {
  for (const name of ["a", "b"]) manager.saveTemplate({ name, content: name });
  const names = () => manager.getTemplates().map(({ name }) => name);
  const editor = openMenu();
  openPopup(editor)?.querySelector<HTMLElement>(".edit-button")?.click();
  // The open form still has the content "a", equal to what it started from. Saving therefore
  // passes on only the name, and "newer" survives.
  manager.updateTemplate(manager.getTemplates()[0]?.id ?? "", { content: "newer" });
  await pressKeys("{End}2{Enter}");
  expect(manager.getTemplates()[0]?.content).toBe("newer");
  // The first answer refuses, so both names stay; the second agrees, and "b" goes.
  vi.spyOn(window, "confirm").mockReturnValueOnce(false).mockReturnValueOnce(true);
  findButton(editor, "Delete").click();
  expect(names()).toEqual(["a2", "b"]);
  findButton(editor, "Delete").click();
  expect(names()).toEqual(["a2"]);
  expect(contentOf(editor)).toBe("<div>old</div>");
});

test("a template that was typed as plain text keeps its lines and what stands in brackets", () => {
  manager.saveTemplate({ name: "a", content: "Dear <name>,\n\nthank you" });
  const editor = openMenu();
  firstLabel(editor)?.click();
  expect(contentOf(editor)).toBe("<div>Dear &lt;name&gt;,</div><div><br></div><div>thank you</div>");
});

test("a hostile name or content runs nothing", async () => {
  manager.saveTemplate({ name: hostileHtml, content: hostileHtml });
  const editor = openMenu();
  await expectHarmless(firstLabel(editor));
  firstLabel(editor)?.click();
  await expectHarmless(editor.getContainer());
});

// The first value fails in JSON.parse; the second parses, but its id is a number, so isTemplate
// rejects it.
test.each(["{", '[{"id":1}]'])("the unreadable store %s is reported and left alone", (stored) => {
  const editor = openMenu();
  const report = vi.spyOn(editor, "showErrorNotification");
  findButton(editor, "New Template").click();
  // The store is spoiled only after the form has opened, so that the failure falls on Save, which
  // reads before it writes.
  localStorage.setItem(manager.storageKey, stored);
  findButton(editor, "Save").click();
  expect(report).toHaveBeenCalledOnce();
  expect(openPopup(editor)?.ariaLabel).toBe("New Template");
  expect(localStorage.getItem(manager.storageKey)).toBe(stored);
});

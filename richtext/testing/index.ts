import { expect, onTestFinished } from "vitest";
import { userEvent } from "vitest/browser";
import { type EditorMode, type EditorPlugin, HtmlEditor } from "#richtext/core";
import { parseDocument, textNodesOf } from "#richtext/html";
import { ToolbarPlugin } from "#richtext/ui";

export const modes: EditorMode[] = ["direct", "shadowRoot", "iframe"];

export interface EditorSetup {
  mode?: EditorMode;
  html?: string;
  /** Used after the toolbar. */
  plugins?: EditorPlugin[];
}

/** An editor with a toolbar in the test page. It is destroyed after the test. */
export function createEditor({ mode = "direct", html = "", plugins = [] }: EditorSetup = {}): HtmlEditor {
  const host = document.body.appendChild(document.createElement("div"));
  const editor = new HtmlEditor(host, { mode });
  onTestFinished(() => {
    editor.destroy();
    host.remove();
  });
  editor.replaceContent(html);
  for (const plugin of [new ToolbarPlugin(), ...plugins]) {
    if (!editor.use(plugin)) throw new Error(`The plugin ${plugin.name} failed to start.`);
  }
  return editor;
}

/** The stored document without its indentation. */
export function contentOf(editor: HtmlEditor): string {
  const holder = document.createElement("div");
  holder.append(parseDocument(editor.getHtml()));
  return holder.innerHTML;
}

/** Focuses the content and selects the first occurrence of a text, which may run across elements and lines. */
export function selectText(editor: HtmlEditor, text: string): void {
  const container = editor.getContainer();
  const start = container.textContent.indexOf(text);
  if (start < 0) throw new Error(`"${text}" isn't in the document.`);
  const range = container.ownerDocument.createRange();
  let offset = 0;
  for (const node of textNodesOf(container)) {
    if (start >= offset && start < offset + node.length) range.setStart(node, start - offset);
    const end = start + text.length - offset;
    if (end > 0 && end <= node.length) range.setEnd(node, end);
    offset += node.length;
  }
  container.focus();
  editor.getSelector().select(range);
}

export function setCaretAfter(editor: HtmlEditor, text: string): void {
  selectText(editor, text);
  const range = editor.getRange();
  if (range) editor.getSelector().setCaret(range.endContainer, range.endOffset);
}

/** Real key presses, to whatever has the focus: "ab{Enter}", "{ControlOrMeta>}b{/ControlOrMeta}". */
export function pressKeys(keys: string): Promise<void> {
  return userEvent.keyboard(keys);
}

/** A shown button of the toolbar, a popup or a menu, by its title or text. */
export function findButton(editor: HtmlEditor, name: string): HTMLButtonElement {
  const buttons = [...editor.getDOMContext().querySelectorAll<HTMLButtonElement>("button")];
  const names = (button: HTMLElement) => [
    button.title,
    (button.querySelector(".menu-label") ?? button).textContent.trim(),
  ];
  const found = buttons.findLast((button) => button.checkVisibility() && names(button).includes(name));
  if (!found) throw new Error(`No button "${name}" is shown.`);
  return found;
}

/** A clipboard event with data of its own, since other tests use the clipboard at the same time. */
export function sendClipboardEvent(
  target: Element,
  type: "copy" | "cut" | "paste",
  data: DataTransfer,
): void {
  const event = new ClipboardEvent(type, { bubbles: true, cancelable: true });
  // Not every browser takes the data from the constructor's options.
  Object.defineProperty(event, "clipboardData", { value: data });
  target.dispatchEvent(event);
}

export function rightClick(element: Element): void {
  element.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true, composed: true }));
}

/** The popup that is open. */
export function openPopup(editor: HtmlEditor): HTMLElement | undefined {
  return [...editor.getDOMContext().querySelectorAll(".popup")].findLast((popup) => popup.checkVisibility());
}

/** Saves and reopens the document, and returns the stored text of each round, the first included. */
export async function reopen(editor: HtmlEditor, rounds = 20): Promise<string[]> {
  const texts = [editor.getHtml()];
  for (let round = 0; round < rounds; round++) {
    editor.replaceContent(editor.getHtml());
    // Plugins see the new document before it is saved again.
    await new Promise((resolve) => setTimeout(resolve));
    texts.push(editor.getHtml());
  }
  return texts;
}

/** Markup that tries to run a script in several ways, and ends in the text "harmless". */
export const hostileHtml = `<img src="x" onerror="top.attacked = true"><script>top.attacked = true</script>
  <svg onload="top.attacked = true"></svg><iframe srcdoc="<script>top.attacked = true</script>"></iframe>
  <a href="javascript:top.attacked = true" title="><img src=x onerror=top.attacked=true>">link</a>
  <details open ontoggle="top.attacked = true"></details><div>harmless</div>`;

/** Checks that `hostileHtml` has arrived in the element, without anything that runs. */
export async function expectHarmless(root: Element | null | undefined): Promise<void> {
  expect(root?.textContent).toContain("harmless");
  expect(root?.querySelector('script, svg, iframe, [onerror], [ontoggle], [href^="javascript"]')).toBeNull();
  await expect.poll(() => [...(root?.querySelectorAll("img") ?? [])].every((img) => img.complete)).toBe(true);
  expect(window).not.toHaveProperty("attacked");
}
export { backspace, enter, forwardDelete, insertBlock, replaceAll, type } from "./plain-editor.ts";
export {
  type FrameMarkup,
  htmlOf,
  parseSketch,
  readSketch,
  type Sketch,
  select,
  writeSketch,
} from "./sketch.ts";

import { userEvent } from "vitest/browser";
import type { EditorMode, HtmlEditor } from "#richtext/core";
import { createEditor, findButton, openPopup } from "#richtext/testing";
import { cellsOf, cellText, isHeaderRow, rowSelector } from "../structure.ts";
import { TablePlugin } from "../table-plugin.ts";

/** Markup from a sketch: "#" starts a header row, "/" parts the rows and "|" the cells. */
function tableHtml(sketch: string): string {
  const rows = sketch.split(" / ").map((row) => {
    const kind = row.startsWith("#") ? "table-header" : "table";
    const cells = row.replace(/^#/, "").split("|");
    return `<div class="${kind}-row">${cells.map((cell) => `<div class="${kind}-cell">${cell}</div>`).join("")}</div>`;
  });
  return `<div class="html-editor-table table-modern" dir="auto">${rows.join("")}</div>`;
}

/** The opposite of `tableHtml`. */
export function sketchOf(table: HTMLElement): string {
  const rows = [...table.querySelectorAll<HTMLElement>(rowSelector)];
  return rows.map((row) => (isHeaderRow(row) ? "#" : "") + cellsOf(row).map(cellText).join("|")).join(" / ");
}

/** An editor whose document is one table, which is also the current one. */
export function createTableEditor(sketch: string, mode?: EditorMode, plugin = new TablePlugin()): HtmlEditor {
  const editor = createEditor({ mode, html: tableHtml(sketch), plugins: [plugin] });
  lastTable(editor).click();
  return editor;
}

export function lastTable(editor: HtmlEditor): HTMLElement {
  return found(
    [...editor.getContainer().querySelectorAll<HTMLElement>(".html-editor-table")].at(-1),
    "table",
  );
}

export function findCell(editor: HtmlEditor, text: string): HTMLElement {
  return found(
    cellsOf(lastTable(editor)).find((cell) => cellText(cell) === text),
    `cell "${text}"`,
  );
}

/** Opens a cell's menu and follows the entries. */
export function choose(editor: HtmlEditor, text: string, ...entries: string[]): void {
  findCell(editor, text).dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }));
  for (const entry of entries) findButton(editor, entry).click();
}

export function findField(editor: HtmlEditor, label: string): HTMLInputElement {
  const fields = openPopup(editor)?.querySelectorAll<HTMLInputElement>("input, select") ?? [];
  const nameOf = (field: HTMLElement) =>
    field.ariaLabel ?? field.closest("label")?.querySelector("span")?.textContent;
  return found(
    [...fields].find((field) => nameOf(field) === label),
    `field "${label}"`,
  );
}

/** Sets fields of the open dialog by their labels, then presses a button. */
export function submit(
  editor: HtmlEditor,
  values: Record<string, string | boolean | File>,
  button: string,
): void {
  for (const [label, value] of Object.entries(values)) {
    const field = findField(editor, label);
    if (value instanceof File) {
      const transfer = new DataTransfer();
      transfer.items.add(value);
      field.files = transfer.files;
    } else Object.assign(field, typeof value === "boolean" ? { checked: value } : { value });
    for (const type of ["input", "change"]) field.dispatchEvent(new Event(type));
  }
  findButton(editor, button).click();
}

/** A real click, also on an element in the editor's frame, which a locator can't reach. */
export async function clickOn(editor: HtmlEditor, element: HTMLElement, button: "left" | "right" = "left") {
  const frame = editor.getIframe();
  if (!frame) return userEvent.click(element, { button });
  element.scrollIntoView({ block: "nearest" });
  // A menu moves while it fades in.
  await Promise.allSettled(element.ownerDocument.getAnimations().map(({ finished }) => finished));
  const { x, y, width, height } = element.getBoundingClientRect();
  await userEvent.click(frame, { button, position: { x: x + width / 2, y: y + height / 2 } });
}

function found<Found>(value: Found | undefined, name: string): Found {
  if (!value) throw new Error(`There is no ${name}.`);
  return value;
}

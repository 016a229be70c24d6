import { flushSync } from "react-dom";
import { afterEach, beforeEach, vi } from "vitest";
import { page as screen, userEvent } from "vitest/browser";
import type { Editor } from "#diagram/editor";
import type { Diagram, DiagramJson, Edit, ShapeJson } from "#diagram/shapes";
import type { ModelerConfig } from "#modelers/frame";
import { defineWorkflowModeler, type WorkflowModelerElement } from "#modelers/workflow";
import "../popups.ts";

// Outside the hooks, because on a busy machine loading the code can outlast their timeout.
await defineWorkflowModeler();

/** The element of the running test. */
export let modeler: WorkflowModelerElement;

/** Puts a new modeler on the page for each test of the file. */
export function mountModelerForEachTest(tag = "workflow-modeler"): void {
  beforeEach(async () => {
    await screen.viewport(1400, 900);
    modeler = document.createElement(tag) as WorkflowModelerElement;
    modeler.setAttribute("load-user-config", "");
    modeler.style.height = "850px";
    document.body.append(modeler);
  });
  afterEach(() => modeler.remove());
}

export async function open(model: DiagramJson, config: Partial<ModelerConfig> = {}): Promise<void> {
  const loaded = new Promise((resolve) => modeler.addEventListener("load", resolve, { once: true }));
  modeler.initialize(config);
  modeler.processModelJSON = model;
  await loaded;
}

export const shape = (id: string, stencil: string, x: number, properties = {}): ShapeJson => ({
  resourceId: id,
  stencil: { id: stencil },
  properties,
  bounds: { upperLeft: { x, y: 100 }, lowerRight: { x: x + 100, y: 180 } },
});

export const find = (selector: string) => modeler.shadowRoot?.querySelector<HTMLElement>(selector) ?? null;
export const select = (id: string) => userEvent.click(find(`#svg-${id}`) as HTMLElement);
export const openTab = (name: string) => screen.getByRole("tab", { name }).click();
export const undo = () => modeler.dispatchEvent(new Event("undo"));

/** The control of a property in the panel; `kind` is its selector. */
export const field = (property: string, kind: string) =>
  find(`[data-property=${property}] ${kind}`) as HTMLElement;

export const ofProcess = (name: string) => modeler.processModelJSON?.properties?.[name];

/** Changes the model as something else than the open popup would. */
export function changeModel(change: (edit: Edit, diagram: Diagram) => void): void {
  const { editorManager } = Reflect.get(globalThis, "WORKFLOW") as {
    editorManager: { getEditor(): Editor };
  };
  const editor = editorManager.getEditor();
  editor.apply("Change", (edit) => change(edit, editor.diagram));
}

export const changeProcess = (name: string, value: unknown): void =>
  changeModel((edit, { canvas }) => edit.setProperty(canvas, `diagram-${name}`, value));

export function ofShape(id: string): Record<string, unknown> {
  const within = ({ childShapes }: DiagramJson | ShapeJson): ShapeJson[] =>
    Array.isArray(childShapes) ? childShapes.flatMap((child) => [child, ...within(child)]) : [];
  return within(modeler.processModelJSON ?? {}).find(({ resourceId }) => resourceId === id)?.properties ?? {};
}

/** Finds controls in the open dialog only. */
export const dialog = screen.getByRole("dialog");
export const press = (name: string) => dialog.getByRole("button", { name, exact: true }).click();
export const fill = (label: string, text: string) => control("textbox", label).fill(text);
export const choose = (label: string, option: string) => control("combobox", label).selectOptions(option);
export const selectRow = (text: string) => dialog.getByText(text, { exact: true }).first().click();

/** The name of a required control is followed by an asterisk. */
export const control = (role: string, name: string) =>
  dialog.getByRole(role, { name: new RegExp(`^${name.replace(/[$()*+.?[\\\]^{|}]/g, "\\$&")}( ?\\*.*)?$`) });

/** The text of the toast, which is also the modeler's alert. */
export const alertText = () => find("#messageInfo")?.textContent;

/** The open popup, once its code is loaded. */
export const findPopup = () => find("dialog:not(:has(> .dialog-loading))");

/** Opens the popup of a property of the selection, on whichever tab it is. */
export async function openPopup(property: string): Promise<void> {
  await vi.waitUntil(() => find("[data-property]"));
  if (!field(property, "button")) await openTab("Basic");
  if (!field(property, "button")) await openTab("Advanced");
  await userEvent.click(field(property, "button"));
  await vi.waitUntil(findPopup);
}

/** Selects a shape that is hard to click, such as a flow. */
export function selectById(id: string): void {
  const { editorManager } = Reflect.get(globalThis, "WORKFLOW") as {
    editorManager: { navigateTo(id: string): void };
  };
  flushSync(() => editorManager.navigateTo(id));
}

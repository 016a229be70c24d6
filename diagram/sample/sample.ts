/*
 * Sets up the sample page: an editor with the common plugins, a toolbar, a palette and a status
 * line. The page elements are looked up by id, and the editor has to exist before its commands and
 * services can be read. Afterwards, editor events drive `refresh`, which brings the buttons and
 * the status line up to date.
 */
import { readStencilSet } from "#diagram/core";
import { Editor } from "#diagram/editor";
import { commonPlugins, newShapes } from "#diagram/plugins";
import { bpmnStencilSet } from "#diagram/stencilsets";
import { fillPalette } from "./palette.ts";
import { sampleModel } from "./sample-model.ts";

/**
 * Fails at once with the missing id, so that the code below can use the elements without checks.
 */
const part = (id: string): HTMLElement => {
  const element = document.getElementById(id);
  if (!element) throw new Error(`The page has no ${id}.`);
  return element;
};
const status = part("status");

const stencilSet = readStencilSet(bpmnStencilSet);

const editor = new Editor({
  host: part("canvasSection"),
  stencilSet,
  variant: {
    canvasSize: { width: 1600, height: 1050 },
    keepsStructure: true,
    plugins: commonPlugins,
    navigateToProcess: (id) => {
      status.textContent = `Open ${id}`;
    },
  },
  model: sampleModel,
  showProblem: (text) => {
    status.textContent = text;
  },
});

/** Commands that people look for in a toolbar; the others have keys. */
const tools =
  "undo redo cut copy paste deleteItem alignHorizontal alignVertical sameSize addBendPoint removeBendPoint connect zoomIn zoomOut zoomActual zoomFit".split(
    " ",
  );
/**
 * Keeps the order of the ids above; an id without a command yields an empty list and thus no
 * button.
 */
const commands = tools.flatMap((id) => editor.commands.find((command) => command.id === id) ?? []);
const buttons = commands.map((command) => {
  const button = document.createElement("button");
  button.className = "tool";
  button.textContent = command.label;
  button.title = command.keys?.join(", ") ?? "";
  button.onclick = () => editor.run(command.id);
  return { button, command };
});
const dark = document.createElement("button");
dark.className = "tool";
dark.textContent = "Dark";
dark.onclick = () => document.body.classList.toggle("dark");
part("toolbar").append(...buttons.map(({ button }) => button), dark);

const shapes = editor.service(newShapes);
if (shapes) fillPalette(part("palette"), stencilSet, shapes);

const refresh = () => {
  for (const { button, command } of buttons) {
    button.disabled = !command.canRun(editor);
    // Only commands with an `isOn` are toggles; null leaves the others without the `aria-pressed`
    // attribute.
    button.ariaPressed = command.isOn ? `${command.isOn(editor)}` : null;
  }
  status.textContent = editor.selection.map(({ stencil }) => stencil.idWithoutNs).join(", ");
};
editor.registerOnEvent("selectionchanged", refresh);
editor.registerOnEvent("commands.changed", refresh);
// Gives the buttons their first state without waiting for an event.
refresh();

// For trying things out in the console, and for tests of the page.
Object.assign(window, { editor });

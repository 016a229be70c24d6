import { keysOf } from "#base/keys";
import { type Command, isTyping } from "#diagram/editor";
import type { Modeler } from "./modeler.ts";

/** Runs command shortcuts while the focus is on the toolbar, the palette or the panel, but not in a field. */
export function handleShortcut(modeler: Modeler, event: KeyboardEvent): void {
  const keys = keysOf(event);
  // Suppresses the browser's "Save page"; the event still reaches the host.
  if (keys === "mod+S") event.preventDefault();
  const isShortcut = keys.startsWith("mod+") || keys === "Delete";
  if (!isShortcut || event.defaultPrevented || isTyping(event)) return;
  const command = commandFor(modeler, keys);
  if (!command || !modeler.canRun(command.id)) return;
  if (!command.keepsBrowserAction) event.preventDefault();
  runByKey(modeler, command.id);
}

const pageKeys = ["mod+Z", "mod+Y", "mod+C", "mod+V", "Delete"];
/** Ends when another modeler takes the page's keys. */
let pageKeysOwner = new AbortController();

/** The modeler that opened a model last also gets the editing keys that are pressed while nothing has the focus. */
export function takePageKeys(modeler: Modeler): void {
  pageKeysOwner.abort();
  pageKeysOwner = new AbortController();
  const handle = (event: KeyboardEvent) => {
    const isOurs = document.activeElement === document.body && modeler.canvasArea.checkVisibility();
    if (!isOurs || !pageKeys.includes(keysOf(event))) return;
    if (!isBehindDialog(modeler)) handleShortcut(modeler, event);
    // Selected text can still be copied.
    else if (keysOf(event) !== "mod+C") event.preventDefault();
  };
  document.addEventListener("keydown", handle, {
    signal: AbortSignal.any([pageKeysOwner.signal, modeler.signal]),
  });
}

/** A click beside the controls of a dialog takes the focus away from it. */
const isBehindDialog = (modeler: Modeler): boolean =>
  modeler.state.getState().dialog !== undefined ||
  document.querySelector("body.modal-open, dialog:modal") !== null;

/** Undo and redo also work inside the fields of the property panel. */
export function handleHistoryShortcut(modeler: Modeler, event: KeyboardEvent): void {
  const id = commandFor(modeler, keysOf(event))?.id;
  if (event.defaultPrevented || (id !== "undo" && id !== "redo")) return;
  event.preventDefault();
  runByKey(modeler, id);
}

/** The control with the focus may belong to a shape that the command removes. */
function runByKey(modeler: Modeler, id: string): void {
  modeler.run(id);
  modeler.focusIfLost();
}

const commandFor = (modeler: Modeler, keys: string): Command | undefined =>
  modeler.getEditor()?.commands.find((command) => command.keys?.includes(keys));

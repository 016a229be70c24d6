import { arrowSteps, keysOf } from "#base/keys";
import { type Command, isTyping } from "#diagram/editor";
import type { Modeler } from "./modeler.ts";

/** Runs command shortcuts while the focus is on the toolbar, the palette or the panel, but not in a field. */
export function handleShortcut(modeler: Modeler, event: KeyboardEvent): void {
  const keys = keysOf(event);
  // Suppresses the browser's "Save page"; the event still reaches the host.
  if (keys === "mod+S") event.preventDefault();
  if (keys.startsWith("mod+") || keys === "Delete") runShortcut(modeler, event, keys);
}

function runShortcut(modeler: Modeler, event: KeyboardEvent, keys: string): void {
  if (event.defaultPrevented || isTyping(event)) return;
  const command = commandFor(modeler, keys);
  if (!command || !modeler.canRun(command.id)) return;
  if (!command.keepsBrowserAction) event.preventDefault();
  runByKey(modeler, command.id);
}

const editingKeys = ["mod+Z", "mod+Y", "mod+C", "mod+V", "Delete"];
/** Others, such as those for zooming, stay the browser's on the page. */
const pageKeys = [
  ...[...editingKeys, "mod+A", "F2"],
  ...Object.keys(arrowSteps).flatMap((key) => [key, `mod+${key}`]),
];
/** Ends when another modeler takes the page's keys. */
let pageKeysOwner = new AbortController();

/** What has the focus while nothing that uses keys has it. Pages hand it to the heading or the main part of a new screen. */
const withoutKeys = "body, main, h1";

/** The modeler that opened a model last also gets the editing keys that nothing else in the page uses. */
export function takePageKeys(modeler: Modeler): void {
  pageKeysOwner.abort();
  pageKeysOwner = new AbortController();
  const isOurs = () =>
    document.activeElement?.matches(withoutKeys) === true && modeler.canvasArea.checkVisibility();
  const press = (event: KeyboardEvent) => {
    if (!isOurs()) return;
    const keys = keysOf(event);
    if (isBehindDialog(modeler)) {
      // Selected text can still be copied.
      if (editingKeys.includes(keys) && keys !== "mod+C") event.preventDefault();
      return;
    }
    if (keys === "mod+S") event.preventDefault();
    modeler.getEditor()?.catchKeyDownEvents(event);
    if (pageKeys.includes(keys)) runShortcut(modeler, event, keys);
  };
  const signal = AbortSignal.any([pageKeysOwner.signal, modeler.signal]);
  document.addEventListener("keydown", press, { signal });
  const release = (event: KeyboardEvent) =>
    isOurs() && !isBehindDialog(modeler) && modeler.getEditor()?.catchKeyUpEvents(event);
  document.addEventListener("keyup", release, { signal });
}

/** An open dialog can be without the focus, such as after a host's `blur()`. */
const isBehindDialog = (modeler: Modeler): boolean =>
  (modeler.state.getState().notice ?? modeler.state.getState().dialog) !== undefined ||
  [...document.querySelectorAll("body.modal-open, dialog:modal, [aria-modal=true]")].some((element) =>
    element.checkVisibility({ visibilityProperty: true }),
  );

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

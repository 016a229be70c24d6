import { isTyping, keysOf } from "#diagram/editor";
import type { Modeler } from "../modeler.ts";

/** Keys of commands work with the focus anywhere in the modeler, unless it is in a field or a dialog. */
export function pressKey(modeler: Modeler, event: KeyboardEvent): void {
  const keys = keysOf(event);
  // The host may save; the browser would save the page.
  if (keys === "mod+S") event.preventDefault();
  const isCommand = keys.startsWith("mod+") || keys === "Delete";
  if (!isCommand || event.defaultPrevented || isTyping(event)) return;
  const { editor } = modeler;
  const command = editor?.commands.find((each) => each.keys?.includes(keys));
  if (!editor || !command?.canRun(editor)) return;
  event.preventDefault();
  modeler.run(command.id);
}

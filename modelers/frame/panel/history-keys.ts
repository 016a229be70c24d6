import type { KeyboardEvent } from "react";
import { keysOf } from "#diagram/editor";
import type { Modeler } from "../modeler.ts";

/** Undo and redo work in the fields of the panel as they do on the canvas. */
export function pressHistoryKey(modeler: Modeler, event: KeyboardEvent): void {
  const keys = keysOf(event.nativeEvent);
  const command = modeler.editor?.commands.find(
    (each) => (each.id === "undo" || each.id === "redo") && each.keys?.includes(keys),
  );
  if (!command) return;
  event.preventDefault();
  modeler.run(command.id);
}

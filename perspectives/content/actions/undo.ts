import { useEffect } from "react";
import { keysOf } from "#base/keys";
import { notify } from "#shell/context";

interface Step {
  /** What the step brings back, such as "Accident report.pdf". */
  name: string;
  /** True if it was undone. */
  undo(): Promise<boolean>;
}

const steps: Step[] = [];

/** Reports an action and pushes its undo step. */
export function recordUndoable(text: string, step: Step): void {
  steps.push(step);
  notify("success", `${text}|Press Ctrl Z to undo.`);
}

/** Undoes the most recent step. */
async function undoLast(): Promise<void> {
  const step = steps.pop();
  if (!step) return notify("warning", "There is nothing to undo.");
  if (await step.undo()) notify("success", `${step.name} was restored.`);
  else steps.push(step);
}

/** Whether the key event comes from a field, a dialog or a menu. */
const isHandledElsewhere = ({ target }: KeyboardEvent): boolean =>
  target instanceof Element &&
  target.closest("input, textarea, [contenteditable=true], [role=dialog], [role=menu]") !== null;

/** Ctrl Z undoes while the library is open. */
export function useUndoKey(): void {
  useEffect(() => {
    const abort = new AbortController();
    window.addEventListener(
      "keydown",
      (event) => {
        if (keysOf(event) !== "mod+Z" || isHandledElsewhere(event)) return;
        event.preventDefault();
        undoLast();
      },
      abort,
    );
    return () => abort.abort();
  }, []);
}

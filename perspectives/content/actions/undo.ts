import { useEffect } from "react";
import { notify } from "#shell/context";

interface Step {
  /** What the step brings back, such as "Accident report.pdf". */
  name: string;
  /** True when it is as before. */
  undo(): Promise<boolean>;
}

const steps: Step[] = [];

/** Says what was done, and remembers how it is taken back. */
export function didUndoable(text: string, step: Step): void {
  steps.push(step);
  notify("success", `${text}|Ctrl Z brings it back.`);
}

/** Takes the last step back, then the one before. */
async function undoLast(): Promise<void> {
  const step = steps.pop();
  if (!step) return notify("warning", "There is nothing to undo.");
  if (await step.undo()) notify("success", `${step.name} is back.`);
  else steps.push(step);
}

/** Whether a key belongs to something that has its own use for it: a field, a dialog or a menu. */
const isTaken = ({ target }: KeyboardEvent): boolean =>
  target instanceof Element &&
  target.closest("input, textarea, [contenteditable=true], [role=dialog], [role=menu]") !== null;

/** Ctrl Z undoes while the library is open. */
export function useUndoKey(): void {
  useEffect(() => {
    const ending = new AbortController();
    window.addEventListener(
      "keydown",
      (event) => {
        const isUndo = (event.ctrlKey || event.metaKey) && !event.shiftKey && event.key.toLowerCase() === "z";
        if (!isUndo || isTaken(event)) return;
        event.preventDefault();
        undoLast();
      },
      ending,
    );
    return () => ending.abort();
  }, []);
}

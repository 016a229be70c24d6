import { type RefObject, useEffect } from "react";
import { keysOf, keysText } from "#base/keys";
import { type Outcome, saveCount } from "#content/objects";
import { notify } from "#shell/context";

interface Step {
  /** What the step brings back, such as "Accident report.pdf". */
  name: string;
  /** Set if an object was recycled. */
  objectId?: string;
  undo(): Promise<Outcome>;
}

const steps: Step[] = [];

/** The `saveCount` that the steps belong to. */
let savesBefore = 0;

/** Who presses the key after an edit means that, so it must not bring back something older instead. */
function dropOutdated(): void {
  if (saveCount() !== savesBefore) steps.length = 0;
  savesBefore = saveCount();
}

/** Reports an action and pushes its undo step. */
export function recordUndoable(text: string, step: Step): void {
  dropOutdated();
  steps.push(step);
  notify("success", `${text}\nPress ${keysText("mod+Z")} to undo.`);
}

/** Drops the step of a recycled object that has left the recycle bin by another way. */
export function forgetUndoable(objectId: string): void {
  const index = steps.findIndex((step) => step.objectId === objectId);
  if (index >= 0) steps.splice(index, 1);
}

/** Undoes the most recent step. One that failed can be tried again, unless its object is gone. */
async function undoLast(): Promise<void> {
  dropOutdated();
  const step = steps.pop();
  if (!step) return notify("warning", "There is nothing to undo.");
  const { ok, status } = await step.undo();
  if (ok) notify("success", `${step.name} was restored.`);
  else if (status !== 404) steps.push(step);
}

/** Whether the key event comes from a field, a dialog or a menu. */
const isHandledElsewhere = ({ target }: KeyboardEvent): boolean =>
  target instanceof Element &&
  target.closest("input, textarea, [contenteditable=true], [role=dialog], [role=menu]") !== null;

/** Ctrl Z undoes while the `list` of objects is on the screen, not behind a document or an editor. */
export function useUndoKey(list: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const abort = new AbortController();
    window.addEventListener(
      "keydown",
      (event) => {
        if (keysOf(event) !== "mod+Z" || isHandledElsewhere(event) || !list.current?.checkVisibility())
          return;
        event.preventDefault();
        undoLast();
      },
      abort,
    );
    return () => abort.abort();
  }, [list]);
}

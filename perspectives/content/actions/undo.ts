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
export async function undoLast(): Promise<void> {
  const step = steps.pop();
  if (!step) return notify("warning", "There is nothing to undo.");
  if (await step.undo()) notify("success", `${step.name} is back.`);
  else steps.push(step);
}

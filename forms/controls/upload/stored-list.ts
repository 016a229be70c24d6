/**
 * The list of files in the form's data. A transfer can outlast its control, which then gets no rebind, and another
 * control may have taken its place. So each change reads the list again, and those of a form run one after another.
 */
import { readList } from "#base/json";
import type { InputControlElement } from "../core/index.ts";

/** Nothing where the list can't be read: the request has failed, or the control's repeat entry is gone. */
export type StoredList = unknown[] | undefined;

/** By message bus: the end of the last task. */
const lastTasks = new WeakMap<object, Promise<void>>();

/** Runs `task` on the control's present list once the earlier tasks of its form have ended. */
export function withStoredList(
  control: InputControlElement,
  task: (stored: StoredList) => Promise<void>,
): void {
  const form = control.qz5SingletonSendMessageHelper ?? control;
  const run = async () => task(await readStoredList(control));
  lastTasks.set(form, Promise.resolve(lastTasks.get(form)).then(run).catch(reportError));
}

async function readStoredList(control: InputControlElement): Promise<StoredList> {
  if (control.isInRepeat && !control.repeatHost) return undefined;
  if (control.config.propertyPath) {
    const { itemId } = control;
    const answer = await control.sendMessage({ event: "pre-render", type: "getProp", isRebind: true });
    if (answer?.action !== "setValue" || itemId !== control.itemId) return undefined;
    control.setValueInConfig(answer.value);
  }
  return readList(control.value);
}

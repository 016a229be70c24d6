import { isOn, type Properties, recordOf, rowsOf, textOf } from "./properties.ts";

/**
 * An execution or task listener. Those that publish or trace events are skipped, because the sandbox has no
 * receiver for them.
 */
export type Listener =
  | { does: "run"; script: string }
  | { does: "evaluate"; expression: string }
  | { does: "mail"; mail: Properties }
  /** A class or delegate that only the real engine has. */
  | { does: "call"; className: string };

export const executionListeners = (properties: Properties, event: string): Listener[] =>
  read(rowsOf(properties, "executionlisteners", "executionListeners"), event);

export const taskListeners = (properties: Properties, event: string): Listener[] =>
  read(rowsOf(properties, "tasklisteners", "taskListeners"), event);

const read = (rows: Properties[], event: string): Listener[] =>
  rows.filter((row) => row.event === event).flatMap(actions);

/** This class only runs the script. */
const scriptClass = /^org\.workflow\.scripting\.secure\./;

function actions(row: Properties): Listener[] {
  const className = textOf(row, "className") || textOf(row, "delegateExpression");
  const expression = textOf(row, "expression");
  const script = textOf(recordOf(row, "scriptInfo"), "script");
  return [
    ...(className && !scriptClass.test(className) ? [{ does: "call" as const, className }] : []),
    ...(expression ? [{ does: "evaluate" as const, expression }] : []),
    ...(isOn(row, "isMailNotification") ? [{ does: "mail" as const, mail: recordOf(row, "mailInfo") }] : []),
    ...(script ? [{ does: "run" as const, script }] : []),
  ];
}

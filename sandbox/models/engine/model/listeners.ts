import { isJavaScript, isOn, type Properties, recordOf, rowsOf, textOf } from "./properties.ts";

/** One action of an execution or task listener. */
export type Listener =
  | { does: "run"; script: string }
  | { does: "evaluate"; expression: string }
  | { does: "mail"; mail: Properties }
  | { does: "fail"; message: string };

const executionListeners = (properties: Properties, event: string): Listener[] =>
  read(rowsOf(properties, "executionlisteners", "executionListeners"), event);

/** Only flows are taken, so a step with such a listener fails before any of its listeners runs. */
export const stepListeners = (properties: Properties, event: string): Listener[] =>
  event === "start" && executionListeners(properties, "take").length > 0
    ? [{ does: "fail", message: 'The sandbox runs listeners for the event "take" only on sequence flows' }]
    : executionListeners(properties, event);

/** Taking a flow is also its start and its end. */
export const flowListeners = (properties: Properties): Listener[] =>
  ["start", "take", "end"].flatMap((event) => executionListeners(properties, event));

export const taskListeners = (properties: Properties, event: string): Listener[] =>
  read(rowsOf(properties, "tasklisteners", "taskListeners"), event);

/**
 * The lifecycle listeners of a plan item that starts, or that completes.
 * @param sourceState the state that it leaves by that
 */
export function lifecycleListeners(
  properties: Properties,
  sourceState: string,
  targetState: string,
): Listener[] {
  const rows = rowsOf(properties, "planitemlifecyclelisteners", "planItemLifecycleListeners");
  const other = rows.find((row) => row.targetState !== "active" && row.targetState !== "completed");
  if (other) {
    const message = `The sandbox doesn't run lifecycle listeners for the target state "${textOf(other, "targetState")}"`;
    return [{ does: "fail", message }];
  }
  return rows
    .filter(
      (row) => row.targetState === targetState && (textOf(row, "sourceState") || sourceState) === sourceState,
    )
    .flatMap(actions);
}

const read = (rows: Properties[], event: string): Listener[] =>
  rows.filter((row) => row.event === event).flatMap(actions);

/** This class only runs the script. */
const scriptClass = /^org\.(workflow|case)\.scripting\.secure\./;

function actions(row: Properties): Listener[] {
  const what = unsupportedPart(row);
  if (what) return [{ does: "fail", message: `The sandbox ${what}` }];
  const expression = textOf(row, "expression");
  const { script } = scriptOf(row);
  return [
    ...(expression ? [{ does: "evaluate" as const, expression }] : []),
    ...(isOn(row, "isMailNotification") ? [{ does: "mail" as const, mail: recordOf(row, "mailInfo") }] : []),
    ...(script ? [{ does: "run" as const, script }] : []),
  ];
}

/** Completes the sentence "The sandbox …" for a listener that only the real engine can run. */
function unsupportedPart(row: Properties): string | undefined {
  const ownClass = scriptClass.test(textOf(row, "className")) ? "" : textOf(row, "className");
  const className = ownClass || textOf(row, "delegateExpression");
  const { script, language } = scriptOf(row);
  if (className) return `has no listener class ${className}`;
  if (script && !isJavaScript(language)) return `doesn't run scripts in ${language}`;
  if (isOn(row, "publishToEventService"))
    return `has no event service to publish ${textOf(row, "eventTypeId")} to`;
  return isOn(row, "additionalTracing") ? "doesn't record the tracing data of listeners" : undefined;
}

/** Models of other tools have the script in the listener's fields only. */
function scriptOf(row: Properties): { script: string; language: string } {
  const read = (member: string, fieldName: string) => {
    const field = rowsOf(row, "fields", "fields").find(({ name }) => name === fieldName) ?? {};
    return (
      textOf(recordOf(row, "scriptInfo"), member) || textOf(field, "stringValue") || textOf(field, "string")
    );
  };
  return { script: read("script", "script"), language: read("scriptType", "language") };
}

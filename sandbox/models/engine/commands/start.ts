import { dueDateOf } from "../execution/due-date.ts";
import { startsIn } from "../execution/scopes.ts";
import { StepContext } from "../execution/step-context.ts";
import { isOn, type Properties, rowsOf, textOf } from "../model/properties.ts";
import type { Instance } from "../state/instance.ts";
import { toVariable, type Variable, type VariableType } from "../variables/index.ts";
import type { Command } from "./command.ts";

export type NewInstance = Omit<Instance, "executions" | "suspended" | "dueDate" | "startTime">;

/** An instance that hasn't begun. */
export const newInstance = (about: NewInstance, now: Date): Instance => ({
  ...about,
  startTime: now.toISOString(),
  dueDate: null,
  suspended: false,
  executions: [],
});

/** Begins at a start event, or at the usual one. Given variables win over those that the model sets. */
export const start =
  (variables: Variable[], eventId?: string): Command =>
  (run) => {
    const { process, instance } = run;
    const root = run.add(null, "", { firstElementId: eventId });
    const given = new Set(variables.map(({ name }) => name));
    const own = dataObjects(process.root.properties).filter(({ name }) => !given.has(name));
    root.variables = [...own, ...variables];
    if (instance.debugMode) run.setLocal(root, "debugMode", true, "boolean");
    instance.dueDate = dueDateOf(new StepContext(run, root), "duedatedefinition");

    const event = process.elements.get(eventId ?? "");
    for (const { properties } of event ? [event] : startsIn(process.root)) {
      const initiator = textOf(properties, "initiator");
      if (initiator) run.setLocal(root, initiator, instance.startUserId);
    }
    run.go(root, "starting");
  };

/** Names that the modeler has for types of its own. */
const types: Record<string, VariableType> = {
  string: "string",
  enum: "string",
  int: "integer",
  integer: "integer",
  long: "long",
  bigInteger: "long",
  double: "double",
  bigDecimal: "double",
  boolean: "boolean",
  date: "date",
  datetime: "datetime",
  json: "json",
  currency: "json",
};

/** Variables that a model gives each instance. */
const dataObjects = (properties: Properties): Variable[] =>
  rowsOf(properties, "dataproperties", "items")
    .filter((row) => textOf(row, "dataproperty_name"))
    .map((row) => {
      const type = types[textOf(row, "dataproperty_type")] ?? "string";
      const value = row.dataproperty_value;
      const isUnset = value === "" && type !== "string";
      return {
        ...toVariable(textOf(row, "dataproperty_name"), isUnset ? null : value, type),
        ...(isOn(row, "dataproperty_encryptData") && { encryption: true as const }),
        ...(isOn(row, "dataproperty_istransient") && { transient: true as const }),
      };
    });

import { variablesIn } from "#sandbox/models/expressions";
import { isRecord, recordOf } from "../model/json-value.ts";
import type { Model } from "../model/model.ts";
import type { Properties } from "../model/model-json.ts";
import { textOf } from "./property.ts";

/** Steps that may set variables which the model doesn't name. */
const openSteps =
  /^(DecisionTask|CallActivity|CaseTask|ServiceTask|ReceiveTask|TesselCaptureTask|agentTask|(Start|Catch|Boundary)(Message|Signal|Error|EventRegistry)Event)$/;

/** A listener's class, or a script that puts a variable's name together. */
const openSettings =
  /"(className|delegateExpression)":"(?!")|setVariable(Local)?\((?!\s*(\\"|')[^"'\\]*\3\s*,)|setVariables(Local)?\(/;

/** What expressions always know, and what steps set without being told a name. */
const given =
  /^(execution|debugMode|\$OUTCOME|loopCounter|nrOf(Active|Completed)?Instances|response(StatusCode|Body))$/;

/** What people read, and the conditions themselves. */
const silent = /^(name|text|documentation|conditionexpression|dataproperties)$/;

interface FormData {
  readonly variable: string;
  readonly fields: readonly unknown[];
}

/** Finds the variables of a condition that no other part of the process speaks of. */
export function unsetNamesIn({ shapes, properties }: Model): (condition: string) => string[] {
  const spoken = [properties, ...shapes.map((shape) => shape.properties)].flatMap((each) =>
    Object.entries(each)
      .filter(([name]) => !silent.test(name))
      .map(([name, value]) => [name, recordOf(value)]),
  );
  const data = dataObjects(properties).map((item) => textOf(item, "dataproperty_name"));
  const text = JSON.stringify([spoken, data]);
  if (shapes.some(({ kind }) => openSteps.test(kind)) || openSettings.test(text)) return () => [];
  const words = new Set(text.split(/[^\p{L}\p{N}_$]+/u));
  // An HTTP task adds "StatusCode" and more to the name that it is given.
  const isSpoken = (name: string) => words.has(name) || words.has(name.replace(/(?<=.)[A-Z]\w*$/, ""));
  return (condition) =>
    variablesIn(condition.slice(2, -1)).filter((name) => !given.test(name) && !isSpoken(name));
}

/** How to reach or set the variable. */
export function adviceOn({ properties }: Model, name: string): string {
  const form = formData(properties).find(({ fields }) =>
    fields.some((field) => isRecord(field) && field.name === name),
  );
  return form
    ? `It is a field of a form. Write execution.getVariable("${form.variable}").${name} in its place.`
    : "That is fine if the form that starts the process asks for it. Otherwise give it to each instance at its start, or add it to the data objects of the process.";
}

const dataObjects = ({ dataproperties }: Properties): Properties[] => {
  const value = recordOf(dataproperties);
  const items = isRecord(value) ? recordOf(value.items) : value;
  return Array.isArray(items) ? items.filter(isRecord) : [];
};

/** A form's values are in one variable. */
const formData = (properties: Properties): FormData[] =>
  dataObjects(properties)
    .filter((item) => item.property_type === "form")
    .map((item) => {
      const fields = recordOf(item.dataproperty_value);
      return { variable: textOf(item, "dataproperty_name"), fields: Array.isArray(fields) ? fields : [] };
    });

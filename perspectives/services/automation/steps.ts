/** An automation's steps and the edits on them. Every edit returns a new list. */
import { type JsonRecord, readList, readRecord, readText, textOrJson } from "#base/json";
import { followStep, isUserInput, placeholder, sessionNameOf, withUserInput } from "./references.ts";

export interface VariableMapping {
  name: string;
  /** "file" marks the step's input file; the others are those of workflow variables. */
  type: string;
  /** A literal, a session placeholder or a step reference. */
  value: string;
  /** The value as it is saved, while `value` holds what was entered for a run. */
  preset?: string;
}

/** What an automation's file holds of a step. */
export interface StepDefinition {
  /** A key of `actionLabels`; a file may hold others. */
  runAction: string;
  /** "<processDefinitionKey>|<modelId>". */
  componentName: string;
  componentAsync: boolean;
  componentWait: boolean;
  /** Seconds between two polls. */
  componentWaitTime: number | string;
  /** The instance variable that shows while the step waits. */
  refreshVar: string;
  variableMappings: readonly VariableMapping[];
  outputVariables: readonly unknown[];
}

export interface ResolvedInput {
  name: string;
  type: string;
  value: unknown;
}

export interface RunState {
  /** "successwait" is a success that has handed calls to the API Drawer. */
  execution: "pending" | "running" | "success" | "successwait" | "error";
  /** The resolved inputs, a file by its name. */
  inputs: readonly ResolvedInput[];
  /** The service's answer, in any form, or `{ error, … }`. */
  result: unknown;
  fileName: string;
  /** Polls so far; -1 unless the step waits. */
  timerRun: number;
  refreshValue: string;
  /** The service doesn't tell this user whether the awaited instance has a failed job. */
  hidesFailure: boolean;
}

export type AutomationStep = StepDefinition & RunState;

export type Steps = readonly AutomationStep[];

export interface UserInputRequest extends VariableMapping {
  index: number;
  varIndex: number;
}

export const actionLabels = new Map([
  ["capture", "Upload to capture"],
  ["signature", "Upload for signature"],
  ["vigilor", "Risk analysis"],
  ["quarrow", "Text mining"],
  ["css", "Upload to storage"],
  ["workflow", "Start workflow"],
  ["output", "Output"],
]);

export const actionLabel = (runAction: string): string => actionLabels.get(runAction) ?? runAction;

export const notRun: RunState = {
  execution: "pending",
  inputs: [],
  result: {},
  fileName: "",
  timerRun: -1,
  refreshValue: "",
  hidesFailure: false,
};

export const hasSucceeded = ({ execution }: RunState): boolean =>
  execution === "success" || execution === "successwait";

/** Whether the user chooses the step's inputs, as opposed to its action. */
export const hasOwnInputs = (runAction: string): boolean =>
  runAction === "workflow" || runAction === "output";

export const processKeyOf = (componentName: string): string => componentName.split("|")[0] ?? "";

export const modelIdOf = (componentName: string): string =>
  componentName.slice(componentName.indexOf("|") + 1);

export const emptyMapping = (name: string, type = "string"): VariableMapping => ({ name, type, value: "" });

function defaultMappings(runAction: string): VariableMapping[] {
  if (hasOwnInputs(runAction)) return [];
  const settings = runAction === "quarrow" ? ["endPoint", "action"] : [];
  return [emptyMapping("file", "file"), ...settings.map((name) => emptyMapping(name))];
}

export const newStep = (runAction: string): AutomationStep => ({
  ...readDefinition({ runAction, componentWaitTime: 2, variableMappings: defaultMappings(runAction) }),
  ...notRun,
});

export const changeStep = (steps: Steps, position: number, changes: Partial<AutomationStep>): Steps =>
  steps.map((step, index) => (index === position ? { ...step, ...changes } : step));

/** Another action starts over with its own inputs. Neither it nor another workflow has the result of the former one. */
export const setStepField = <Field extends keyof StepDefinition>(
  steps: Steps,
  position: number,
  field: Field,
  value: StepDefinition[Field],
): Steps =>
  changeStep(
    steps,
    position,
    field === "runAction"
      ? newStep(String(value))
      : { [field]: value, ...(field === "componentName" && notRun) },
  );

export function changeMapping(
  steps: Steps,
  position: number,
  varIndex: number,
  changes: Partial<VariableMapping>,
): Steps {
  const mappings = steps[position]?.variableMappings ?? [];
  const changed = mappings.map((mapping, index) =>
    index === varIndex
      ? { ...mapping, ...(changes.value !== undefined && { preset: undefined }), ...changes }
      : mapping,
  );
  return setStepField(steps, position, "variableMappings", changed);
}

/** Takes what was entered for one run, which isn't saved. */
export function enterInput(steps: Steps, { index, varIndex }: UserInputRequest, text: string): Steps {
  const mapping = steps[index]?.variableMappings[varIndex];
  return changeMapping(steps, index, varIndex, {
    value: withUserInput(text),
    preset: mapping && savedValue(mapping),
  });
}

const savedValue = ({ preset, value }: VariableMapping): string => preset ?? value;

export const mappingValue = ({ variableMappings }: StepDefinition, name: string): string =>
  variableMappings.find((mapping) => mapping.name === name)?.value ?? "";

/** After a text-mining setting has changed to `value`, resets the settings that depend on it. */
export function adjustQuarrowMappings(steps: Steps, value: string, name: string, position: number): Steps {
  if (name !== "endPoint" && name !== "action") return steps;
  const mappings = (steps[position]?.variableMappings ?? [])
    .filter((mapping) => mapping.name !== "parameter")
    .map((mapping) =>
      name === "endPoint" && mapping.name === "action" ? { ...mapping, value: "" } : mapping,
    );
  if (name === "action" && value === "entities") mappings.push(emptyMapping("parameter"));
  return setStepField(steps, position, "variableMappings", mappings);
}

export const moveStep = (steps: Steps, from: number, to: number): Steps =>
  arrange(steps, [...steps.keys()].toSpliced(from, 1).toSpliced(to, 0, from));

export const removeStep = (steps: Steps, position: number): Steps =>
  arrange(steps, [...steps.keys()].toSpliced(position, 1));

/** The inputs of later steps that are empty once the step is removed, as "order in step 2". They count as they do then. */
export function emptiedInputs(steps: Steps, position: number): string[] {
  const rest = steps.toSpliced(position, 1);
  return removeStep(steps, position).flatMap(({ variableMappings }, index) =>
    variableMappings.flatMap(({ name, value }, varIndex) =>
      value === "" && rest[index]?.variableMappings[varIndex]?.value ? `${name} in step ${index}` : [],
    ),
  );
}

/** The steps at the positions in `order`, with their references renumbered. */
const arrange = (steps: Steps, order: number[]): Steps =>
  order
    .flatMap((position) => steps[position] ?? [])
    .map((step) => ({
      ...step,
      variableMappings: step.variableMappings.map((mapping) => ({
        ...mapping,
        value: followStep(mapping.value, (position) => order.indexOf(position)),
      })),
    }));

export const userInputRequests = (steps: Steps): UserInputRequest[] =>
  steps.flatMap(({ variableMappings }, index) =>
    variableMappings.flatMap(({ name, type, value }, varIndex) =>
      isUserInput(value) ? { index, varIndex, name, type, value: "" } : [],
    ),
  );

/** The positions of the steps that get the access token of whoever runs them. */
export const stepsWithToken = (steps: Steps): number[] =>
  steps.flatMap(({ variableMappings }, position) =>
    variableMappings.some(({ value }) => sessionNameOf(value) === "token") ? position : [],
  );

const typeNames = new Map([
  ["int", "integer"],
  ["datetime", "date"],
]);

const defaultsByName = new Map([
  ["object_id", placeholder("currentId")],
  ["base_url", placeholder("baseUrl")],
  ["css_url", placeholder("cssUrl")],
  ["tenant_id", placeholder("tenantId")],
]);

/** One input for each data property of a workflow model. Values that the step already has are kept. */
export function modelMappings(model: JsonRecord, step: StepDefinition): VariableMapping[] {
  const present = new Map(step.variableMappings.map((mapping) => [mapping.name, savedValue(mapping)]));
  const { items } = readRecord(readRecord(model.properties).dataproperties);
  return readList(items).map((item) => {
    const { dataproperty_name, dataproperty_type, dataproperty_value } = readRecord(item);
    const [name, type, stored] = [
      readText(dataproperty_name),
      readText(dataproperty_type),
      textOrJson(dataproperty_value),
    ];
    // The service stores a JSON value in an extra pair of quotes.
    const modelValue = type === "json" ? stored.replace(/^"(.*)"$/s, "$1") : stored;
    return {
      name,
      type: typeNames.get(type) ?? type,
      value: present.get(name) || defaultsByName.get(name) || modelValue,
    };
  });
}

/** The steps in a parsed file; null unless it is an automation. */
export function readAutomation(json: unknown): Steps | null {
  const steps = readList(json).map((step) => ({ ...readDefinition(readRecord(step)), ...notRun }));
  return steps[0]?.runAction ? steps : null;
}

/** What is saved. Results stay out, since they may hold tokens and the content of documents. */
export const toAutomationFile = (steps: Steps): StepDefinition[] =>
  steps.map((step) =>
    readDefinition({
      ...step,
      variableMappings: step.variableMappings.map((mapping) => ({ ...mapping, value: savedValue(mapping) })),
    }),
  );

function readDefinition(step: JsonRecord): StepDefinition {
  const { componentWaitTime } = step;
  return {
    runAction: readText(step.runAction),
    componentName: readText(step.componentName),
    componentAsync: step.componentAsync === true,
    componentWait: step.componentWait === true,
    componentWaitTime:
      typeof componentWaitTime === "number" ? componentWaitTime : readText(componentWaitTime),
    refreshVar: readText(step.refreshVar),
    variableMappings: readList(step.variableMappings)
      .map(readRecord)
      .map(({ name, type, value }) => ({
        name: readText(name),
        type: readText(type),
        value: textOrJson(value),
      })),
    outputVariables: readList(step.outputVariables),
  };
}

import type { ColumnRecord, DecisionTableJson } from "../model/decision-table-json.ts";
import { Model } from "../model/model.ts";

export const column = (id: string, type = "string", entries: string[] | null = null): ColumnRecord => ({
  id,
  type,
  variableId: id,
  variableType: null,
  entries,
  label: "",
});

/** Each rule lists its cells in column order: an operator and a value for each input, then the outputs. */
export function table(
  inputs: ColumnRecord[],
  outputs: ColumnRecord[],
  ...rules: string[][]
): DecisionTableJson {
  const keys = [
    ...inputs.flatMap(({ id }) => [`${id}_operator`, `${id}_expression`]),
    ...outputs.map(({ id }) => id),
  ];
  return {
    id: "",
    version: 1,
    name: "Routing",
    key: "routing",
    description: "",
    namespace: "claims",
    hitIndicator: "FIRST",
    inputExpressions: inputs,
    outputExpressions: outputs,
    rules: rules.map((cells) => Object.fromEntries(keys.map((key, index) => [key, cells[index] ?? ""]))),
  };
}

/** The rules as `table` takes them. */
export function cellsOf(json: DecisionTableJson | null): (string | undefined)[][] {
  if (!json) return [];
  const { rules, columnDefinitions } = new Model(json);
  return rules.map((rule) => columnDefinitions.map(({ key }) => rule[key]));
}

/** An expression in JUEL. */
export const juel = (body: string): string => `\${${body}}`;

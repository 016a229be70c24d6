import { type Fields, isFields } from "#sandbox/kernel";
import { Problem } from "#sandbox/models/expressions";

export const hitPolicies = ["FIRST", "ANY", "UNIQUE", "PRIORITY", "RULE ORDER", "OUTPUT ORDER", "COLLECT"];
export const aggregations = ["SUM", "MIN", "MAX", "COUNT"];
export const columnTypes = [
  "string",
  "number",
  "boolean",
  "date",
  "dateTime",
  "json",
  "duration",
  "collection",
];

/** Whether the order of the outputs' allowed values ranks the hits. */
export const isRanked = (hitPolicy: string): boolean =>
  hitPolicy === "PRIORITY" || hitPolicy === "OUTPUT ORDER";

/** What tables and diagrams have in common. */
export interface Header {
  key: string;
  name: string;
  category: string;
  namespace: string;
  description: string;
}

export interface Column {
  /** Absent if the columns are counted. */
  id?: string;
  /** The variable's name. That of an input can also be an expression. */
  variable: string;
  label: string;
  type: string;
  /** The allowed values, the highest priority first. Empty if all are allowed. */
  entries: string[];
}

export interface Cell {
  /** Counts only for a plain value of an input. */
  operator: string;
  text: string;
  /** Empty for a plain value. */
  language: "" | "FEEL" | "JUEL";
}

/** One cell for each column. */
export interface Rule {
  inputs: Cell[];
  outputs: Cell[];
}

export interface Table extends Header {
  hitPolicy: string;
  /** Empty without one. */
  aggregation: string;
  inputs: Column[];
  outputs: Column[];
  rules: Rule[];
}

export const noOperator = "-- NA --";
export const blankCell: Cell = { operator: noOperator, text: "-", language: "" };

/** A table has no place for default outputs. They are a rule whose inputs are this cell, or have no condition. */
export const otherwiseCell: Cell = { operator: noOperator, text: "otherwise", language: "FEEL" };

export const isOtherwise = ({ language, text }: Cell): boolean =>
  language === otherwiseCell.language && text === otherwiseCell.text;

/** Columns can be moved, added and removed. */
export const isDefaultRule = ({ inputs }: Rule): boolean => inputs.some(isOtherwise);

/** An input without a condition, or an output without a value. */
export const isBlank = ({ text }: Cell): boolean => text === "" || text === "-";

export const isJuel = (text: string): boolean => /^[$#]\{/.test(text);

/** With the one kind of braces that the evaluator knows. */
export const juelText = (text: string): string => (isJuel(text) ? `$${text.slice(1)}` : `\${${text}}`);

export const titleOf = ({ label, variable }: Column): string => label || variable;

/** Pairs each column with its cell. */
export const cellsOf = (columns: Column[], cells: Cell[]): [Column, Cell][] =>
  columns.map((column, index) => [column, cells[index] ?? blankCell]);

/** Adds the place to a problem's message. */
export function within<Result>(place: string, action: () => Result): Result {
  try {
    return action();
  } catch (error) {
    throw error instanceof Problem ? new Problem(`${place}: ${error.message}`) : error;
  }
}

/** Reads a DecisionTableJson. */
export function readTable(json: Fields): Table {
  const [inputs, outputs] = [recordsOf(json, "inputExpressions"), recordsOf(json, "outputExpressions")];
  return {
    ...readHeader(json),
    hitPolicy: textOf(json.hitIndicator),
    aggregation: textOf(json.collectOperator),
    inputs: inputs.map(readColumn),
    outputs: outputs.map(readColumn),
    rules: recordsOf(json, "rules").map((rule) => ({
      inputs: inputs.map((column) => readCell(rule, column, "_expression")),
      outputs: outputs.map((column) => readCell(rule, column, "")),
    })),
  };
}

/** Writes a DecisionTableJson. */
export function tableJson(table: Table): Fields {
  const { name, key, category, description, namespace, inputs, outputs } = table;
  const own = [...inputs, ...outputs].map(({ id }) => id);
  const hasIds = own.every(Boolean) && new Set(own).size === own.length;
  const inputId = (index: number) => (hasIds && inputs[index]?.id) || `input_${index + 1}`;
  const outputId = (index: number) => (hasIds && outputs[index]?.id) || `output_${index + 1}`;
  const inputFields = ({ operator, text, language }: Cell, index: number) => [
    [`${inputId(index)}_operator`, operator],
    [`${inputId(index)}_expression`, text],
    [`${inputId(index)}_expressionLanguage`, language],
  ];
  const outputFields = ({ text, language }: Cell, index: number) => [
    [outputId(index), text],
    [`${outputId(index)}_expressionLanguage`, language],
  ];
  return {
    id: "",
    version: 1,
    name,
    key,
    ...(category && { category }),
    description,
    namespace,
    hitIndicator: table.hitPolicy,
    ...(table.aggregation && { collectOperator: table.aggregation }),
    inputExpressions: inputs.map((column, index) => columnJson(inputId(index), column)),
    outputExpressions: outputs.map((column, index) => columnJson(outputId(index), column)),
    rules: table.rules.map((rule) =>
      Object.fromEntries([...rule.inputs.flatMap(inputFields), ...rule.outputs.flatMap(outputFields)]),
    ),
  };
}

export const readHeader = (json: Fields): Header => ({
  key: textOf(json.key),
  name: textOf(json.name),
  category: textOf(json.category),
  namespace: textOf(json.namespace),
  description: textOf(json.description),
});

export const textOf = (value: unknown): string => String(value ?? "").trim();

export function recordsOf(json: Fields, name: string): Fields[] {
  const list = json[name];
  if (Array.isArray(list) && list.every(isFields)) return list;
  throw new Problem(`${name} must be a list of objects`);
}

const readColumn = ({ id, variableId, label, type, entries }: Fields): Column => ({
  id: textOf(id),
  variable: textOf(variableId),
  label: textOf(label),
  type: textOf(type),
  entries: Array.isArray(entries) ? entries.map(textOf) : [],
});

function readCell(rule: Fields, column: Fields, suffix: string): Cell {
  const id = textOf(column.id);
  const text = textOf(rule[id + suffix]);
  const marked = rule[`${id}_expressionLanguage`];
  // A cell keeps its mark when an allowed value is chosen in place of its expression.
  if (marked === "FEEL" && Array.isArray(column.entries) && column.entries.includes(text)) {
    return { operator: "==", text, language: "" };
  }
  const language = isJuel(text) ? "JUEL" : marked === "FEEL" || marked === "JUEL" ? marked : "";
  return { operator: textOf(rule[`${id}_operator`]), text, language };
}

const columnJson = (id: string, { type, variable, entries, label }: Column) => ({
  id,
  type,
  variableId: variable,
  variableType: null,
  entries: entries.length > 0 ? entries : null,
  label,
});

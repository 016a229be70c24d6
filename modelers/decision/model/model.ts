import { copyJson, isRecord, readList, readRecord, readText } from "#base/json";
import { isOperatorDisabled, operatorOf } from "./cells.ts";
import { type ColumnData, type ColumnDefinition, Input, Output } from "./columns.ts";
import type { ColumnRecord, DecisionTableJson, RuleRecord } from "./decision-table-json.ts";
import { getOperatorsForColumnType, notApplicable } from "./operators.ts";
import { anyValue, isJuel } from "./value-rules.ts";

export type TableProperties = Omit<DecisionTableJson, "inputExpressions" | "outputExpressions" | "rules">;

/** A decision table in memory. An index that is out of range makes an operation do nothing. */
export class Model {
  readonly properties: TableProperties;
  readonly inputs: Input[];
  readonly outputs: Output[];
  readonly rules: RuleRecord[];
  /** The operator and value column of each input, then the outputs. Replaced whenever a column changes. */
  columnDefinitions: readonly ColumnDefinition[] = [];

  /** Copies `json`. Throws unless it is a decision table. */
  constructor(json: DecisionTableJson) {
    if (!isDecisionTable(json))
      throw new TypeError(
        "A decision table needs lists of columns in inputExpressions and outputExpressions, each with an id of its own.",
      );
    const { inputExpressions, outputExpressions, rules, ...properties } = copyJson(json);
    this.properties = properties;
    this.inputs = inputExpressions.map((record) => new Input(record));
    this.outputs = outputExpressions.map((record) => new Output(record));
    this.rules = rules ?? [];
    this.updateColumnDefinition();
  }

  /** The rows of the grid. A table without rules shows one that isn't in `rules`. */
  getTableRowData(): readonly RuleRecord[] {
    return this.rules.length > 0 ? this.rules : [this.getDefaultRow()];
  }

  getDefaultRow(): RuleRecord {
    return Object.fromEntries([
      ...this.inputs.flatMap((input) => Object.entries(defaultCells(input))),
      ...this.outputs.map(({ valueKey }) => [valueKey, anyValue]),
    ]);
  }

  /** The cells of a new rule, in column order. */
  addDefaultRow(): string[] {
    return [...this.inputs, ...this.outputs].flatMap((column) => column.getDefaultData());
  }

  updateColumnDefinition(): void {
    this.columnDefinitions = [...this.inputs, ...this.outputs].flatMap((column) =>
      column.getColumnDefinition(),
    );
  }

  createNewInput(index: number, record: ColumnRecord): void {
    this.#insertColumn(this.inputs, index, new Input(record));
  }

  createNewOutput(index: number, record: ColumnRecord): void {
    this.#insertColumn(this.outputs, index, new Output(record));
  }

  /** If an input's type changes, the operators that the new type lacks are reset. */
  editColumn(column: Input | Output, data: ColumnData): void {
    const previousType = column.type;
    column.updateColumnDefinition(data);
    this.updateColumnDefinition();
    if (column.columnType === "output" || column.type === previousType) return;
    const kept = [notApplicable, ...getOperatorsForColumnType(column.type)];
    for (const rule of this.rules) {
      if (kept.includes(operatorOf(rule, column))) continue;
      rule[column.operatorKey] = column.defaultOperator;
      if (isOperatorDisabled(rule, column)) rule[column.operatorKey] = notApplicable;
    }
  }

  moveInput(from: number, to: number): void {
    move(this.inputs, from, to);
    this.updateColumnDefinition();
  }

  moveOutput(from: number, to: number): void {
    move(this.outputs, from, to);
    this.updateColumnDefinition();
  }

  /** The only input stays. */
  removeInput(index: number): void {
    this.#removeColumn(this.inputs, index);
  }

  /** The only output stays. */
  removeOutput(index: number): void {
    this.#removeColumn(this.outputs, index);
  }

  moveRule(from: number, to: number): void {
    move(this.rules, from, to);
  }

  removeRule(index: number): void {
    if (inRange(index, 0, this.rules.length - 1)) this.rules.splice(index, 1);
  }

  /** Stores a cell's value, and updates the language mark of a value cell. */
  modifyRowData(row: number, key: string, _oldValue: string | null, newValue: string): void {
    const rule = this.rules[row];
    if (!rule) return;
    rule[key] = newValue;
    const column = this.columnDefinitions.find(({ ref }) => ref.valueKey === key)?.ref;
    if (!column) return;
    if (isJuel(newValue)) rule[column.languageKey] = "JUEL";
    else if (rule[column.languageKey] !== "FEEL") rule[column.languageKey] = "";
  }

  /** Stores "-- NA --" for each operator that doesn't apply to its value. */
  normalizeOperators(): void {
    for (const input of this.inputs)
      for (const rule of this.rules)
        if (isOperatorDisabled(rule, input)) rule[input.operatorKey] = notApplicable;
  }

  /** A copy, which later edits don't change. */
  getJson(): DecisionTableJson {
    const { id, version, name, key, category, description, namespace, hitIndicator, collectOperator } =
      this.properties;
    return copyJson({
      ...{ id, version, name, key, category, description, namespace, hitIndicator, collectOperator },
      inputExpressions: this.inputs.map((input) => input.getJson()),
      outputExpressions: this.outputs.map((output) => output.getJson()),
      rules: this.rules,
    });
  }

  #insertColumn<Column extends Input | Output>(columns: Column[], index: number, column: Column): void {
    columns.splice(index, 0, column);
    this.updateColumnDefinition();
    const cells = defaultCells(column);
    for (const rule of this.rules) Object.assign(rule, cells);
  }

  #removeColumn(columns: (Input | Output)[], index: number): void {
    const column = columns[index];
    if (!column || columns.length === 1) return;
    for (const { key } of column.getColumnDefinition()) for (const rule of this.rules) delete rule[key];
    columns.splice(index, 1);
    this.updateColumnDefinition();
  }
}

/** Whether a `Model` can be built from the value. */
export function isDecisionTable(value: unknown): value is DecisionTableJson {
  const { inputExpressions, outputExpressions, rules } = readRecord(value);
  return (
    isListOf(inputExpressions, isColumn) &&
    isListOf(outputExpressions, isColumn) &&
    hasOwnIds([...readList(inputExpressions), ...readList(outputExpressions)]) &&
    isListOf(rules ?? [], isRecord)
  );
}

/** Columns with the same id would share their cells. */
function hasOwnIds(columns: readonly unknown[]): boolean {
  const ids = columns.map((column) => readText(readRecord(column).id));
  return !ids.includes("") && new Set(ids).size === ids.length;
}

const isListOf = (list: unknown, isItem: (item: unknown) => boolean): boolean =>
  Array.isArray(list) && list.every(isItem);

/** Stored columns may lack fields, and have the empty text for no `entries`. */
const isColumn = (column: unknown): boolean =>
  isRecord(column) && typeof (column.label ?? "") !== "object" && Array.isArray(column.entries || []);

/** Both bounds are included. */
const inRange = (value: number, minimum: number, maximum: number): boolean =>
  value >= minimum && value <= maximum;

const defaultCells = (column: Input | Output): RuleRecord => ({
  ...(column.columnType === "input" && { [column.operatorKey]: column.defaultOperator }),
  [column.valueKey]: "",
  [column.languageKey]: "",
});

function move(list: unknown[], from: number, to: number): void {
  if (inRange(from, 0, list.length - 1) && inRange(to, 0, list.length - 1))
    list.splice(to, 0, ...list.splice(from, 1));
}

import type { ColumnRecord } from "./decision-table-json.ts";
import { getOperatorsForColumnType } from "./operators.ts";
import { anyValue, DATE_FORMAT, DATE_TIME_FORMAT } from "./value-rules.ts";

export type ColumnType = "input" | "output";

/** The result of the column dialog. */
export interface ColumnData {
  readonly columnLabel: string;
  readonly variableName: string;
  readonly variableType: string;
  /** Absent for a type without allowed values. The empty text if the column had none and none were entered. */
  readonly allowedValues?: string[] | "";
}

/** One column of the grid. An input has two, an output one. */
export interface ColumnDefinition {
  /** The rule key of its cells. */
  readonly key: string;
  readonly expressionType: "input-operator" | "input-expression" | "output-expression";
  readonly ref: Input | Output;
  /** In pixels. */
  readonly width: number;
  /** Makes the cells dropdowns. */
  readonly choices?: readonly string[];
  /** Gives the cells a date picker. */
  readonly dateFormat?: string;
}

/** What inputs and outputs share: a variable with a label, a type and allowed values. */
abstract class Column implements ColumnRecord {
  readonly id: string;
  readonly variableType: unknown;
  type: string;
  variableId: string | null;
  entries: string[] | null;
  label: string;

  constructor(record: ColumnRecord) {
    this.id = record.id;
    this.type = record.type;
    this.variableId = record.variableId;
    this.variableType = record.variableType;
    this.entries = record.entries;
    this.label = record.label;
  }

  get languageKey(): string {
    return `${this.id}_expressionLanguage`;
  }

  updateColumnDefinition(data: ColumnData): void {
    Object.assign(this, columnFields(data));
  }

  getJson(): ColumnRecord {
    const { id, type, variableId, variableType, entries, label } = this;
    return { id, type, variableId, variableType, entries, label };
  }
}

export class Input extends Column {
  readonly columnType = "input";
  readonly operatorKey = `${this.id}_operator`;
  readonly valueKey = `${this.id}_expression`;

  /** A JSON input has no operators. */
  get defaultOperator(): string {
    return this.type === "json" ? "" : "==";
  }

  getColumnDefinition(): ColumnDefinition[] {
    const choices = getOperatorsForColumnType(this.type);
    return [
      { key: this.operatorKey, expressionType: "input-operator", ref: this, width: 120, choices },
      { key: this.valueKey, expressionType: "input-expression", ref: this, width: 240, ...valueEditor(this) },
    ];
  }

  /** The cells in a new rule. */
  getDefaultData(): string[] {
    return [this.defaultOperator, ""];
  }
}

export class Output extends Column {
  readonly columnType = "output";
  readonly valueKey = this.id;

  getColumnDefinition(): ColumnDefinition[] {
    return [
      {
        key: this.valueKey,
        expressionType: "output-expression",
        ref: this,
        width: 360,
        ...valueEditor(this),
      },
    ];
  }

  /** The cell in a new rule. */
  getDefaultData(): string[] {
    return [""];
  }
}

/** The fields of a column record that the column dialog sets. */
export const columnFields = ({ variableName, variableType, columnLabel, allowedValues }: ColumnData) => ({
  variableId: variableName,
  type: variableType,
  label: columnLabel,
  entries: allowedValues?.length ? [...allowedValues] : null,
});

function valueEditor({ type, entries }: ColumnRecord): Pick<ColumnDefinition, "choices" | "dateFormat"> {
  if (entries?.length) return { choices: [...entries.map(String), anyValue] };
  if (type === "boolean") return { choices: ["true", "false", anyValue] };
  if (type === "date") return { dateFormat: DATE_FORMAT };
  return type === "dateTime" ? { dateFormat: DATE_TIME_FORMAT } : {};
}

/** A column as it is stored. */
export interface ColumnRecord {
  /** Unique among all columns; the keys of a rule are formed from it. */
  id: string;
  /** "string", "number", "boolean", "date", "dateTime", "json" or "duration"; for inputs also "collection". */
  type: string;
  variableId: string | null;
  /** Carried unchanged. */
  variableType?: unknown;
  /** The allowed values. */
  entries: string[] | null;
  label: string;
}

/**
 * The cells of a rule: `<id>_operator` and `<id>_expression` for each input, `<id>` for each output, and for
 * both `<id>_expressionLanguage`, which is empty, "JUEL" or "FEEL".
 */
export type RuleRecord = Record<string, string>;

/** A decision table as the host and the decision service exchange it. */
export interface DecisionTableJson {
  id: string;
  version: number;
  /** The display name. */
  name: string;
  key: string;
  category?: string;
  description: string;
  namespace: string;
  hitIndicator: string;
  /** Only with the hit policy "COLLECT". */
  collectOperator?: string;
  inputExpressions: ColumnRecord[];
  outputExpressions: ColumnRecord[];
  rules: RuleRecord[];
}

/** A new table with one input, one output and one rule. */
export function getDefaultDecisionModel(): DecisionTableJson {
  const column = (id: string) => ({
    id,
    type: "string",
    variableId: null,
    variableType: null,
    entries: null,
    label: "",
  });
  return {
    id: "",
    version: 1,
    name: "",
    key: "",
    description: "",
    namespace: "",
    hitIndicator: "",
    inputExpressions: [column("1")],
    outputExpressions: [column("2")],
    rules: [
      {
        "1_operator": "==",
        "1_expression": "",
        "1_expressionLanguage": "",
        2: "",
        "2_expressionLanguage": "",
      },
    ],
  };
}

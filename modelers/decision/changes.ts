import type { ColumnData } from "./model/columns.ts";
import type { ColumnRecord } from "./model/decision-table-json.ts";

/** The old value is null in a new rule. */
export type CellChange = readonly [row: number, key: string, oldValue: string | null, newValue: string];

export type PropertyName = "key" | "name" | "category" | "namespace" | "description";

interface Move {
  readonly from: number;
  readonly to: number;
}

/** The detail of the `change` event. Hosts match the names exactly, "outputDleted" and "Hitpolicy" included. */
export type DecisionChange =
  | { readonly change: "rules"; readonly values: readonly CellChange[] }
  | { readonly change: "addedNewRule" | "ruleDeleted" | "inputDeleted" | "outputDleted"; readonly at: number }
  | ({ readonly change: "ruleMoved" | "inputMoved" } & Move)
  | { readonly change: "outputMoved"; readonly value: Move }
  | { readonly change: "newInput" | "newOutput"; readonly at: number; readonly value: ColumnRecord }
  | {
      readonly change: "inputDefChanged" | "outputDefChanged";
      /** `index` counts grid columns, of which an input has two. */
      readonly value: { readonly index: number; readonly modifiedData: ColumnData };
    }
  | { readonly change: PropertyName | "Hitpolicy"; readonly value: string };

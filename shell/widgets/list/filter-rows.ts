import type { FilterRow, HeadCell } from "./head-cell.ts";

type FilterCell = Pick<HeadCell, "id" | "jsonPrefix" | "boolean">;

const partsOf = (text: string, position: number): string => text.split("|")[position] ?? "";

/**
 * The filter rows of a column from what its filter dialog holds: operators, values and functions of all alternatives,
 * each joined by "|". A list takes one row with all of them. A custom search, which passes the positions of the
 * filters being edited, takes one row an alternative, so that it can put each back in its place.
 */
export function buildFilterRows(
  cell: FilterCell,
  operators: string,
  values: string,
  functions: string,
  position: number | string,
  apply: (rows: FilterRow[]) => void,
  close: () => void,
): void {
  const alternatives = operators.split("|");
  const own = { column: cell.id, jsonPrefix: cell.jsonPrefix ?? "" };
  const index = typeof position === "number" ? position : Number.parseInt(position, 10);
  if (alternatives.length === 1) {
    const filter = values === "" && cell.boolean ? "false" : values;
    const combined = { ...own, operator: operators, filter, fieldFunction: functions, index };
    apply(typeof position === "string" ? [] : [combined]);
    close();
    return;
  }

  const positions =
    typeof position === "string" ? position.split("|") : position > -1 ? [String(position)] : [];
  const inBrackets =
    typeof position === "string" ? positions.length < alternatives.length : positions.length > 0;
  const taken: { operator: string; filter: string; fieldFunction: string }[] = [];
  const rows = alternatives.map((alternative, place): FilterRow => {
    const operator = alternative.replace(/^(and|or)_/, "");
    const bracket = place === 0 ? "(" : place === alternatives.length - 1 ? ")" : "";
    const origin = {
      index: Number.parseInt(positions[place] ?? "-1", 10),
      brackets: inBrackets ? bracket : null,
    } as const;
    if (operator === "") return { ...own, operator, filter: "", fieldFunction: "", ...origin };
    const filter = partsOf(values, place);
    const fieldFunction = partsOf(functions, place);
    const joinOp = taken.length > 0 && alternative.startsWith("or_") ? "or" : "and";
    if (filter !== "") {
      taken.push({ operator: taken.length === 0 ? operator : alternative, filter, fieldFunction });
    }
    return { ...own, operator, filter, fieldFunction, ...origin, joinOp };
  });
  const joined = (key: "operator" | "filter" | "fieldFunction") => taken.map((one) => one[key]).join("|");
  const combined = {
    ...own,
    operator: joined("operator"),
    filter: joined("filter"),
    fieldFunction: joined("fieldFunction"),
    index,
  };
  apply(positions.length > 0 ? rows : [combined]);
  close();
}

import { type FilterRow, type HeadCell, rowValues } from "#shell/widgets";
import { cmsCondition } from "./condition.ts";

type FilterCell = Omit<HeadCell, "renderItem">;

interface Alternative {
  join: string;
  operator: string;
}

/** The first alternative is a bare operator, the others carry how they join: "and_lt". */
const alternativesOf = (row: FilterRow): Alternative[] =>
  row.operator.split("|").map((text, position) => {
    const [join = "", operator = ""] = position === 0 ? ["", text] : text.split("_");
    return { join, operator };
  });

function attributeName({ column, jsonPrefix = "" }: FilterRow, fieldFunction: string): string {
  const [place, trait] = jsonPrefix.split(".");
  const attribute = place === "traits" ? `traits.${trait}.${column}` : column;
  return fieldFunction ? `${fieldFunction}(${attribute})` : attribute;
}

function rowExpression(row: FilterRow, cell: FilterCell): string {
  const alternatives = alternativesOf(row);
  const values = rowValues(row);
  const functions = (row.fieldFunction ?? "").split("|");
  let expression = "";
  alternatives.forEach(({ join, operator }, position) => {
    if (operator === "") return;
    const attribute = attributeName(row, functions[position] ?? "");
    const condition = (value: string) => cmsCondition(attribute, operator, value, cell);
    const ticked = cell.filterType === "checkBox" ? row.filter.split("|") : [];
    if (ticked.length > 1) {
      expression += `${expression && " and "}(${ticked.map(condition).join(" or ")})`;
      return;
    }
    expression += (expression && ` ${join} `) + condition(values[position] ?? "");
  });
  return expression && alternatives.length > 1 ? `(${expression})` : expression;
}

/** The filter rows of a list as the content service reads them in the query parameter `filter`; "" without any. */
export function buildCmsFilterExpression(
  filterRows: readonly FilterRow[],
  headCells: readonly FilterCell[],
): string {
  return filterRows
    .map((row) => {
      const cell = headCells.find(
        ({ id, jsonPrefix }) => id === row.column && (jsonPrefix || "") === (row.jsonPrefix || ""),
      );
      return cell ? rowExpression(row, cell) : "";
    })
    .filter((expression) => expression !== "")
    .join(" and ");
}

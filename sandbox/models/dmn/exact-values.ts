import type { Element } from "dmn-moddle";
import { type Fields, isFields } from "#sandbox/kernel";
import { entriesText, inputCell, inputText, outputCell, outputText } from "./cells.ts";
import { blankCell, type Cell, type Column, isBlank, juelText } from "./table.ts";

/*
 * DMN has no place for a column's id, nor for all that a cell can hold. Attributes keep both. Another program may have
 * changed an entry since, so its attribute counts only while the two say the same.
 */

const kinds = {
  input: { write: inputText, read: inputCell },
  output: { write: outputText, read: outputCell },
};

export type ColumnKind = keyof typeof kinds;

export const columnAttribute = ({ id, label, entries }: Column) => ({
  "lumetry:column": JSON.stringify({ id, label, entries }),
});

/** @param allowed the text of the column's allowed values */
export function exactColumn({ $attrs }: Element, type: string, allowed: string): Partial<Column> {
  const { id, label, entries } = parsed($attrs["lumetry:column"]);
  const values = Array.isArray(entries) ? entries.map(String) : [];
  const isSame = says(allowed, () => entriesText({ variable: "", label: "", type, entries: values }));
  return {
    ...(typeof id === "string" && { id }),
    ...(typeof label === "string" && { label }),
    ...(isSame && { entries: values }),
  };
}

/** The entry's text, and the cell itself if an import would read another one. */
export function cellEntry(kind: ColumnKind, column: Column, cell: Cell) {
  const { write, read } = kinds[kind];
  const text = write(column, cell);
  const found =
    cell.language === "JUEL"
      ? { ...cell, text: juelText(text) }
      : { ...read(column, text), ...(kind === "output" && { operator: cell.operator }) };
  const isExact =
    isBlank(cell) || (Object.keys(blankCell) as (keyof Cell)[]).every((key) => found[key] === cell[key]);
  return { text, ...(!isExact && { "lumetry:cell": JSON.stringify(cell) }) };
}

export function exactCell(kind: ColumnKind, column: Column, entry: Element | undefined, text: string) {
  const { operator, text: own, language } = parsed(entry?.$attrs["lumetry:cell"]);
  if (typeof operator !== "string" || typeof own !== "string") return undefined;
  const mark = language === "FEEL" || language === "JUEL" ? language : "";
  const cell: Cell = { operator, text: own, language: mark };
  return says(text, () => kinds[kind].write(column, cell)) ? cell : undefined;
}

function parsed(text = ""): Fields {
  try {
    const value: unknown = JSON.parse(text);
    return isFields(value) ? value : {};
  } catch {
    return {};
  }
}

function says(text: string, write: () => string): boolean {
  try {
    return write() === text;
  } catch {
    return false;
  }
}

/** A new table holds its columns; in a design they are controls of their own that name the table as parent. */

import type { DesignControl } from "../record/design-control.ts";
import type { LocalizationObject } from "../record/form-definition.ts";

/** The texts of controls by locale and control id. */
export type DesignLocalizations = Record<string, Record<string, LocalizationObject>>;

const deleteColumnSuffix = "_delete_column_action";

/** The title of a delete column by language. Forms store it, so it doesn't follow the interface's language. */
const deleteTexts: Record<string, string> = {
  cs: "Odstranit",
  da: "Slet",
  de: "Löschen",
  es: "Eliminar",
  fi: "Poista",
  fr: "Supprimer",
  it: "Elimina",
  ja: "削除",
  ko: "삭제",
  nb: "Slett",
  nl: "Verwijderen",
  pl: "Usuń",
  pt: "Excluir",
  sv: "Ta bort",
  tr: "Sil",
};

export const getDeleteColumnId = (tableId: string): string => tableId + deleteColumnSuffix;

export const isDeleteColumn = (control: DesignControl): boolean => control.id.endsWith(deleteColumnSuffix);

/** Takes the columns out of a table: each after its own columns, the delete column last. */
export function extractColumns({ id, runtime: { table } }: DesignControl): DesignControl[] {
  if (!Array.isArray(table?.columns)) return [];
  const columns = table.columns
    .splice(0)
    .sort((a, b) => Number(isDeleteColumn(a)) - Number(isDeleteColumn(b)));
  return columns.flatMap((column, panelIndex) => {
    Object.assign(column.runtime, { parentId: id, panelIndex });
    return [...extractColumns(column), column];
  });
}

export function setLocalizationsForDeleteColumn(
  localizations: DesignLocalizations,
  supportedLocales: readonly string[],
  tableId: string,
): void {
  for (const locale of supportedLocales) {
    const text = deleteTexts[locale.replace(/-.*/, "")] ?? "Delete";
    localizations[locale] = { ...localizations[locale], [getDeleteColumnId(tableId)]: { label: { text } } };
  }
}

import { formatDay } from "#base/date";
import { listText } from "#base/intl";
import { memberOf } from "#base/json";
import { writeDigits } from "#base/number";
import { type ContentObject, ObjectName, principalName, readPrincipal } from "#content/objects";
import { cellText, cellValue, type HeadCell } from "#shell/widgets";
import { useFolderNames } from "../browser/folder-names.ts";
import { folderColumn, headCell, type SearchColumn, usualColumns } from "./query/index.ts";

/** The values of an attribute in all instances of a trait. */
const valuesOfTrait = ({ traits }: ContentObject, { trait, id }: SearchColumn): unknown[] =>
  Object.values(traits[trait] ?? {}).flatMap((instance) => memberOf(instance, id) ?? []);

function FolderCell({ id }: { id: string }) {
  return useFolderNames((names) => names[id]);
}

const texts: Record<string, (value: unknown) => string> = {
  user: (value) => principalName(readPrincipal(value)),
  localdate: (value) => formatDay(value),
  integer: (value) => writeDigits(String(value)),
};

/** What a cell says where the list's own way of writing values doesn't fit. */
function drawCell(
  column: SearchColumn,
  cell: Omit<HeadCell, "renderItem">,
): HeadCell<ContentObject>["renderItem"] {
  if (column.system && column.id === "name") return (object) => <ObjectName object={object} />;
  if (column.id === folderColumn.id) return (object) => <FolderCell id={object.parent_folder_id} />;
  const text = texts[column.type];
  const isOfAnyInstance = column.trait !== "" && column.traitInstance === "";
  if (!isOfAnyInstance && !text) return undefined;
  return (object) => {
    const all = isOfAnyInstance ? valuesOfTrait(object, column) : [cellValue(object, cell)].flat();
    const values = all.filter((value) => value !== null && value !== undefined);
    return text ? listText(values.map(text)) : cellText({ [cell.id]: values }, { ...cell, jsonPrefix: "" });
  };
}

/** Whether the user has added, removed or moved columns. */
export const areChosen = (columns: readonly SearchColumn[]): boolean =>
  columns.map(({ id }) => id).join() !== usualColumns.map(({ id }) => id).join();

/** The columns of the result list. */
export const resultColumns = (
  columns: readonly SearchColumn[],
  ftSearch: boolean,
): HeadCell<ContentObject>[] =>
  columns.map((column) => {
    const cell = headCell(column, ftSearch);
    return {
      ...cell,
      code: cell.id === "id" || cell.id === "type",
      renderItem: drawCell(column, cell),
    };
  });

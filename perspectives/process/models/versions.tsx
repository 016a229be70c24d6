/*
 * Lists one model's versions in a table, highest version first and 100 to a page. The caller
 * supplies the row actions and gets the list's reload for them, to be called after a deletion so
 * that deleted rows don't stay in view.
 */
import { type HeadCell, ListTable, type RowAction, useList } from "#shell/widgets";
import type { ModelKind, ModelVersion } from "./model-kind.ts";
import { readVersions } from "./model-requests.ts";

const columns: HeadCell<ModelVersion>[] = [
  { id: "version", label: "Version", sorting: true },
  { id: "name", label: "Name" },
];

interface VersionsProps {
  kind: ModelKind;
  modelKey: string;
  /** @param onDeleted called after versions were deleted */
  actions(onDeleted: () => void): readonly RowAction<ModelVersion>[];
}

/** The versions of one model, the latest first. */
export function Versions({ kind, modelKey, actions }: VersionsProps) {
  const list = useList<ModelVersion>({
    sort: "version",
    order: "desc",
    rowsPerPage: 100,
    // The table's query is passed on, so readVersions has to apply the sorting and paging.
    load: (query) => readVersions(kind, modelKey, query),
  });
  return (
    <ListTable
      list={list}
      headCells={columns}
      actions={actions(list.reload)}
      names={{ one: "version", many: "versions" }}
      icon={kind.icon}
      plain
    />
  );
}

import { Box, Typography } from "@mui/material";
import {
  ListMagnifyingGlassIcon,
  TreeStructureIcon,
  WarningCircleIcon,
  WarningIcon,
} from "@phosphor-icons/react";
import type { ComponentProps } from "react";
import { success } from "#base/result";
import { JsonViewer } from "#shell/json";
import { createList, type HeadCell, type ListAction, ListTable, Tag, type TagTone } from "#shell/widgets";
import type { MigrationItem, MigrationState } from "./engine/index.ts";
import { currentMigration, useRefresh } from "./migration-store.ts";
import { neverCopied } from "./options-dialog.tsx";
import { pageOf } from "./page-of.ts";
import { depthOf, flattenTree, nodeLabel } from "./tree-rows.ts";
import { showCalls } from "./view-store.ts";

const tones: Record<MigrationItem["status"], TagTone> = {
  PENDING: "neutral",
  READ: "here",
  CREATED: "done",
  ERROR: "failed",
};

const itemColumns: HeadCell<MigrationItem>[] = [
  {
    id: "name",
    label: "Name",
    renderItem: (item) => `${"= ".repeat(depthOf(item))}> ${item.name || item.objectId}`,
  },
  { id: "type", label: "Type", code: true, secondary: true },
  { id: "category", label: "Category", maxWidth: 112 },
  {
    id: "status",
    label: "Status",
    renderItem: ({ status, skipped, hasWarning }) => (
      <span style={{ display: "flex", gap: 4 }}>
        <Tag tone={tones[status]}>{status}</Tag>
        {skipped && <Tag>Skipped</Tag>}
        {hasWarning && <Tag tone="warn">Warning</Tag>}
      </span>
    ),
  },
];

const whatColumns: HeadCell<MigrationItem>[] = [
  { id: "name", label: "Name", maxWidth: 280, renderItem: nodeLabel },
  { id: "category", label: "Category", maxWidth: 112, secondary: true },
];

const failureColumns: HeadCell<MigrationItem>[] = [...whatColumns, { id: "failure", label: "Reason" }];

const warningColumns: HeadCell<MigrationItem>[] = [
  ...whatColumns,
  { id: "warnings", label: "Warning", renderItem: ({ warnings }) => warnings?.join(" · ") },
];

const actions: ListAction<MigrationItem>[] = [
  {
    id: "apiCalls",
    label: "ApiCalls",
    icon: ListMagnifyingGlassIcon,
    place: "row",
    opens: true,
    run(item) {
      console.log(item);
      showCalls(item.indent);
    },
  },
];

function itemList(
  isListed: (item: MigrationItem) => boolean,
  table: Omit<ComponentProps<typeof ListTable<MigrationItem, undefined>>, "list">,
) {
  const list = createList<MigrationItem>({
    rowKey: "indent",
    rowsPerPage: 25,
    load: async (query) =>
      success(pageOf(flattenTree(currentMigration().items, () => true).filter(isListed), query)),
  });
  return {
    count: ({ objectsArray }: MigrationState) => objectsArray.filter(isListed).length,
    List() {
      useRefresh(list.reload);
      return <ListTable {...table} list={list} actions={actions} rowCollapseChildren={itemLog} />;
    },
  };
}

const note = (text: string) => <Typography sx={{ py: 1, color: "soft" }}>{text}</Typography>;

/** All items in the order of the tree. */
export const allItems = itemList(() => true, {
  headCells: itemColumns,
  names: { one: "item", many: "items" },
  icon: TreeStructureIcon,
  emptyHint: "Choose the source folder, connect to the destination and start.",
});

export const failedItems = itemList(({ status }) => status === "ERROR", {
  headCells: failureColumns,
  names: { one: "failure", many: "failures" },
  icon: WarningCircleIcon,
  toolbar: note("Continuing the run tries failed items again."),
});

/** The items whose copies lack something. */
export const warnedItems = itemList(({ hasWarning }) => hasWarning === true, {
  headCells: warningColumns,
  names: { one: "warning", many: "warnings" },
  icon: WarningIcon,
  toolbar: note(neverCopied),
});

const itemLog = ({ log, createPayload }: MigrationItem) => (
  <>
    <Typography component="h3" sx={{ fontWeight: 600 }}>
      Log
    </Typography>
    <Box sx={{ mb: 1, whiteSpace: "pre-wrap", overflowWrap: "anywhere", userSelect: "text" }}>
      {log.join("\n")}
    </Box>
    {createPayload && <JsonViewer jsonValue={createPayload} />}
  </>
);

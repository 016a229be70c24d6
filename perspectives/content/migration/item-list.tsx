import { Box, Typography } from "@mui/material";
import { ListMagnifyingGlassIcon, TreeStructureIcon, WarningCircleIcon } from "@phosphor-icons/react";
import { success } from "#base/result";
import { JsonViewer } from "#shell/json";
import { createList, type HeadCell, type ListAction, ListTable, Tag, type TagTone } from "#shell/widgets";
import type { MigrationItem } from "./engine/index.ts";
import { currentMigration, useRefresh } from "./migration-store.ts";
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

const failureColumns: HeadCell<MigrationItem>[] = [
  { id: "name", label: "Name", maxWidth: 280, renderItem: nodeLabel },
  { id: "category", label: "Category", maxWidth: 112, secondary: true },
  { id: "failure", label: "Reason" },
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

const listOf = (isListed: (item: MigrationItem) => boolean) =>
  createList<MigrationItem>({
    rowKey: "indent",
    rowsPerPage: 25,
    load: async (query) =>
      success(pageOf(flattenTree(currentMigration().items, () => true).filter(isListed), query)),
  });

const allItems = listOf(() => true);
const failedItems = listOf(({ status }) => status === "ERROR");

/** All items in the order of the tree. */
export function Items() {
  useRefresh(allItems.reload);
  return (
    <ListTable
      list={allItems}
      headCells={itemColumns}
      actions={actions}
      names={{ one: "item", many: "items" }}
      icon={TreeStructureIcon}
      emptyHint="Choose the source folder, connect to the destination and start."
      rowCollapseChildren={itemLog}
    />
  );
}

/** The failed items with their reasons. */
export function Failures() {
  useRefresh(failedItems.reload);
  return (
    <ListTable
      list={failedItems}
      headCells={failureColumns}
      actions={actions}
      names={{ one: "failure", many: "failures" }}
      icon={WarningCircleIcon}
      toolbar={<Typography sx={{ color: "soft" }}>Continuing the run tries failed items again.</Typography>}
      rowCollapseChildren={itemLog}
    />
  );
}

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

/*
 * Lists the calls that a migration has made, with filters, durations and the raw exchange of each
 * call. The view store's selected key is the list's scope, and `callsOf` uses it to pick the calls
 * of one item or, when it is empty, of the whole run. The calls are already in memory, so a load
 * only filters them and cuts out a page. The list lives at module level and keeps its state while
 * `Calls` is not on screen.
 */
import { Box, Button, Typography } from "@mui/material";
import { ArrowsLeftRightIcon, XIcon } from "@phosphor-icons/react";
import { useEffect } from "react";
import { formatDuration } from "#base/date";
import { success } from "#base/result";
import { statusText } from "#shell/drawer";
import { JsonViewer } from "#shell/json";
import { createList, type FilterRow, type HeadCell, ListTable, NameValueRow, Tag } from "#shell/widgets";
import { type CallFilter, filterMigrationCalls, type MigrationCall, ServiceList } from "./engine/index.ts";
import { currentMigration, useMigration, useRefresh } from "./migration-store.ts";
import { pageOf } from "./page-of.ts";
import { nodeLabel } from "./tree-rows.ts";
import { showCalls, useView } from "./view-store.ts";

/**
 * `as const` keeps "checkBox" a literal type; as a plain string it would not fit the column's
 * type.
 */
const ticked = (choices: { val: string; label: string }[]) =>
  ({ filter: true, filterType: "checkBox", filterValues: choices }) as const;

/**
 * The ids `method`, `repository` and `service` are also what `toCallFilter` looks for, so a
 * renamed column would lose its filter without an error.
 */
const columns: HeadCell<MigrationCall>[] = [
  { id: "url", label: "Path", code: true },
  {
    id: "method",
    label: "Method",
    maxWidth: 92,
    renderItem: ({ method }) => method.toUpperCase(),
    ...ticked(["get", "post", "put", "patch", "delete"].map((val) => ({ val, label: val.toUpperCase() }))),
  },
  {
    id: "repository",
    label: "Side",
    maxWidth: 96,
    filter: true,
    filterValues: ["source", "destination"].map((val) => ({ val, label: val })),
  },
  {
    id: "service",
    label: "Service",
    maxWidth: 96,
    ...ticked(ServiceList.map(({ name, display }) => ({ val: name, label: display }))),
  },
  {
    id: "statusCode",
    label: "Status",
    maxWidth: 72,
    renderItem: (call) => <Tag tone={call.status === "ERROR" ? "failed" : "neutral"}>{statusText(call)}</Tag>,
  },
  {
    id: "apiTime",
    label: "Time",
    numeric: true,
    secondary: true,
    renderItem: ({ apiTime }) => formatDuration(apiTime),
  },
];

/**
 * Translates the table's filter rows into the filter of the engine. With no rows it is disabled.
 */
function toCallFilter(filters: readonly FilterRow[]): CallFilter {
  // Ticked values arrive joined in one string: "get|post" for the column `method` becomes ["get",
  // "post"]. A column without a filter gives an empty list.
  const valuesOf = (id: string) =>
    filters.filter(({ column }) => column === id).flatMap(({ filter }) => filter.split("|"));
  // Only one side can be chosen. No value, or an unknown one, means both.
  const [side] = valuesOf("repository");
  return {
    enabled: filters.length > 0,
    services: valuesOf("service"),
    methods: valuesOf("method"),
    repository: side === "source" || side === "destination" ? side : "both",
  };
}

/**
 * Fetches the current state at every call instead of holding on to it, so a reload sees the calls
 * made since.
 */
const callsOf = (filters: readonly FilterRow[], key: string) =>
  filterMigrationCalls(currentMigration().state, toCallFilter(filters), key);

/** The scope is the key of the selected item. */
const list = createList<MigrationCall, string>({
  scope: "",
  rowsPerPage: 25,
  load: async (query) => success(pageOf(callsOf(query.filters, query.scope).calls, query)),
});

/** The calls of the run, or of the item that is selected in the tree. */
export function Calls() {
  const { items } = useMigration().migration;
  const key = useView(({ selectedKey }) => selectedKey);
  useRefresh(list.reload);
  // The scope follows the selection. The check avoids a needless change when the list, which
  // outlives this component, already has the key, for instance on coming back to the same item.
  useEffect(() => {
    if (list.state().scope !== key) list.change({ scope: key });
  }, [key]);
  // Without a matching item the heading says "All calls" and the button to show all is left out.
  // The total passes no filters on purpose: it is the time of the whole scope, whatever the
  // columns are filtered by.
  const item = items.withKey(key);
  return (
    <ListTable
      list={list}
      headCells={columns}
      names={{ one: "call", many: "calls" }}
      icon={ArrowsLeftRightIcon}
      rowCollapseChildren={callDetails}
      toolbar={
        <Box sx={{ display: "flex", alignItems: "center", gap: "12px" }}>
          <Typography noWrap>
            {item ? `Calls of ${nodeLabel(item)}` : "All calls"}: {formatDuration(callsOf([], key).totalTime)}
          </Typography>
          {item && (
            <Button startIcon={<XIcon size={14} />} onClick={() => showCalls("")}>
              Show all
            </Button>
          )}
        </Box>
      }
    />
  );
}

/**
 * Defined after `Calls` uses it, which works because `Calls` runs only when rendered, after the
 * module has been evaluated.
 */
const callDetails = ({ origUrl, header, data, response }: MigrationCall) => (
  <>
    <NameValueRow inName="URL" inValue={origUrl} />
    <JsonViewer jsonValue={{ header, data, response }} />
  </>
);

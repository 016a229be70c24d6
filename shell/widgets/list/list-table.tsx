import { styled } from "@mui/material";
import {
  ArrowClockwiseIcon,
  FunnelSimpleIcon,
  type Icon,
  WarningCircleIcon,
  XIcon,
} from "@phosphor-icons/react";
import { type KeyboardEvent, type MouseEvent, type ReactNode, useEffect, useState } from "react";
import { useAppContext } from "#shell/context";
import { tokens } from "#shell/theme";
import { runRowAction } from "./action-button.tsx";
import { layoutColumns } from "./column-layout.ts";
import { FilterChips } from "./filter-chips.tsx";
import { FilterPopover } from "./filter-popover.tsx";
import type { FilterRow, HeadCell } from "./head-cell.ts";
import { type ListAction, rowActions, toolbarActions } from "./list-action.ts";
import { ListHead } from "./list-head.tsx";
import { ListMessage } from "./list-message.tsx";
import { ListRow } from "./list-row.tsx";
import type { List } from "./list-store.ts";
import { ListToolbar } from "./list-toolbar.tsx";
import { CountPagingFooter, LinkPagingFooter } from "./paging-footer.tsx";
import { RowMenu } from "./row-menu.tsx";
import { SkeletonRows } from "./skeleton-rows.tsx";
import { useElementWidth } from "./use-element-width.ts";
import { useLate } from "./use-late.ts";

const { height } = tokens;

const Frame = styled("section")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  minHeight: 0,
  height: "100%",
  background: theme.vars.palette.surface,
  "& .rows": { position: "relative", flex: 1, minHeight: 0, overflow: "auto" },
  "& table": { width: "100%", tableLayout: "fixed", borderCollapse: "separate", borderSpacing: 0 },
  "& th, & td": {
    height: height.listRow,
    padding: "0 8px",
    textAlign: "left",
    whiteSpace: "nowrap",
    overflow: "hidden",
    textOverflow: "ellipsis",
    borderBottom: `1px solid ${theme.vars.palette.line}`,
  },
  "& th:first-of-type, & td:first-of-type": { paddingLeft: 12 },
  "& .numeric": { textAlign: "right" },
  "& .bare": { padding: 0 },
  "& thead": { position: "sticky", top: 0, zIndex: 2 },
  "& th": {
    height: height.listHead,
    ...theme.typography.button,
    color: theme.vars.palette.soft,
    background: theme.vars.palette.sunken,
    borderTop: `1px solid ${theme.vars.palette.line}`,
  },
  "& .head": { display: "flex", alignItems: "center", gap: 4 },
  "& th.numeric .head": { flexDirection: "row-reverse" },
  "& th .label": { font: "inherit", gap: 4, minWidth: 0, overflow: "hidden", textOverflow: "ellipsis" },
  "& th button.label:hover": { color: theme.vars.palette.ink },
  "& .funnel": { width: 20, height: 20, opacity: 0 },
  "& th:hover .funnel, & .funnel:focus-visible, & .funnel[data-filtered=true]": { opacity: 1 },
  "& .funnel[data-filtered=true]": { color: theme.vars.palette.here },
  "& tbody tr": { position: "relative", outline: "none", cursor: "default" },
  "& td": { color: theme.vars.palette.soft },
  "& td.name": { color: theme.vars.palette.ink },
  "& tr[data-active=true] td": { background: theme.vars.palette.hover },
  "& tr[aria-selected=true] td": { background: theme.vars.palette.line },
  "& tr[aria-selected=true] td.name": { fontWeight: 600 },
  "&:focus-within tr[aria-selected=true] td": { background: theme.vars.palette.hereSoft },
  "& tr[aria-selected=true] td:first-of-type": {
    boxShadow: `inset 3px 0 ${theme.vars.palette.here}`,
  },
  "& tbody tr:focus-visible": { outline: `2px solid ${theme.vars.palette.here}`, outlineOffset: -2 },
  "& tr.details td": { whiteSpace: "normal", padding: "8px 12px" },
  "& .moving": { position: "sticky", top: height.listHead + 1, height: 0, zIndex: 3 },
  "& .moving::before": {
    content: '""',
    position: "absolute",
    top: -1,
    width: "25%",
    height: 2,
    background: theme.vars.palette.here,
    animation: "list-loading 1.4s ease-in-out infinite alternate",
  },
  "@keyframes list-loading": { from: { left: 0 }, to: { left: "75%" } },
}));

const capital = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

const counts = ["No", "One", "Two", "Three", "Four", "Five"];

interface ListTableProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  headCells: readonly HeadCell<Row>[];
  actions?: readonly ListAction<Row>[];
  /** What the rows are, such as { one: "process model", many: "process models" }. */
  names: { one: string; many: string };
  icon: Icon;
  /** What to do about an empty list, such as "Add one, or import it from a file." */
  emptyHint?: string;
  /** Stands at the left of the bar: a path, switches or a title. */
  toolbar?: ReactNode;
  rowCollapseChildren?(row: Row): ReactNode;
  /** Rows alone, for a short list inside a form or a panel: no bar and no pages. */
  plain?: boolean;
}

/** The list that all screens share. It loads when it is shown and keeps its state in `list`. */
export function ListTable<Row extends object, Scope>({
  list,
  headCells,
  actions = [],
  names,
  icon,
  emptyHint,
  toolbar,
  rowCollapseChildren,
  plain = false,
}: ListTableProps<Row, Scope>) {
  const state = list.useState((present) => present);
  const { answer, loading, filters, selectedRow, page, rowsPerPage } = state;
  const late = useLate(loading !== null, tokens.motion.showLoadingAfter);
  const showBorder = useAppContext((appCtx) => appCtx.showBorder);
  const [width, frame] = useElementWidth();
  const [filter, setFilter] = useState<{ cell: HeadCell<Row>; anchor: HTMLElement } | null>(null);
  const [menu, setMenu] = useState<{ row: Row; at: { top: number; left: number } } | null>(null);

  useEffect(() => {
    list.reload();
    return list.close;
  }, [list]);

  const columns = layoutColumns(headCells, width - (rowCollapseChildren ? 32 : 0));
  const barActions = toolbarActions(actions);
  const rows = answer && "rows" in answer ? answer.rows : [];
  const reachable = Math.max(
    rows.findIndex((row) => row[list.rowKey] === selectedRow?.[list.rowKey]),
    0,
  );

  const setFilters = (next: readonly FilterRow[]) => list.change({ filters: next });
  const openFilter = (cell: HeadCell<Row>, anchor: HTMLElement) => setFilter({ cell, anchor });

  const open = (row: Row) => {
    const action = rowActions(actions, row).all.find(({ opens }) => opens);
    if (action) runRowAction(list, action, row);
  };

  const press = (event: KeyboardEvent<HTMLElement>) => {
    const target = event.target as HTMLElement;
    const lines = [...event.currentTarget.querySelectorAll<HTMLElement>(":scope > tr[aria-rowindex]")];
    const position = lines.indexOf(target);
    const row = rows[position];
    if (!row) return;
    const next = { ArrowDown: position + 1, ArrowUp: position - 1, Home: 0, End: lines.length - 1 }[
      event.key
    ];
    const action = rowActions(actions, row).all.find(({ key }) => key === event.key);
    if (next !== undefined) lines[next]?.focus();
    else if (event.key === "Enter") open(row);
    else if (event.key === " ") list.select(row);
    else if (action) runRowAction(list, action, row);
    else return;
    event.preventDefault();
  };

  const openMenu = (event: MouseEvent, row: Row) => {
    if (rowActions(actions, row).all.length === 0) return;
    event.preventDefault();
    list.select(row);
    setMenu({ row, at: { top: event.clientY, left: event.clientX } });
  };

  const message = () => {
    if (!answer) return null;
    if (!("rows" in answer)) {
      const again = { label: "Try again", icon: ArrowClockwiseIcon, run: list.reload };
      return (
        <ListMessage
          failed
          icon={WarningCircleIcon}
          title={`The ${names.many} could not be loaded`}
          text={answer.message}
          action={again}
        />
      );
    }
    if (rows.length > 0) return null;
    if (page > 0) return <ListMessage icon={icon} title={`No ${names.many} on this page`} />;
    const set = filters.filter(({ operator }) => operator !== "").length;
    if (set > 0) {
      return (
        <ListMessage
          icon={FunnelSimpleIcon}
          title={`No ${names.one} matches the filters`}
          text={`${counts[set] ?? set} ${set === 1 ? "filter is" : "filters are"} set.`}
          action={{ label: "Clear filters", icon: XIcon, run: () => setFilters([]) }}
        />
      );
    }
    const main = barActions.find(({ tone }) => tone === "main");
    return <ListMessage icon={icon} title={`No ${names.many}`} text={emptyHint} action={main} />;
  };

  const foot = () => {
    if (plain || !answer || !("rows" in answer) || (rows.length === 0 && page === 0)) return null;
    const paging = {
      page,
      rowsPerPage,
      onPaginationChange: (next: number, size: number) => list.change({ page: next, rowsPerPage: size }),
      inShort: width < 480,
      setBorder: loading === "page" && showBorder,
    };
    if (answer.total !== undefined) return <CountPagingFooter {...paging} count={answer.total} />;
    const { prevLink = "", nextLink = "" } = answer;
    return (
      <LinkPagingFooter
        {...paging}
        prevLink={prevLink}
        nextLink={nextLink}
        curCount={rows.length}
        onLastPageClick={list.lastPage}
      />
    );
  };

  return (
    <Frame ref={frame} aria-label={capital(names.many)}>
      {!plain && (
        <ListToolbar list={list} actions={barActions} width={width}>
          {toolbar}
        </ListToolbar>
      )}
      <FilterChips headCells={headCells} filters={filters} onOpen={openFilter} onChange={setFilters} />
      <div className="rows" aria-busy={loading !== null}>
        {late && <div className="moving" role="progressbar" aria-label={`Loading ${names.many}`} />}
        {/* biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: a grid is a table whose rows can be selected. */}
        <table role="grid" aria-label={capital(names.many)} aria-rowcount={rows.length + 1}>
          <ListHead list={list} columns={columns} collapsible={!!rowCollapseChildren} onFilter={openFilter} />
          <tbody onKeyDown={press}>
            {late && !answer && <SkeletonRows columns={columns} />}
            {rows.map((row, index) => (
              <ListRow
                // biome-ignore lint/suspicious/noArrayIndexKey: some services list one id several times.
                key={`${row[list.rowKey]}-${index}`}
                list={list}
                row={row}
                position={index + 2}
                columns={columns}
                actions={rowActions(actions, row)}
                selected={row[list.rowKey] === selectedRow?.[list.rowKey]}
                reachable={index === reachable}
                rowCollapseChildren={rowCollapseChildren}
                onOpen={open}
                onMenu={openMenu}
              />
            ))}
          </tbody>
        </table>
        {message()}
      </div>
      {foot()}
      {filter && (
        <FilterPopover
          cell={filter.cell}
          filters={filters}
          anchor={filter.anchor}
          onApply={setFilters}
          onClose={() => setFilter(null)}
        />
      )}
      {menu && (
        <RowMenu
          list={list}
          row={menu.row}
          actions={rowActions(actions, menu.row).all}
          at={menu.at}
          onClose={() => setMenu(null)}
        />
      )}
    </Frame>
  );
}

import type { Icon } from "@phosphor-icons/react";
import { type PointerEvent, type ReactNode, type Ref, useEffect, useRef, useState } from "react";
import { tokens } from "#shell/theme";
import { LoadingBar, WhenSlow } from "../loading-bar.tsx";
import { layoutColumns } from "./column-layout.ts";
import { FilterChips } from "./filter-chips.tsx";
import { FilterPopover } from "./filter-popover.tsx";
import type { FilterRow, HeadCell } from "./head-cell.ts";
import { type ListAction, toolbarActions } from "./list-action.ts";
import { ListBody } from "./list-body.tsx";
import { ListFoot } from "./list-foot.tsx";
import { ListFrame } from "./list-frame.ts";
import { ListHead } from "./list-head.tsx";
import { ListMessage } from "./list-message.tsx";
import type { List } from "./list-store.ts";
import { ListToolbar } from "./list-toolbar.tsx";
import { copyMarkedRows } from "./marked-rows.ts";
import { SkeletonRows } from "./skeleton-rows.tsx";
import { useElementWidth } from "./use-element-width.ts";

const capital = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

const isTruncated = (cell: Element): boolean =>
  [cell, ...cell.querySelectorAll("bdi")].some(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);

/** Gives a truncated cell its full text as a tooltip. */
function showTruncatedText({ target }: PointerEvent): void {
  const cell = target instanceof Element ? target.closest<HTMLElement>("td, .label") : null;
  if (cell) cell.title = isTruncated(cell) ? (cell.textContent ?? "") : "";
}

/** Pixels at a truncated cell's end that hold its ellipsis. */
const ellipsisWidth = 24;

/** What a truncated cell hides can't be marked. Marking its text up to the ellipsis marks all, such as a whole ID. */
function markTruncatedText(): void {
  const selection = window.getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  const text = range?.endContainer;
  const cell = text?.parentElement?.closest("td");
  if (!range || range.collapsed || !(text instanceof Text) || !cell) return;
  if (!isTruncated(cell)) return;
  const end = document.createRange();
  end.setStart(text, range.endOffset);
  if (end.getBoundingClientRect().left > cell.getBoundingClientRect().right - ellipsisWidth)
    selection?.setBaseAndExtent(range.startContainer, range.startOffset, text, text.length);
}

export interface ListTableProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  headCells: readonly HeadCell<Row>[];
  actions?: readonly ListAction<Row>[];
  /** What the rows are, such as { one: "process model", many: "process models" }. */
  names: { one: string; many: string };
  icon: Icon;
  /** Shown when there are no rows, in place of "No process models" and of the offer to clear the filters. */
  emptyTitle?: string;
  /** What to do about an empty list, such as "Add one, or import it from a file." */
  emptyHint?: string;
  /** Shown at the left of the bar: a path, switches or a title. */
  toolbar?: ReactNode;
  /** Renders the expandable details; null if a row has none. */
  rowCollapseChildren?(row: Row): ReactNode;
  /** The user has chosen the columns: where they don't all fit, the rows scroll sideways, and none is hidden. */
  keepsColumns?: boolean;
  /** Rows alone, for a short list inside a form or a panel: no bar, and pages only if there are several. */
  plain?: boolean;
}

/**
 * Pixels that stay free of a row's buttons, so that a click selects it. Where many rows have the same name, such as tasks,
 * people also point at the second column, and a button such as "Approve" would come under the pointer.
 */
const clickable = { name: 100, twoColumns: 312 };

const noRows = { rows: [], total: 0, nextLink: "" };

/** The list that all screens share. It loads when it is shown and keeps its state in `list`. */
export function ListTable<Row extends object, Scope>({
  list,
  headCells,
  actions = [],
  names,
  icon,
  emptyTitle,
  emptyHint,
  toolbar,
  rowCollapseChildren,
  keepsColumns,
  plain = false,
}: ListTableProps<Row, Scope>) {
  const answer = list.useState((state) => state.answer);
  const filters = list.useState((state) => state.filters);
  const page = list.useState((state) => state.page);
  const [width, frame] = useElementWidth();
  // Narrower than the frame by the scroll bar.
  const [rowsWidth, measureRows] = useElementWidth();
  const scroller = useRef<HTMLDivElement>(null);
  const hadFocus = useRef(false);
  const [filter, setFilter] = useState<{ cell: HeadCell<Row>; anchor: HTMLElement } | null>(null);

  useEffect(() => {
    list.open();
    return list.close;
  }, [list]);

  const collapsible = rowCollapseChildren !== undefined;
  const columns = layoutColumns(
    headCells,
    rowsWidth - (collapsible ? tokens.height.listRow : 0),
    keepsColumns,
  );
  const isWide = keepsColumns && columns.reduce((sum, { width }) => sum + width, 0) > rowsWidth + 1;
  const barActions = toolbarActions(actions);
  const openFilter = (cell: HeadCell<Row>, anchor: HTMLElement) => setFilter({ cell, anchor });
  const setFilters = (next: readonly FilterRow[]) => list.change({ filters: next });
  const { rows, total = 0, nextLink } = answer?.ok ? answer.data : noRows;
  const hasPages = page > 0 || (plain ? total > rows.length || Boolean(nextLink) : rows.length > 0);

  return (
    <ListFrame ref={frame} aria-label={capital(names.many)}>
      {!plain && (
        <ListToolbar list={list} actions={barActions} width={width}>
          {toolbar}
        </ListToolbar>
      )}
      <FilterChips headCells={headCells} filters={filters} onOpen={openFilter} onChange={setFilters} />
      <RowsArea list={list} ref={scroller} name={names.many} seenWidth={isWide ? rowsWidth : undefined}>
        <div ref={measureRows} />
        {/* biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: a grid is a table whose rows can be selected. */}
        <table role="grid" aria-label={capital(names.many)} aria-rowcount={rows.length + 1}>
          <ListHead list={list} columns={columns} collapsible={collapsible} onFilter={openFilter} />
          {!answer && (
            <WhenSlow>
              <SkeletonRows columns={columns} />
            </WhenSlow>
          )}
          <ListBody
            list={list}
            rows={rows}
            free={rowsWidth - (plain || columns.length < 2 ? clickable.name : clickable.twoColumns)}
            columns={columns}
            actions={actions}
            rowCollapseChildren={rowCollapseChildren}
            hadFocus={hadFocus}
          />
        </table>
        {!plain && <RowCount list={list} names={names} />}
        <ListMessage
          list={list}
          names={names}
          icon={icon}
          emptyTitle={emptyTitle}
          hint={emptyHint}
          fill={barActions.find(({ tone }) => tone === "main")}
          hadFocus={hadFocus}
        />
      </RowsArea>
      {hasPages && answer?.ok && (
        <ListFoot
          list={list}
          answer={answer.data}
          width={width}
          onPageChange={() => scroller.current?.scrollTo({ top: 0 })}
        />
      )}
      {filter && (
        <FilterPopover
          cell={filter.cell}
          filters={filters}
          anchor={filter.anchor}
          onApply={setFilters}
          onClose={() => setFilter(null)}
        />
      )}
    </ListFrame>
  );
}

interface RowsAreaProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  name: string;
  /** Pixels of the rows that show at once, where they scroll sideways. */
  seenWidth: number | undefined;
  ref: Ref<HTMLDivElement>;
  children: ReactNode;
}

/** Follows `loading` in place of the table, so that the start of a load doesn't draw the present rows once more. */
function RowsArea<Row extends object, Scope>({
  list,
  name,
  seenWidth,
  ref,
  children,
}: RowsAreaProps<Row, Scope>) {
  const isLoading = list.useState(({ loading }) => loading !== null);
  return (
    <div
      className="rows"
      ref={ref}
      aria-busy={isLoading}
      data-wide={seenWidth ? true : undefined}
      style={seenWidth ? { ["--seen" as string]: `${seenWidth}px` } : undefined}
      onScroll={({ currentTarget }) =>
        currentTarget.style.setProperty("--scrolled", `${currentTarget.scrollLeft}px`)
      }
      onPointerOver={showTruncatedText}
      onPointerUp={markTruncatedText}
      onCopy={copyMarkedRows}
    >
      {isLoading && <LoadingBar name={name} />}
      {children}
    </div>
  );
}

/** Says what another query or page has brought. After a reload that changes nothing it stays silent. */
function RowCount<Row extends object, Scope>({
  list,
  names,
}: Pick<ListTableProps<Row, Scope>, "list" | "names">) {
  const text = list.useState(({ answer, loading, page }) => {
    if (!answer?.ok || answer.data.rows.length === 0 || loading === "query" || loading === "page") return "";
    const { rows, total } = answer.data;
    const count = total ?? rows.length;
    const name = count === 1 ? names.one : names.many;
    return `${count.toLocaleString()} ${name}${total === undefined ? " on" : ","} page ${page + 1}`;
  });
  return (
    <p role="status" className="spoken">
      {text}
    </p>
  );
}

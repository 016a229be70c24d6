import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from "react";
import { keysOf } from "#base/keys";
import { focusIfLost } from "../focus.ts";
import { runRowAction } from "./action-button.tsx";
import type { Column } from "./column-layout.ts";
import type { HeadCell } from "./head-cell.ts";
import { type ListAction, type RowActions, rowActions } from "./list-action.ts";
import { ListRow } from "./list-row.tsx";
import type { List } from "./list-store.ts";
import { RowMenu } from "./row-menu.tsx";

interface ListBodyProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  rows: readonly Row[];
  /** Pixels of a row that the buttons over it may cover. */
  free: number;
  columns: readonly Column<HeadCell<Row>>[];
  actions: readonly ListAction<Row>[];
  rowCollapseChildren?(row: Row): ReactNode;
  /** Whether the focus is in the rows, or was there or in the message in their place until its element was removed. */
  hadFocus: RefObject<boolean>;
}

/**
 * Position of the row that Tab reaches. It is the selected one. Once that has gone, the row that followed it takes its place,
 * or the one before.
 */
function useTabStop<Row extends object, Scope>(rows: readonly Row[], list: List<Row, Scope>): number {
  const { rowKey } = list;
  const selectedKey = list.useState((state) => state.selectedRow?.[rowKey]);
  const [last, setLast] = useState({ rows, position: -1 });
  const positionOf = (key: unknown) => rows.findIndex((row) => row[rowKey] === key);
  let position = positionOf(selectedKey);
  if (position < 0 && last.position >= 0) {
    const around = [...last.rows.slice(last.position), ...last.rows.slice(0, last.position).reverse()];
    position = around.map((row) => positionOf(row[rowKey])).find((found) => found >= 0) ?? -1;
  }
  if (rows !== last.rows || position !== last.position) setLast({ rows, position });
  return Math.max(position, 0);
}

/** The rows with their actions. One row is a tab stop; arrow keys move between rows. */
export function ListBody<Row extends object, Scope>({
  list,
  rows,
  free,
  columns,
  actions,
  rowCollapseChildren,
  hadFocus,
}: ListBodyProps<Row, Scope>) {
  const selectedKey = list.useState((state) => state.selectedRow?.[list.rowKey]);
  const [menu, setMenu] = useState<{
    row: Row;
    actions: RowActions<Row>;
    at: { top: number; left: number };
  } | null>(null);
  const isSelected = (row: Row) => row[list.rowKey] === selectedKey;
  const tabStop = useTabStop(rows, list);

  const body = useRef<HTMLTableSectionElement>(null);
  const lastRows = useRef(rows);
  // Restores the focus after the focused row was removed. A row that was selected before it was loaded, such as a new
  // one, takes the focus from the row that stood in for it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the focus is looked after whenever other rows show.
  useEffect(() => {
    const { activeElement } = document;
    const hasArrived = rows.some(isSelected) && !lastRows.current.some(isSelected);
    lastRows.current = rows;
    const row = body.current?.querySelector<HTMLElement>(':scope > tr[tabindex="0"]');
    // A link or a relation may lead to a row far down.
    if (hasArrived) row?.scrollIntoView({ block: "nearest" });
    if (hasArrived && activeElement?.parentElement === body.current) row?.focus();
    else if (hadFocus.current) focusIfLost(row);
  }, [rows]);

  const open = (row: Row) => {
    const action = rowActions(actions, row).all.find(({ opens }) => opens);
    if (action) runRowAction(list, action, row);
  };

  const press = (event: KeyboardEvent<HTMLElement>) => {
    const lines = [...event.currentTarget.querySelectorAll<HTMLElement>(":scope > tr[aria-rowindex]")];
    const position = lines.indexOf(event.target as HTMLElement);
    const row = rows[position];
    if (!row) return;
    const next = { ArrowDown: position + 1, ArrowUp: position - 1, Home: 0, End: lines.length - 1 }[
      event.key
    ];
    // As in the file manager of a Mac, whose keyboards have no Delete key.
    const pressed = event.key === "Backspace" && event.metaKey ? "Delete" : event.key;
    const action = rowActions(actions, row).all.find(({ key }) => key === pressed);
    if (next !== undefined) lines[next]?.focus();
    else if (event.key === "Enter") open(row);
    else if (event.key === " ") list.select(row);
    // Marks the list, to copy it, and not the whole page.
    else if (keysOf(event) === "mod+A")
      window.getSelection()?.selectAllChildren(event.currentTarget.closest("table") ?? event.currentTarget);
    else if (action) runRowAction(list, action, row);
    else return;
    event.preventDefault();
  };

  // The menu key and Shift F10 arrive here as well.
  const openMenu = (event: MouseEvent, row: Row) => {
    const offered = rowActions(actions, row);
    if (offered.all.length === 0) return;
    event.preventDefault();
    list.select(row);
    setMenu({ row, actions: offered, at: { top: event.clientY, left: event.clientX } });
  };

  return (
    <tbody
      ref={body}
      onKeyDown={press}
      onFocus={() => {
        hadFocus.current = true;
      }}
      onBlur={({ currentTarget, relatedTarget }) => {
        hadFocus.current = currentTarget.contains(relatedTarget);
      }}
    >
      {rows.map((row, index) => (
        <ListRow
          // biome-ignore lint/suspicious/noArrayIndexKey: some services list one id several times.
          key={`${row[list.rowKey]}-${index}`}
          list={list}
          row={row}
          position={index + 2}
          columns={columns}
          actions={rowActions(actions, row, free)}
          selected={isSelected(row)}
          isTabStop={index === tabStop}
          rowCollapseChildren={rowCollapseChildren}
          onOpen={open}
          onMenu={openMenu}
        />
      ))}
      {menu && (
        <RowMenu
          list={list}
          row={menu.row}
          actions={menu.actions.all}
          at={menu.at}
          onClose={() => setMenu(null)}
        />
      )}
    </tbody>
  );
}

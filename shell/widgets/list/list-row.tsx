import { IconButton } from "@mui/material";
import { CaretDownIcon, CaretRightIcon } from "@phosphor-icons/react";
import { type MouseEvent, type ReactNode, useRef, useState } from "react";
import { onStraySecondClick } from "#base/clicks";
import { cellText } from "./cell-text.ts";
import type { Column } from "./column-layout.ts";
import type { HeadCell } from "./head-cell.ts";
import type { RowActions } from "./list-action.ts";
import type { List } from "./list-store.ts";
import { RowActionStrip } from "./row-action-strip.tsx";

interface ListRowProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  row: Row;
  /** Position among all rows, from 1, the head included. */
  position: number;
  columns: readonly Column<HeadCell<Row>>[];
  actions: RowActions<Row>;
  selected: boolean;
  /** The one row that Tab reaches. */
  isTabStop: boolean;
  /** Renders the expandable details; null if a row has none. */
  rowCollapseChildren?(row: Row): ReactNode;
  onOpen(row: Row): void;
  onMenu(event: MouseEvent, row: Row): void;
}

export const cellClass = ({ numeric, code, disablePadding }: HeadCell, position: number): string =>
  [position === 0 && "name", numeric && "numeric", code && "code", disablePadding && "bare"]
    .filter(Boolean)
    .join(" ");

/** Pixels that the pointer may move in a click. */
const clickTolerance = 8;

const isMoved = (from: MouseEvent, to: MouseEvent): boolean =>
  Math.hypot(to.clientX - from.clientX, to.clientY - from.clientY) > clickTolerance;

/** Whether a click follows another one in its place, before people can have seen what that one has changed there. */
const isRepeated = (first: MouseEvent, second: MouseEvent): boolean =>
  second.timeStamp - first.timeStamp < 1000 && !isMoved(first, second);

/** Dragging over text marks it to copy. The details of a selected row would take columns out of that. */
export const hasMarkedText = (press: MouseEvent | null, release: MouseEvent): boolean =>
  press !== null && isMoved(press, release) && window.getSelection()?.isCollapsed === false;

/** A list row with its expandable details row. */
export function ListRow<Row extends object, Scope>(props: ListRowProps<Row, Scope>) {
  const { list, row, position, columns, selected, isTabStop, rowCollapseChildren } = props;
  const [active, setActive] = useState(false);
  // A finger doesn't see the strip before it taps, and its next tap would press what has come under it. So it gets
  // "More" alone, which does no harm, and which stays, since a finger doesn't rest over the row.
  const [isTouched, setTouched] = useState(false);
  const actions = isTouched ? { ...props.actions, strip: [], more: props.actions.all } : props.actions;
  const [menuAt, setMenuAt] = useState<HTMLElement | null>(null);
  const [expanded, setExpanded] = useState(false);
  const pressed = useRef<MouseEvent>(null);
  // The click that opened the row's details, which push the strip under the pointer.
  const opening = useRef<MouseEvent>(null);
  const details = rowCollapseChildren?.(row);
  const last = columns.length - 1;
  return (
    <>
      <tr
        aria-rowindex={position}
        aria-selected={selected}
        data-active={active}
        tabIndex={isTabStop ? 0 : -1}
        // The open menu keeps its actions. To React, a pointer that enters it enters the row.
        onPointerEnter={({ pointerType }) => menuAt || setTouched(pointerType === "touch")}
        onMouseEnter={() => setActive(true)}
        // A row that appears under a resting pointer is never entered.
        onMouseMove={() => setActive(true)}
        onMouseLeave={() => setActive(false)}
        // A row that was focused by a click hides its strip when the pointer leaves.
        onFocus={({ target }) => target.matches(":focus-visible") && setActive(true)}
        // A button that becomes busy loses the focus while the pointer is still over the row.
        onBlur={({ currentTarget, relatedTarget }) =>
          setActive(relatedTarget ? currentTarget.contains(relatedTarget) : currentTarget.matches(":hover"))
        }
        onMouseDown={(event) => {
          pressed.current = event;
          // A double click opens the row, and marks no word in it.
          if (event.detail > 1) event.preventDefault();
        }}
        onClick={(event) => {
          if (hasMarkedText(pressed.current, event)) return;
          opening.current = list.state().selectedRow ? null : event;
          list.select(row);
          // The details appear over the end of the row.
          const table = event.currentTarget.closest("table");
          if (table && event.detail === 1) onStraySecondClick(table, () => props.onOpen(row));
        }}
        onDoubleClick={() => props.onOpen(row)}
        onContextMenu={(event) => props.onMenu(event, row)}
        onKeyDown={(event) => {
          if (!details || event.target !== event.currentTarget) return;
          if (event.key === "ArrowRight") setExpanded(true);
          if (event.key === "ArrowLeft") setExpanded(false);
        }}
      >
        {rowCollapseChildren && (
          <td className="bare">
            <IconButton
              size="small"
              tabIndex={-1}
              aria-label="expand row"
              title={expanded ? "Shrink" : "Expand"}
              aria-expanded={expanded}
              disabled={!details}
              onClick={(event) => {
                event.stopPropagation();
                setExpanded(!expanded);
              }}
            >
              {expanded ? <CaretDownIcon size={12} /> : <CaretRightIcon size={12} />}
            </IconButton>
          </td>
        )}
        {columns.map(({ cell }, index) => (
          <td key={`${cell.id} ${cell.jsonPrefix}`} className={cellClass(cell, index)}>
            {cell.renderItem ? cell.renderItem(row) : cellText(row, cell)}
            {index === last && (active || menuAt || (isTouched && selected)) && actions.all.length > 0 && (
              <RowActionStrip
                list={list}
                row={row}
                actions={actions}
                menuAt={menuAt}
                onMenu={setMenuAt}
                isForRow={(click) =>
                  !isTouched && opening.current !== null && isRepeated(opening.current, click)
                }
              />
            )}
          </td>
        ))}
      </tr>
      {details && expanded && (
        <tr className="details">
          <td colSpan={columns.length + 1}>{details}</td>
        </tr>
      )}
    </>
  );
}

/*
 * Draws the head row of a list and turns clicks into sorting or filtering. Sort, order and filters
 * come from the list store, and sorting writes back to it, while opening a filter is left to the
 * parent through `onFilter`. Mouse presses are remembered on the row, so that a click that ends a
 * text selection can be stopped before it reaches a button.
 */
import { ButtonBase, IconButton, Tooltip } from "@mui/material";
import { ArrowDownIcon, ArrowUpIcon, FunnelSimpleIcon } from "@phosphor-icons/react";
import { type MouseEvent, useRef } from "react";
import { tokens } from "#shell/theme";
import type { Column } from "./column-layout.ts";
import { type HeadCell, isFilterOf } from "./head-cell.ts";
import { cellClass, hasMarkedText } from "./list-row.tsx";
import type { List } from "./list-store.ts";

interface ListHeadProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  columns: readonly Column<HeadCell<Row>>[];
  collapsible: boolean;
  /**
   * `head` is the button that was clicked: the funnel, or the label where the column filters but
   * doesn't sort.
   */
  onFilter(cell: HeadCell<Row>, head: HTMLElement): void;
}

/** The heads of the columns. Each sorts by its column and opens its filter. */
export function ListHead<Row extends object, Scope>({
  list,
  columns,
  collapsible,
  onFilter,
}: ListHeadProps<Row, Scope>) {
  const { sort, order, filters } = list.useState((state) => state);
  // A ref and not state, as a press must not render the heads again.
  const pressed = useRef<MouseEvent>(null);
  return (
    <thead>
      <tr
        aria-rowindex={1}
        onMouseDown={(event) => {
          pressed.current = event;
          // A double click sorts twice, and marks no word.
          if (event.detail > 1) event.preventDefault();
        }}
        // Firefox presses the head that marking began on, wherever it ends.
        onClickCapture={(event) => {
          // Stopped in the capture phase, before the buttons inside see it. A click made with the
          // keyboard has a detail of 0 and passes, even if text is marked.
          if (event.detail > 0 && hasMarkedText(pressed.current, event)) event.stopPropagation();
        }}
      >
        {collapsible && <td className="bare" style={{ width: tokens.height.listRow }} />}
        {columns.map(({ cell, width }, index) => {
          // The name that the service sorts by, which can differ from the id. The store holds this
          // name, so the comparison below must use it too.
          const { sortBy: name = cell.id } = cell;
          const sorted = cell.sorting === true && sort === name;
          // A row with an empty operator is a filter that was taken away but keeps its place, so
          // it doesn't light the funnel.
          const filtered = filters.some((row) => row.operator !== "" && isFilterOf(cell, row));
          const SortIcon = order === "asc" ? ArrowUpIcon : ArrowDownIcon;
          // A column that isn't sorted yet starts ascending, and further clicks alternate: asc,
          // desc, asc. No click leads back to an unsorted list.
          const sortBy = () => list.change({ sort: name, order: sorted && order === "asc" ? "desc" : "asc" });
          return (
            <th
              key={`${cell.id} ${cell.jsonPrefix}`}
              scope="col"
              aria-label={cell.label}
              className={cellClass(cell, index)}
              style={{ width }}
              aria-sort={sorted ? (order === "asc" ? "ascending" : "descending") : undefined}
            >
              <span className="head">
                {cell.sorting || cell.filter ? (
                  <ButtonBase
                    className="label"
                    onClick={({ currentTarget }) => (cell.sorting ? sortBy() : onFilter(cell, currentTarget))}
                  >
                    <span className="text">{cell.label}</span>
                    {sorted && <SortIcon size={12} />}
                  </ButtonBase>
                ) : (
                  <span className="text">{cell.label}</span>
                )}
                {cell.filter && (
                  // Above, it would cover the list's filters, and below the first row, as long as the mouse rests.
                  <Tooltip title={`Filter ${cell.label}`} placement="right">
                    <IconButton
                      className="funnel"
                      data-filtered={filtered}
                      aria-label={`Filter ${cell.label}`}
                      aria-haspopup="dialog"
                      onClick={({ currentTarget }) => onFilter(cell, currentTarget)}
                    >
                      <FunnelSimpleIcon size={14} weight={filtered ? "bold" : "regular"} />
                    </IconButton>
                  </Tooltip>
                )}
              </span>
            </th>
          );
        })}
      </tr>
    </thead>
  );
}

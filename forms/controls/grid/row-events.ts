/** What clicks, presses and keys do in a grid's rows and header. */
import { isSecondClick } from "#base/clicks";
import { inlineKey } from "#base/keys";
import { hasPermanentControl } from "./cells.ts";
import { idOf } from "./columns.ts";
import type { Grid } from "./grid.ts";
import { keyOf } from "./row-move.ts";

export function clickInRows(grid: Grid, event: MouseEvent): void {
  const { target, row } = locate(event.target);
  if (!row || grid.isDisabled) return;
  // These do their own work, without selecting the row.
  if (target.closest(".kzr-table-check, .kzr-table-expander-cell, qz5mc-row-dragger, qz5mc-image-button"))
    return;
  const key = keyOf(row);
  if (grid.selection.keys.has(key)) return;
  // The first click of a double click ended the editing of a row that a filter now hides, and this one took its place.
  if (isSecondClick(event)) return;
  const columnId = target.closest<HTMLElement>(".kzr-table-column")?.dataset.elementId;
  const column = grid.config.columns.find((column) => idOf(column) === columnId);
  const isInControl = column && hasPermanentControl(column);
  // A label would pass the click on to the first control that takes its place.
  if (!isInControl) event.preventDefault();
  void grid.selection.selectRow(key, column);
}

export function pointerDownInRows(grid: Grid, event: PointerEvent): void {
  const { row, isOnHandle } = locate(event.target);
  if (row && isOnHandle && event.button === 0) grid.move.rearrangeRow(row, event);
}

export function keyDownInRows(grid: Grid, event: KeyboardEvent): void {
  const { target, row, isOnHandle } = locate(event.target);
  const { move } = grid;
  const { key } = event;
  if (!row || grid.isDisabled) return;
  if (isOnHandle && (key === "Enter" || key === " ")) {
    event.preventDefault();
    if (move.current) void move.stopRowRearrange();
    else move.rearrangeRow(row);
  } else if (move.current && (key === "ArrowUp" || key === "ArrowDown")) {
    event.preventDefault();
    move.moveRowByKeyboard(key === "ArrowUp" ? -1 : 1);
  } else if (move.current) {
    // Escape ends the move, not a dialog around the grid.
    if (key === "Escape") event.stopPropagation();
    move.cancel();
  } else if (target === row && key === "Enter") {
    event.preventDefault();
    void grid.selection.selectRow(keyOf(row));
  } else if (target === row) {
    moveFocus(event, grid.rowElements, "ArrowUp", "ArrowDown");
  }
}

export function keyDownInHeader(event: KeyboardEvent): void {
  const headers = (event.currentTarget as Element).querySelectorAll<HTMLElement>(".kzr-table-column");
  moveFocus(event, [...headers], "ArrowLeft", "ArrowRight");
}

/** Events from a nested grid have no row, since it stands after its row, not inside it. */
function locate(eventTarget: EventTarget | null) {
  const target = eventTarget as HTMLElement;
  const row = target.closest<HTMLElement>(".kzr-table-row");
  return { target, row, isOnHandle: target.localName === "qz5mc-row-dragger" };
}

function moveFocus(
  event: KeyboardEvent,
  elements: HTMLElement[],
  previousKey: string,
  nextKey: string,
): void {
  const index = elements.indexOf(event.target as HTMLElement);
  const places = { [previousKey]: index - 1, [nextKey]: index + 1, Home: 0, End: elements.length - 1 };
  const place = places[inlineKey(event)];
  if (index < 0 || place === undefined) return;
  event.preventDefault();
  elements[place]?.focus();
}

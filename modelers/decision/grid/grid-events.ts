import { flushSync } from "react-dom";
import type { DecisionModelerConfig } from "../configuration.ts";
import { ExpressionPopupElement } from "../expression-popup/element.ts";
import { Menu } from "../menus/menu.ts";
import { getActionMenuCommands, getHeaderMenuCommands, getRowMenuCommands } from "./commands.ts";
import { handleCellKey, handleEditorKey, handleHeaderKey } from "./grid-keys.ts";
import type { GridStore } from "./grid-store.ts";
import { headerColumn, headerRow, type Position } from "./selection.ts";
import { rowHeight } from "./visible-rows.ts";

/** A press on one of these opens the cell's editor at once. */
const opensEditor = ".input-operator-cell, .custom-dropdown, .date-cell .function-div";

/**
 * Turns presses and keys in the grid's scroll area into calls of the store, and opens the menus.
 * Cells and headers carry `data-row` and `data-col`.
 * @returns disconnects
 */
export function connectGridEvents(
  area: HTMLElement,
  grid: GridStore,
  getConfiguration: () => DecisionModelerConfig,
): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  let menu: Menu | undefined;
  let isDragging = false;

  function openMenu(opener: HTMLElement, { row, col }: Position): void {
    const configuration = getConfiguration();
    menu?.close();
    if (row !== headerRow) menu = new Menu("row-menu", getRowMenuCommands(grid, configuration));
    else if (col === headerColumn) menu = new Menu("action-menu", getActionMenuCommands(grid, configuration));
    else menu = new Menu("header-menu", getHeaderMenuCommands(grid, configuration));
    const { selection } = grid.state;
    // The view must have taken its focus request before the menu takes the focus.
    flushSync(() => {
      grid.commitDraft();
      // A command may close the popups.
      ExpressionPopupElement.applyOpen(area);
      grid.update({ selection });
    });
    menu.open(opener);
    if (row === headerRow) menu.selectFirstCell();
  }

  function press(event: MouseEvent): void {
    const hit = hitOf(event);
    if (!hit || event.button !== 0 || hit.target.closest(".cell-editor")) return;
    const { target, position } = hit;
    if (position.row === headerRow && position.col === headerColumn) return;
    const isOpener = target.closest(opensEditor) !== null;
    // The store moves the focus.
    event.preventDefault();
    const mode = event.shiftKey ? "extend" : event.ctrlKey || event.metaKey ? "add" : "replace";
    const { scrollLeft, scrollTop } = area;
    flushSync(() => {
      grid.select(position, mode);
      if (mode === "replace" && isOpener) grid.openEditor();
    });
    // Revealing a cell that is partly hidden would move it from under the pointer.
    area.scrollTo(scrollLeft, scrollTop);
    isDragging = true;
  }

  function drag(event: MouseEvent): void {
    isDragging &&= event.buttons === 1;
    const position = isDragging ? hitOf(event)?.position : undefined;
    const { head, origin } = grid.state.selection ?? {};
    if (!position || !head) return;
    const isElsewhere = position.row !== head.row || position.col !== head.col;
    if (origin !== "cells" || isElsewhere) grid.select(position, "extend");
  }

  function click(event: MouseEvent): void {
    const hit = hitOf(event);
    if (!hit) return;
    const { target, position } = hit;
    const button = position.row === headerRow && target.closest("button");
    if (button) {
      // By keyboard no press has selected the column.
      if (position.col !== headerColumn) grid.select(position);
      openMenu(button, position);
    } else if (position.row !== headerRow && position.col === headerColumn) openMenu(hit.cell, position);
  }

  function doubleClick(event: MouseEvent): void {
    const target = hitOf(event)?.target;
    if (target?.closest("td") && !target.closest(".cell-editor, expression-popup")) grid.openEditor();
  }

  function handleKey(event: KeyboardEvent): boolean {
    const hit = hitOf(event);
    if (!hit) return false;
    const { cell, position } = hit;
    if (grid.state.draft) return handleEditorKey(grid, event);
    if (position.row === headerRow) return handleHeaderKey(grid, event, position);
    if (position.col === headerColumn) {
      if (event.key !== "Enter" && event.key !== " ") return handleHeaderKey(grid, event, position);
      grid.select(position);
      openMenu(cell, position);
    } else if (event.key === "Enter" && event.altKey)
      cell.querySelector<HTMLElement>(".expression-btn")?.click();
    else
      return handleCellKey(grid, event, position, Math.max(1, Math.floor(area.clientHeight / rowHeight) - 3));
    return true;
  }

  /** The menus and the dialog act on the selection, so presses in them keep it. So do those on a scroll bar. */
  function pressAnywhere(event: MouseEvent): void {
    const path = event.composedPath();
    const isScrollBar =
      path[0] === area && (event.offsetX >= area.clientWidth || event.offsetY >= area.clientHeight);
    const isInside = path.some(
      (node) => node instanceof Element && (node.parentElement === area || node.localName === "qv-grid-menu"),
    );
    if (grid.state.selection && !grid.state.dialog && !isInside && !isScrollBar) grid.deselect();
  }

  area.addEventListener("mousedown", press, { signal });
  area.addEventListener("mouseover", drag, { signal });
  area.addEventListener("click", click, { signal });
  area.addEventListener("dblclick", doubleClick, { signal });
  area.addEventListener(
    "keydown",
    (event) => {
      if (!handleKey(event)) return;
      event.preventDefault();
      event.stopPropagation();
    },
    { signal },
  );
  document.addEventListener("mousedown", pressAnywhere, { signal, capture: true });
  document.addEventListener("mouseup", () => (isDragging = false), { signal, capture: true });
  return () => {
    listeners.abort();
    menu?.close();
  };
}

function hitOf({ target }: Event) {
  if (!(target instanceof Element)) return undefined;
  const cell = target.closest<HTMLElement>("[data-col]");
  return cell
    ? { target, cell, position: { row: Number(cell.dataset.row), col: Number(cell.dataset.col) } }
    : undefined;
}

/** The keys of the grid. Each handler returns whether it has consumed the key. */
import { arrowSteps, keysOf } from "#base/keys";
import type { GridStore } from "./grid-store.ts";
import { adjacentCell, clampTo, headerColumn, headerRow, type Position } from "./selection.ts";

type Key = Pick<KeyboardEvent, "key" | "code" | "shiftKey" | "ctrlKey" | "metaKey" | "altKey">;

/** On a focused cell. `pageRows` is the number of rules in view. */
export function handleCellKey(grid: GridStore, event: Key, cell: Position, pageRows: number): boolean {
  // A press outside clears the selection, and may leave the focus here.
  if (!grid.state.selection) grid.select(cell);
  const { selection } = grid.state;
  if (!selection) return false;
  const { key, shiftKey } = event;
  const { anchor, head, ranges } = selection;
  const isCommand = (event.ctrlKey || event.metaKey) && !event.altKey;
  const hasChoices = grid.model.columnDefinitions[anchor.col]?.choices !== undefined;
  if (key === "Tab") return tab(grid, anchor, shiftKey);
  const target = movedCell(event, shiftKey ? head : anchor, pageRows);
  if (key === "ArrowLeft" && !shiftKey && ranges[0]?.start.col === 0)
    grid.deselect({ row: ranges[0].start.row, col: headerColumn });
  else if (target) grid.select(clampTo(grid.shape, target), shiftKey ? "extend" : "replace");
  else if (key === "Enter" || key === "F2" || (key === " " && hasChoices)) grid.openEditor();
  else if (key === "Delete" || key === "Backspace") grid.clearSelectedCells();
  else if (keysOf(event) === "mod+A") selectAll(grid);
  else {
    // Not consumed: the browser delivers the character to the editor, which has the focus by then.
    if (!isCommand && typesText(event)) grid.openEditor(true);
    return false;
  }
  return true;
}

/** In the open editor. */
export function handleEditorKey(grid: GridStore, { key, shiftKey }: Key): boolean {
  const { draft } = grid.state;
  if (!draft) return false;
  const choices = grid.model.columnDefinitions[draft.col]?.choices;
  const step = arrowSteps[key === "Enter" ? (shiftKey ? "ArrowUp" : "ArrowDown") : key];
  if (key === "Tab") return tab(grid, draft, shiftKey);
  if (key === "Escape") grid.cancelDraft();
  else if (choices && step?.y && key !== "Enter") {
    const index = draft.choice === undefined ? -1 : choices.indexOf(draft.choice);
    grid.editDraft({ choice: choices[Math.max(0, Math.min(index + step.y, choices.length - 1))] });
  } else if (step && (key === "Enter" || (draft.isTyped && !shiftKey)))
    grid.select(clampTo(grid.shape, { row: draft.row + step.y, col: draft.col + step.x }));
  else return false;
  return true;
}

/** On a rule's number, the add button or a column's menu button. The arrow keys lead from there into the cells. */
export function handleHeaderKey(grid: GridStore, { key }: Key, { row, col }: Position): boolean {
  if (col !== headerColumn && key === "ArrowDown") grid.select({ row: 0, col });
  else if (col !== headerColumn) return false;
  else if (key === "ArrowRight" && row !== headerRow) grid.select({ row, col: 0 });
  else if (key === "ArrowUp") grid.deselect({ row: row > 0 ? row - 1 : headerRow, col });
  else if (key === "ArrowDown") grid.deselect({ row: clampTo(grid.shape, { row: row + 1, col }).row, col });
  else return false;
  return true;
}

/** Alt with a letter or digit is a shortcut of the browser. AltGr and Option give other characters. */
const typesText = ({ key, altKey }: Key): boolean =>
  key.length === 1 ? !(altKey && /[a-z\d]/i.test(key)) : key === "Dead" || key === "Process";

/** Beyond the first and the last cell, Tab leaves the cells. */
function tab(grid: GridStore, from: Position, isBackward: boolean): boolean {
  const next = adjacentCell(grid.shape, from, isBackward ? -1 : 1);
  if (next) grid.select(next);
  else if (grid.state.draft) grid.select({ row: from.row, col: from.col });
  else return false;
  return true;
}

/** Where a key moves to. The result may lie outside the grid. */
function movedCell(
  { key, ctrlKey, metaKey }: Key,
  { row, col }: Position,
  pageRows: number,
): Position | undefined {
  const toEdge = ctrlKey || metaKey;
  const far = Number.MAX_SAFE_INTEGER;
  const arrow = arrowSteps[key];
  const distance = toEdge ? far : 1;
  if (arrow) return { row: row + arrow.y * distance, col: col + arrow.x * distance };
  if (key === "Home") return { row: toEdge ? 0 : row, col: 0 };
  if (key === "End") return { row: toEdge ? far : row, col: far };
  if (key === "PageUp") return { row: row - pageRows, col };
  return key === "PageDown" ? { row: row + pageRows, col } : undefined;
}

function selectAll(grid: GridStore): void {
  const { selection } = grid.state;
  const { rows, columns } = grid.shape;
  const ranges = [{ start: { row: 0, col: 0 }, end: { row: rows - 1, col: columns - 1 } }];
  if (selection) grid.update({ selection: { ...selection, ranges } });
}

/** Moves and resizes that stay on the controls' own grid: by the arrow keys, and by the resizer's handles. */
import { arrowSteps } from "#base/keys";
import type { DesignControl } from "#forms/definition";
import type { DesignTimeElement, GestureOptions, ResponsiveGrid } from "../controls/index.ts";
import {
  type GridReference,
  keepControlWithinBoundariesOfParent,
  lastColumn,
  lastRow,
  shift,
} from "../layout/index.ts";
import type { ContextWith } from "../services/index.ts";
import { type CurrentGesture, ignoreClickOfRelease } from "./gesture.ts";
import { announcePlace } from "./place-message.ts";
import { type CanvasSelection, getParentGrid } from "./selection.ts";

/** Pixels inside an edge at which its cell is looked up. */
const probeInset = 2;

/** Shows each step, and records the last one on `commit`. */
class GridChange {
  readonly initialGridReference: GridReference;
  currentGridReference: GridReference;

  constructor(
    readonly grid: ResponsiveGrid,
    private readonly controls: readonly DesignControl[],
    readonly options: GestureOptions,
    readonly signal: AbortSignal,
  ) {
    this.initialGridReference = this.currentGridReference = grid.getGridReference(controls);
    signal.addEventListener("abort", () => grid.clearAnimation());
  }

  step(reference: GridReference): void {
    this.currentGridReference = reference;
    this.grid.createAbsolutePositionOfGrid(reference, this.controls, this.options);
  }

  commit(): Promise<void> {
    const transactionId = this.grid.context.itemManagerHelper.beginTransaction();
    return this.grid.clearLogicalGrid(this.controls, this.currentGridReference, transactionId, this.options);
  }
}

export class GridChanges {
  /** Lasts while an arrow key is held. */
  #keyboardChange: GridChange | undefined;

  constructor(
    private readonly context: ContextWith<"designer" | "strings">,
    private readonly selection: CanvasSelection,
    private readonly gesture: CurrentGesture,
  ) {}

  /** An arrow on a control of a grid moves the selection by one cell; with Shift it resizes. False for other keys. */
  keyDownResizeOrMoveControl(event: KeyboardEvent): boolean {
    const element = event.composedPath()[0] as DesignTimeElement;
    const grid = getParentGrid(element);
    const step = arrowSteps[event.key];
    if (!grid || !step || !element.config || event.altKey) return false;
    const change = this.#keyboardChange ?? this.#beginKeyboardChange(element, grid, event.shiftKey);
    const [rows, columns] = [step.y, grid.matches(":dir(rtl)") ? -step.x : step.x];
    const area = change.currentGridReference;
    const resized = {
      ...area,
      gridRowEnd: area.gridRowEnd + rows,
      gridColumnEnd: Math.min(area.gridColumnEnd + columns, grid.numberOfColumns - area.gridColumnStart + 1),
    };
    const next = change.options.resize ? resized : shift(area, rows, columns);
    if (next.gridRowStart <= grid.getMaximumRowCount())
      change.step(keepControlWithinBoundariesOfParent(next, grid.numberOfColumns));
    announcePlace(this.context, grid.getNextPlacement(element.id), change.options.resize);
    return true;
  }

  /** The release of the arrow records all its steps as one change. */
  async keyUp(event: KeyboardEvent): Promise<void> {
    if (!this.#keyboardChange || !arrowSteps[event.key]) return;
    const recorded = this.#keyboardChange.commit();
    this.gesture.end();
    await recorded;
    this.selection.getFirstFocusElement()?.scrollIntoView({ block: "nearest", behavior: "smooth" });
  }

  /** `sides` names the edges that the pressed handle moves, such as "north-east". */
  resizeWithPointer(down: PointerEvent, element: DesignTimeElement, sides: string): void {
    const grid = getParentGrid(element);
    if (!grid || down.button !== 0) return;
    const change = new GridChange(grid, [element.config], { resize: true }, this.gesture.begin());
    const box = element.getBoundingClientRect();
    const x = (sides.includes("west") ? box.left + probeInset : box.right - probeInset) - down.clientX;
    const y = (sides.includes("north") ? box.top + probeInset : box.bottom - probeInset) - down.clientY;
    this.gesture.followPointer(down, change.signal, {
      move: ({ clientX, clientY }) =>
        change.step(getGridReferenceFromResizer(change, sides, clientX + x, clientY + y)),
      release: () => {
        ignoreClickOfRelease();
        void change.commit();
      },
    });
    this.context.designer?.removeTooltip();
  }

  #beginKeyboardChange(element: DesignTimeElement, grid: ResponsiveGrid, resize: boolean): GridChange {
    if (!this.selection.has(element.id)) this.selection.selectOnly(element);
    const others = this.selection.getMovableControls().filter(({ runtime }) => runtime.parentId === grid.id);
    const controls = [...new Set([element.config, ...others])];
    const signal = this.gesture.begin();
    signal.addEventListener("abort", () => {
      this.#keyboardChange = undefined;
    });
    this.#keyboardChange = new GridChange(grid, controls, { keyboard: true, resize }, signal);
    return this.#keyboardChange;
  }
}

/** The first area with the edges in `sides` moved to the cell at a point. No edge passes the opposite one. */
function getGridReferenceFromResizer(change: GridChange, sides: string, x: number, y: number): GridReference {
  const { grid, initialGridReference: area } = change;
  const { gridRowStart: row, gridColumnStart: column } = grid.getCellAt(x, y);
  const [start, end] = grid.matches(":dir(rtl)") ? ["east", "west"] : ["west", "east"];
  const top = sides.includes("north") ? Math.min(row, lastRow(area)) : area.gridRowStart;
  const bottom = sides.includes("south") ? Math.max(row, top) : lastRow(area);
  const first = sides.includes(start) ? Math.min(column, lastColumn(area)) : area.gridColumnStart;
  const last = sides.includes(end) ? Math.max(column, first) : lastColumn(area);
  return {
    gridRowStart: top,
    gridColumnStart: first,
    gridRowEnd: bottom - top + 1,
    gridColumnEnd: last - first + 1,
  };
}

import { lastSegment } from "#forms/protocol";
import { getZoomInfo } from "../core/index.ts";
import type { GridControl } from "./grid-control.ts";
import type { RowStore } from "./row-store.ts";

/** A row that is being moved. Lengths are pixels from the top of the table. */
export interface Move {
  key: string;
  /** The row with which it would change places now. */
  targetKey: string;
  top: number;
  /** How far below the row's top the pointer holds it; absent in a move by keyboard. */
  grip?: number;
}

/** Moves a copy of a row by pointer or keyboard. Dropped on another row, the two change places. */
export class RowMove {
  current: Move | undefined;

  constructor(
    private readonly grid: GridControl,
    private readonly rows: RowStore,
  ) {}

  /** Starts a move at the row's handle. */
  rearrangeRow(row: HTMLElement, event?: PointerEvent): void {
    if (this.current || !this.grid.isEditable) return;
    const key = keyOf(row);
    this.current = { key, targetKey: key, top: row.offsetTop };
    if (event) {
      this.current.grip = this.#getPointerY(event) - row.offsetTop;
      this.grid.rowContainer?.setPointerCapture(event.pointerId);
    }
    this.grid.update();
  }

  readonly moveRow = (event: PointerEvent): void => {
    const grip = this.current?.grip;
    if (grip === undefined) return;
    const y = this.#getPointerY(event);
    const rows = this.grid.rowElements;
    const target = rows.find((row) => row.offsetTop <= y && y < row.offsetTop + row.offsetHeight);
    const top = Math.max(rows[0]?.offsetTop ?? 0, Math.min(y - grip, rows.at(-1)?.offsetTop ?? 0));
    this.#place(top, target);
  };

  moveRowByKeyboard(step: 1 | -1): void {
    const rows = this.grid.rowElements;
    const target = rows[rows.findIndex((row) => keyOf(row) === this.current?.targetKey) + step];
    if (!target) return;
    this.#place(target.offsetTop, target);
    target.scrollIntoView({ block: "nearest" });
  }

  /** The rows hold the pointer during a move, so leaving them shows only at the release. */
  readonly release = ({ clientX: x, clientY: y }: PointerEvent): void => {
    if (this.current?.grip === undefined) return;
    const area = this.grid.rowContainer?.getBoundingClientRect();
    if (area && area.left <= x && x <= area.right && area.top <= y && y <= area.bottom)
      void this.stopRowRearrange();
    else this.cancel();
  };

  async stopRowRearrange(): Promise<void> {
    const { grid, current: move } = this;
    this.cancel();
    if (!move || move.key === move.targetKey) return;
    await this.rows.swap(move.key, move.targetKey);
    grid.getRowElement(move.key)?.querySelector<HTMLElement>("qz5mc-row-dragger")?.focus();
  }

  /** A move by keyboard lasts while its handle has the focus. */
  readonly focusLost = (): void => {
    if (this.current?.grip === undefined) this.cancel();
  };

  readonly cancel = (): void => {
    if (!this.current) return;
    this.current = undefined;
    this.grid.update();
  };

  #place(top: number, target: HTMLElement | undefined): void {
    if (!this.current) return;
    this.current = { ...this.current, top, ...(target && { targetKey: keyOf(target) }) };
    this.grid.update();
  }

  #getPointerY({ clientY }: PointerEvent): number {
    const tableTop = this.grid.find(".kzr-table")?.getBoundingClientRect().top ?? 0;
    return (clientY - tableTop) / getZoomInfo(this.grid).factor;
  }
}

/** The key of the row that an element shows. */
export const keyOf = (row: HTMLElement): string => lastSegment(row.dataset.rowIndex);

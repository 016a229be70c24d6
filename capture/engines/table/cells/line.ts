import { compare, mean, NoBottomLimit, NoTopLimit, roundHalfEven } from "../arithmetic.ts";
import type { ColumnDescription } from "../columns/column-description.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import { IsSeparatorSymbol } from "../page/geoword.ts";
import type { TableParams } from "../params.ts";
import { CellComparerByHorPos, type TableCell } from "./cell.ts";
import { cellInZone } from "./construct-cell.ts";
import type { ITableLineCosts } from "./costs.ts";

export type Cells = (TableCell | undefined)[];

/** One row of a table. A row that is broken over a page end has columns on the following page. */
export class TableLine {
  /** In column order; a model's rows have one slot for each of its columns. */
  Cells: Cells;
  RegexpCells: TableCell[];
  Confirmed = false;
  OriginalLineNumber = -1;
  Costs: ITableLineCosts | undefined;
  HorizontalOffset = 0;
  /** Of the cells on the row's first page. */
  Top = NoBottomLimit;
  BottomOfFirstCell = NoBottomLimit;
  /** Of the cells on the row's last page. */
  Bottom = NoTopLimit;
  TopOfLastCell = 0;

  constructor(
    cells: Readonly<Cells>,
    /** Counted from 0. */
    public PageNumber: number,
    public CreatorModelId?: string,
  ) {
    const isRegexp = (cell?: TableCell): cell is TableCell =>
      cell?.ColumnDescription.IsSearchableByRegExp === true;
    this.Cells = cells.filter((cell) => !isRegexp(cell));
    this.RegexpCells = cells.filter(isRegexp);
    this.Init();
  }

  /** Joins a row and its shared row; nothing if their cells span more than two pages. */
  static Merge(first: TableLine, second: TableLine): TableLine | undefined {
    const page = Math.min(first.PageNumber, second.PageNumber);
    if (Math.max(first.LastPageNumber, second.LastPageNumber) > page + 1) return undefined;
    const copies = (line: TableLine, Shared: boolean) =>
      line.presentCells.map((cell) =>
        inColumn(cell, { Shared, OnFollowingPage: line.GetCellPageNumber(cell) > page }),
      );
    const cells = [...copies(first, false), ...copies(second, true)].sort(CellComparerByHorPos);
    if (!cells.length) return undefined;
    const merged = new TableLine(cells, page, first.CreatorModelId);
    merged.Confirmed = first.Confirmed && second.Confirmed;
    merged.Costs = first.Costs ?? (first.Confirmed && !second.Confirmed ? second.Costs : undefined);
    return merged;
  }

  get NumCells(): number {
    return this.Cells.length;
  }

  get presentCells(): TableCell[] {
    return this.Cells.filter((cell) => cell !== undefined);
  }

  get WithPageBreak(): boolean {
    return this.Cells.some((cell) => cell?.OnFollowingPage);
  }

  get LastPageNumber(): number {
    return this.PageNumber + Number(this.WithPageBreak);
  }

  /** The row holds only cells that several rows share. */
  get Shared(): boolean {
    return this.Finished && this.Cells.every((cell) => !cell || cell.ColumnDescription.Shared);
  }

  get IsNormalizable(): boolean | undefined {
    const answers = this.Cells.map((cell) => cell?.IsNormalizable);
    return answers.includes(false) ? false : answers.includes(true) || undefined;
  }

  get NoGeometry(): boolean {
    return !this.Finished;
  }

  /** The row has a place on the page, so it can overlap others. */
  get Finished(): boolean {
    return this.Cells.some((cell) => cell && !cell.Zone.IsEmpty);
  }

  /** Computes the bounds. */
  Init(): void {
    const withPageBreak = this.WithPageBreak;
    this.Top = this.BottomOfFirstCell = NoBottomLimit;
    this.Bottom = NoTopLimit;
    this.TopOfLastCell = 0;
    for (const { Zone, OnFollowingPage } of this.presentCells) {
      if (!OnFollowingPage) {
        this.Top = Math.min(this.Top, Zone.Top);
        this.BottomOfFirstCell = Math.min(this.BottomOfFirstCell, Zone.Bottom);
      }
      if (OnFollowingPage === withPageBreak) {
        this.Bottom = Math.max(this.Bottom, Zone.Bottom);
        this.TopOfLastCell = Math.max(this.TopOfLastCell, Zone.Top);
      }
    }
  }

  /** The same row with other cells. */
  withCells(cells: Readonly<Cells>): TableLine {
    const line = new TableLine(cells, this.PageNumber, this.CreatorModelId);
    line.Confirmed = this.Confirmed;
    line.OriginalLineNumber = this.OriginalLineNumber;
    return line;
  }

  clone(): TableLine {
    return this.withCells([...this.Cells, ...this.RegexpCells].map((cell) => cell?.Clone()));
  }

  equals(other: TableLine): boolean {
    const isSame = (a?: TableCell, b?: TableCell) => (a && b ? a.equals(b) : a === b);
    return (
      this.PageNumber === other.PageNumber &&
      this.NumCells === other.NumCells &&
      this.Cells.every((cell, index) => isSame(cell, other.Cells[index]))
    );
  }

  toString(): string {
    return this.presentCells.map(({ Value }) => Value).join(" | ");
  }

  GetCellPageNumber(cell: TableCell): number {
    return this.PageNumber + Number(cell.OnFollowingPage);
  }

  GetColumnDescriptions(): ColumnDescription[] {
    return [...this.presentCells, ...this.RegexpCells].map((cell) => cell.ColumnDescription);
  }

  /** The bounds stay as they are. */
  AddCell(cell: TableCell): void {
    (cell.ColumnDescription.IsSearchableByRegExp ? this.RegexpCells : this.Cells).push(cell);
  }

  /** The bounds stay as they are. */
  DeleteNthCell(index: number): void {
    this.Cells.splice(index, 1);
    this.leaveEmptyFirstPage();
  }

  DeleteCellsWithoutGeometry(): void {
    if (this.NoGeometry) return;
    this.Cells = this.presentCells.filter(({ Zone }) => !Zone.IsEmpty);
    this.Init();
  }

  /** Drops the empty slots and orders the cells from left to right. */
  RearrangeCells(): void {
    this.Cells = this.presentCells.sort(CellComparerByHorPos);
  }

  /** A copy with only the named columns, and the bounds of the whole row. */
  Reduce(columns: readonly ColumnDescription[]): TableLine {
    const reduced = this.clone();
    reduced.Cells = reduced.presentCells.filter((cell) => columns.some(({ Name }) => Name === cell.Name));
    reduced.leaveEmptyFirstPage();
    return reduced;
  }

  /** A copy with one slot for each of the model's columns; nothing if a cell has no column there. */
  ResortCells(model: { ColumnDescriptions: readonly ColumnDescription[] }): TableLine | undefined {
    const cells = this.presentCells;
    const slots = model.ColumnDescriptions.map((column) =>
      cells.find((cell) => cell.ColumnDescription.Equals(column))?.Clone(column),
    );
    return slots.filter(Boolean).length === cells.length
      ? this.withCells([...slots, ...this.RegexpCells])
      : undefined;
  }

  /** The names of the cells that teach a model nothing. */
  CheckTrainableCells(): string[] {
    return this.presentCells
      .filter((cell) => cell.Zone.IsEmpty || !cell.ColumnDescription.Active)
      .map(({ Name }) => Name);
  }

  /** Fits each cell's zone to the text in it, since users draw their boxes loosely. */
  Shrink(container: FulltextContainer, params: TableParams): void {
    for (const cell of this.presentCells) {
      const text = this.readCell(cell, container, params);
      if (text && !text.Zone.IsEmpty) cell.Zone = text.Zone;
    }
    this.Init();
  }

  /** Reads from the page the values that are empty, or that may have lost their line breaks. */
  ComplementCellValues(container: FulltextContainer, params: TableParams): void {
    for (const cell of this.presentCells) {
      const { Value, Zone } = cell;
      const mayWrap =
        Zone.Height >= params.GeowordPossiblyMultilineLimit || [...Value].some(IsSeparatorSymbol);
      if (Value && !(Value.length > 1 && mayWrap)) continue;
      cell.Value = this.readCell(cell, container, params)?.Value ?? Value;
      if (cell.Value === Value) continue;
      params.trace?.(
        `Table: Changed cell value from '${Value}' to '${cell.Value}', page ${this.GetCellPageNumber(cell)}`,
        6,
      );
    }
  }

  /** What the page says in the cell's zone; nothing if there is no such page. */
  readCell(cell: TableCell, container: FulltextContainer, params: TableParams): TableCell | undefined {
    const page = container.GetNthPage(this.GetCellPageNumber(cell));
    return page && cellInZone(page, cell.Zone, cell.ColumnDescription, true, params);
  }

  ComputeHorizontalOffset(
    reference: TableLine,
    columns: readonly Pick<ColumnDescription, "OnFollowingPage" | "Alignment">[],
  ): void {
    const differences = columns.flatMap(({ OnFollowingPage, Alignment }, index) => {
      const [own, other] = [this.Cells[index], reference.Cells[index]];
      const edge = Alignment === "Undetermined" ? "HorCenter" : Alignment;
      return own && other && !OnFollowingPage ? own.Zone[edge] - other.Zone[edge] : [];
    });
    this.HorizontalOffset = roundHalfEven(mean(differences));
  }

  /** The columns in which both rows hold the very same cell. */
  GetSharedCells(other: TableLine, params: TableParams): ColumnDescription[] {
    const isSame = (a: TableCell, b: TableCell) =>
      a.ColumnDescription.Equals(b.ColumnDescription) &&
      a.Zone.IntersectsWith(b.Zone) &&
      this.GetCellPageNumber(a) === other.GetCellPageNumber(b) &&
      a.IsIdenticalWith(b, params);
    return this.presentCells.flatMap((a) =>
      other.presentCells.filter((b) => isSame(a, b)).map(() => a.ColumnDescription),
    );
  }

  /** The rows interleave, or two of their cells intersect. Shared cells don't count. */
  OverlapsWith(other: TableLine, { CellTolerance }: TableParams): boolean {
    const isApart =
      this.PageNumber === other.PageNumber && (this.Bottom <= other.Top || other.Bottom <= this.Top);
    if (isApart && !this.WithPageBreak && !other.WithPageBreak) return false;
    const [own, others] = [this.presentCells, other.presentCells];
    const isShared = (cell: TableCell) => cell.ColumnDescription.Shared;
    const startsBeforeEnd = (a: TableLine, b: TableLine) =>
      (compare(a.PageNumber, b.LastPageNumber) ||
        compare(a.BottomOfFirstCell, b.TopOfLastCell - CellTolerance)) < 0;
    if (
      !own.some(isShared) &&
      !others.some(isShared) &&
      startsBeforeEnd(this, other) &&
      startsBeforeEnd(other, this)
    )
      return true;
    const intersect = (a: TableCell, b: TableCell) =>
      this.GetCellPageNumber(a) === other.GetCellPageNumber(b) &&
      a.Zone.Inflate(-CellTolerance).IntersectsWith(b.Zone);
    return own.some((a) => !isShared(a) && others.some((b) => !isShared(b) && intersect(a, b)));
  }

  /** A row without a cell on its first page moves to the next. */
  private leaveEmptyFirstPage(): void {
    if (!this.presentCells.every((cell) => cell.OnFollowingPage)) return;
    this.Cells = this.Cells.map((cell) => cell && inColumn(cell, { OnFollowingPage: false }));
    this.PageNumber++;
  }
}

/** A copy of the cell with a changed copy of its column. */
export function inColumn(
  cell: TableCell,
  changes: Partial<Pick<ColumnDescription, "Shared" | "OnFollowingPage" | "Type" | "Cut">>,
): TableCell {
  const column = cell.ColumnDescription;
  return cell.Clone(Object.assign(column.Clone(), { Cut: column.Cut }, changes));
}

export const TableLineComparerByVerPos = (a: TableLine, b: TableLine) =>
  a.PageNumber - b.PageNumber ||
  compare(a.WithPageBreak, b.WithPageBreak) ||
  a.Top - b.Top ||
  a.Bottom - b.Bottom ||
  a.NumCells - b.NumCells ||
  (a.presentCells[0]?.Zone.Left ?? 0) - (b.presentCells[0]?.Zone.Left ?? 0);

/** 0 when a row has no costs. */
export const TableLineComparerByCosts = (a: TableLine, b: TableLine) =>
  a.Costs && b.Costs ? a.Costs.CompareTo(b.Costs) : 0;

export const LineIsNew = (line: TableLine, lines: readonly TableLine[]) =>
  !lines.some((other) => other.Top === line.Top && other.equals(line));

/** The rows of each page that has some, in the order given. */
export function groupByPage(lines: readonly TableLine[]): Map<number, TableLine[]> {
  const pages = new Map<number, TableLine[]>();
  for (const line of lines) if (!pages.get(line.PageNumber)?.push(line)) pages.set(line.PageNumber, [line]);
  return pages;
}

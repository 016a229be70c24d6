/** A grid's configuration, its columns and their widths. */
import { isRecord, readList, readRecord, readText } from "#base/json";
import { stripAllTags } from "#base/sanitize";
import { type ControlDefinition, DELETE_ACTION, lastSegment, type ReadOnlyRow } from "#forms/protocol";
import type { ConfigOf } from "../core/index.ts";

/** Columns are replaced, never changed, so that comparing references tells what to render again. */
export interface Column {
  /** The definition of the cells' control. */
  readonly controlData: Readonly<ControlDefinition & { id: string }>;
  /** Percent of the grid's width. */
  readonly width: number;
}

/** By column id: pixels with horizontal scrolling, otherwise percent. */
export type ColumnWidths = Record<string, number>;

export const gridDefaults = () => ({
  title: { show: true, text: "" },
  columns: [] as Column[],
  rows: [] as ReadOnlyRow[],
  noRecordsFoundMessage: "",
  allowAdd: false,
  allowSearch: false,
  allowFacetedFiltering: false,
  allowShowHideColumns: false,
  /** Left unset, columns can't be resized. */
  allowHorizontalScroll: undefined as boolean | undefined,
  showPagination: false,
  variableHeightTable: false,
  showCheckColumn: false,
  singleSelection: false,
  retainRowSelection: false,
  showRowActions: false,
});

export type GridConfig = ConfigOf<typeof gridDefaults>;

/** Pixels that resizing leaves a column. */
const minimumWidth = 50;
/** Percent for a column that the user adds to a grid with horizontal scrolling. */
const addedColumnWidth = 10;

/** Columns without a width share the grid evenly; those without an id of their own are named by their position. */
export function readColumns(entries: unknown): Column[] {
  const records = readList(entries).filter(isRecord);
  const ids = records.map(({ controlData }) => readText(readRecord(controlData).id));
  return records.map(({ controlData, width }, index) => {
    const id = ids[index];
    return {
      controlData: {
        ...readRecord(controlData),
        id: id && ids.indexOf(id) === index ? id : `column-${index}`,
      },
      width: Number(width) > 0 ? Number(width) : Math.floor(100 / records.length),
    };
  });
}

export const idOf = (column: Column): string => column.controlData.id;

export const titleOf = (column: Column): string => stripAllTags(readRecord(column.controlData.label).text);

/** The key of the column's cell in a row. */
export const cellKeyOf = (column: Column): string => lastSegment(column.controlData.propertyPath);

export const isVisible = (column: Column): boolean => column.controlData.isHidden !== true;

export const isNestedGrid = (column: Column): boolean => column.controlData.type === "table";

export const isRowActions = (column: Column): boolean => column.controlData.type === "row-actions";

export const isDeleteColumn = (column: Column): boolean =>
  column.controlData.type === "image-button" && cellKeyOf(column) === DELETE_ACTION;

/** Buttons that delete or move rows aren't printed. */
export const columnClass = (column: Column): string =>
  isDeleteColumn(column) || isRowActions(column) ? "kzr-table-column kzr-row-buttons" : "kzr-table-column";

/** The columns that take space. Row actions stand in the place of the delete button, if there is one. */
export function getHeaderColumns(config: Pick<GridConfig, "columns" | "showRowActions">): Column[] {
  const columns = config.columns.filter((column) => isVisible(column) && !isNestedGrid(column));
  const showsRowActions = config.showRowActions && !columns.some(isDeleteColumn);
  return columns.filter((column) => showsRowActions || !isRowActions(column));
}

export function getPercentWidths(columns: readonly Column[]): ColumnWidths {
  return Object.fromEntries(columns.map((column) => [idOf(column), column.width]));
}

/**
 * The last column takes the rest, unless the columns ask for more than the grid has.
 *
 * @param reserved Pixels before the first column, for check boxes and expanders.
 */
export function getPixelWidths(
  columns: readonly Column[],
  gridWidth: number,
  reserved: number,
): ColumnWidths {
  const fits = columns.reduce((sum, { width }) => sum + width, 0) <= 100;
  let rest = gridWidth - reserved;
  return Object.fromEntries(
    columns.map((column, index) => {
      const takesRest = fits && index === columns.length - 1;
      const width = takesRest ? Math.max(minimumWidth, rest) : (column.width * gridWidth) / 100;
      rest -= width;
      return [idOf(column), width];
    }),
  );
}

/** Whether moving a border by `delta` pixels leaves the shrinking column too narrow. */
export function minimumColumnWidthReached(delta: number, width: number, displacedWidth?: number): boolean {
  const shrinking = delta < 0 ? width : displacedWidth;
  return shrinking !== undefined && shrinking - Math.abs(delta) < minimumWidth;
}

/** The columns after the user has chosen which to show. The initial choice brings the initial widths back. */
export function applyColumnChoice(
  config: Pick<GridConfig, "columns" | "showRowActions" | "allowHorizontalScroll">,
  initialColumns: readonly Column[],
  chosenIds: readonly string[],
): Column[] {
  const isChosen = (column: Column) => chosenIds.includes(idOf(column));
  const columns = config.columns.map((column) => ({
    ...column,
    controlData: { ...column.controlData, isHidden: !isChosen(column) },
  }));
  const isInitialChoice = initialColumns.every((column) => isVisible(column) === isChosen(column));
  const share = Math.floor(100 / getHeaderColumns({ ...config, columns }).length);
  return columns.map((column, index) => {
    if (isInitialChoice) return { ...column, width: initialColumns[index]?.width ?? column.width };
    if (!isChosen(column)) return column;
    if (config.allowHorizontalScroll !== true) return { ...column, width: Math.min(share, 100) };
    const wasVisible = config.columns[index]?.controlData.isHidden !== true;
    return wasVisible ? column : { ...column, width: addedColumnWidth };
  });
}

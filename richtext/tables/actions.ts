import type { HtmlEditor } from "#richtext/core";
import {
  DeleteCellCommand,
  InsertCellCommand,
  MergeCellsCommand,
  SplitCellCommand,
} from "./commands/cells.ts";
import {
  ClearCellCommand,
  ClearTableCommand,
  CopyCellCommand,
  CopyTableCommand,
  CutCellCommand,
  PasteCellCommand,
} from "./commands/content.ts";
import {
  AddColumnCommand,
  AddRowCommand,
  DeleteColumnCommand,
  DeleteRowCommand,
  DeleteTableCommand,
} from "./commands/rows-and-columns.ts";
import { SelectAllCellsCommand, SelectColumnCommand, SelectRowCommand } from "./commands/selection.ts";
import { AutoFitTableCommand, AutoResizeColumnsCommand } from "./commands/sizing.ts";
import type { TableCommand } from "./commands/table-command.ts";
import { ExportTableCommand, ImportTableCommand, SortTableCommand } from "./data/data-commands.ts";
import { FormatCellCommand } from "./look/cell-format-popup.ts";
import { TablePropertiesCommand } from "./look/table-properties-popup.ts";

interface Target {
  editor: HtmlEditor;
  table: HTMLElement;
  cell: HTMLElement;
}

export type TableAction = keyof typeof commandsByAction | "edit-lazy-table" | "fill-table";

const runsLeft = (cell: HTMLElement): boolean => cell.matches(":dir(rtl)");

/** The command that each entry of the table menu runs. */
export const commandsByAction = {
  "add-row-above": ({ cell }) => new AddRowCommand(cell, true),
  "add-row-below": ({ cell }) => new AddRowCommand(cell, false),
  "add-col-left": ({ cell }) => new AddColumnCommand(cell, !runsLeft(cell)),
  "add-col-right": ({ cell }) => new AddColumnCommand(cell, runsLeft(cell)),
  "insert-cell-left": ({ cell }) => new InsertCellCommand(cell, runsLeft(cell) ? "right" : "left"),
  "insert-cell-right": ({ cell }) => new InsertCellCommand(cell, runsLeft(cell) ? "left" : "right"),
  "insert-cell-top": ({ cell }) => new InsertCellCommand(cell, "top"),
  "insert-cell-bottom": ({ cell }) => new InsertCellCommand(cell, "bottom"),
  "delete-row": ({ table, cell }) => new DeleteRowCommand(table, cell),
  "delete-col": ({ table, cell }) => new DeleteColumnCommand(table, cell),
  "delete-cell": ({ cell }) => new DeleteCellCommand(cell),
  "delete-table": ({ table }) => new DeleteTableCommand(table),
  "clear-cell": ({ cell }) => new ClearCellCommand(cell),
  "clear-table": ({ table }) => new ClearTableCommand(table),
  "copy-table": ({ table }) => new CopyTableCommand(table),
  "copy-cell": ({ cell }) => new CopyCellCommand(cell),
  "cut-cell": ({ cell }) => new CutCellCommand(cell),
  "paste-cell": ({ cell }) => new PasteCellCommand(cell),
  "merge-cells-horizontal": ({ cell }) => new MergeCellsCommand(cell, "horizontal"),
  "merge-cells-vertical": ({ cell }) => new MergeCellsCommand(cell, "vertical"),
  "split-cell-horizontal": ({ cell }) => new SplitCellCommand(cell, "horizontal"),
  "split-cell-vertical": ({ cell }) => new SplitCellCommand(cell, "vertical"),
  "select-all": ({ table }) => new SelectAllCellsCommand(table),
  "select-row": ({ cell }) => new SelectRowCommand(cell),
  "select-column": ({ cell }) => new SelectColumnCommand(cell),
  "format-cell": ({ editor, cell }) => new FormatCellCommand(editor, cell),
  "table-properties": ({ editor, table }) => new TablePropertiesCommand(editor, table),
  "sort-table": ({ editor, table }) => new SortTableCommand(editor, table),
  "resize-columns": ({ table }) => new AutoResizeColumnsCommand(table),
  "auto-fit": ({ table }) => new AutoFitTableCommand(table),
  "export-table": ({ editor, table }) => new ExportTableCommand(editor, table),
  "import-table": ({ editor }) => new ImportTableCommand(editor),
} satisfies Record<string, (target: Target) => TableCommand>;

/** Completes a table from the rows that the user confirmed. */
import { largest } from "./arithmetic.ts";
import { inColumn, type TableLine, TableLineComparerByVerPos } from "./cells/line.ts";
import type { ColumnDescription } from "./columns/column-description.ts";
import { extractLines } from "./extract.ts";
import { CreateItemText, FillRegexpColumns } from "./extraction/item-text.ts";
import { findModel, type TableModel } from "./model/table-model.ts";
import {
  type FullText,
  type FulltextContainer,
  FulltextContainerSimple,
  textHeightOf,
} from "./page/fulltext.ts";
import { TableParams } from "./params.ts";
import { PrepareLearn } from "./training/line-pairs.ts";
import { MakeLinesConsistent, SelectTrainableLines, TrainTable } from "./training/train-table.ts";

/** What the completions of one table in one document pass on to each other. */
export class CompletionMemory {
  CurrentTACModels: TableModel[] = [];
  /** The rows that the last completion added. Those that the user then passed over are learned as false. */
  foundLines: TableLine[] = [];
}

/**
 * Returns the given rows, now confirmed and fitted to their text, followed by the rows found after them.
 * The parameters are copied and scaled to the document's text. Without a memory, calls are independent.
 */
export function TableAutoCompletionJS(
  lines: readonly TableLine[],
  fullText: FullText,
  params = new TableParams(),
  memory?: CompletionMemory,
): TableLine[] {
  const scaled = params.ScaledTo(
    textHeightOf(fullText.filter((_, page) => lines.some((line) => line.PageNumber === page))),
  );
  const container = new FulltextContainerSimple(fullText, undefined, scaled);
  for (const line of lines) {
    line.Shrink(container, scaled);
    line.Confirmed = true;
  }
  return TableAutoCompletion(lines, container, scaled, [], memory);
}

/** The configured columns give their type and cut rule by name, and add the columns that are found by pattern. */
export function TableAutoCompletion(
  lines: readonly TableLine[],
  container: FulltextContainer,
  params: TableParams,
  configuredColumns: readonly ColumnDescription[],
  memory = new CompletionMemory(),
): TableLine[] {
  if (IsNewTacDocument(lines, memory.CurrentTACModels)) Object.assign(memory, new CompletionMemory());
  for (const line of lines) line.ComplementCellValues(container, params);
  const examples = SelectTrainableLines(
    MakeLinesConsistent(asPrinted(lines, container, configuredColumns, params), params),
  );
  if (!examples.length) return [...lines];

  const lastPage = largest(examples.map((line) => line.PageNumber));
  const lastTop = largest(
    examples.filter((line) => line.PageNumber === lastPage).map((line) => line.TopOfLastCell),
  );
  const isAfterExamples = (line: TableLine) =>
    line.LastPageNumber > lastPage || (line.PageNumber === lastPage && line.TopOfLastCell > lastTop);
  const pairs = PrepareLearn(
    memory.foundLines.filter((line) => !isAfterExamples(line)),
    lines.map((line) => line.clone()),
    params,
  );
  const rejected = pairs.flatMap(({ found, corrected }) => (found && !corrected ? found : []));

  const { models, trainingLines } = TrainTable(
    [...examples, ...rejected],
    memory.CurrentTACModels,
    container,
    params,
  );
  for (const model of models) {
    const isKnown = ({ Name }: ColumnDescription) =>
      model.ColumnDescriptionsRegExp.some((column) => column.Name === Name);
    model.ColumnDescriptionsRegExp.push(
      ...configuredColumns.filter((column) => column.IsSearchableByRegExp && !isKnown(column)),
    );
  }
  for (const { OriginalLineNumber, CreatorModelId } of examples)
    Object.assign(lines[OriginalLineNumber] ?? {}, { CreatorModelId });

  const confirmed = trainingLines.filter((line) => line.Confirmed);
  const found = extractLines(container, models, confirmed, params).filter(
    (line) => !line.Confirmed && isAfterExamples(line),
  );
  memory.CurrentTACModels = models;
  memory.foundLines = found.map((line) => line.clone());
  const table = [...lines, ...found.sort(TableLineComparerByVerPos)];
  CreateItemText(table, container, params);
  FillRegexpColumns(table, container, models, params);
  return table;
}

/** No row comes from the remembered models, or some row comes from others. */
function IsNewTacDocument(lines: readonly TableLine[], models: readonly TableModel[]): boolean {
  const ids = lines.flatMap((line) => line.CreatorModelId ?? []);
  return !ids.length || ids.some((id) => !findModel(models, id));
}

/**
 * Copies of the rows with the page's own text, since the user's values may be corrected or reformatted.
 * Each copy's `OriginalLineNumber` is the index of its row.
 */
function asPrinted(
  lines: readonly TableLine[],
  container: FulltextContainer,
  configuredColumns: readonly ColumnDescription[],
  params: TableParams,
): TableLine[] {
  const copies = lines.map((line, index) => {
    const cells = line.presentCells.flatMap((cell) => {
      const { Type, Cut } =
        configuredColumns.find(({ Name }) => Name === cell.Name) ?? cell.ColumnDescription;
      const printed =
        cell.Name !== params.CreateItemText &&
        line.readCell(inColumn(cell, { Type, Cut, Shared: false }), container, params);
      return printed || [];
    });
    return Object.assign(line.withCells([...cells, ...line.RegexpCells]), {
      Confirmed: true,
      OriginalLineNumber: index,
    });
  });
  // A column whose confirmed text doesn't read as its type, such as "12 kg", is searched as plain text.
  const cells = copies.flatMap((line) => line.presentCells).filter(({ Value }) => Value);
  const unreadable = new Set(cells.filter((cell) => cell.IsNormalizable === false).map(({ Name }) => Name));
  for (const cell of cells.filter(({ Name }) => unreadable.has(Name))) {
    cell.ColumnDescription.Type = "Generic";
    cell.IsNormalizable = undefined;
  }
  return copies;
}

/** Translates between a document's table and the table engine, which works in image pixels. */
import {
  ColumnDescription,
  type CompletionMemory,
  type OcrWord,
  TableAutoCompletionJS,
  TableCell,
  type TableItemType,
  TableLine,
  type TableParams,
  toRectangle,
} from "#capture/engines/table";
import { perfStat } from "../base/perf-stat.ts";
import { type DocumentField, DocumentFieldValue } from "./document-field.ts";
import type { OcrPageData } from "./ocr-data.ts";
import { OcrWordIndex } from "./ocr-word-index.ts";
import { PageRectangle } from "./page-rectangle.ts";

/** What is needed of a `PageNode`. */
export interface TablePage {
  id: number | undefined;
  classifyResults: { fullPageOcrData: OcrPageData | undefined } | undefined;
  /** Image pixels for each unit of the page coordinates. */
  imageScale: { x: number; y: number };
}

/** The rows after the first `confirmedCount`, each with one unparsed value for every column. */
export const findTableRows = perfStat("TableSection.autocomplete")(function findTableRows(
  columns: readonly DocumentField[],
  confirmedCount: number,
  pages: readonly TablePage[],
  params: TableParams | undefined,
  memory: CompletionMemory,
): DocumentFieldValue[][] {
  const examples = Array.from(
    { length: confirmedCount },
    (_, row) => toLine(columns, row, pages) ?? [],
  ).flat();
  if (!examples.length) return [];
  return TableAutoCompletionJS(examples, pages.map(wordsOf), params, memory)
    .slice(examples.length)
    .map((line) => columns.map((column) => toValue(line, column, pages)));
});

/** Nothing for a row without a place. A row may go on to the next page. */
function toLine(
  columns: readonly DocumentField[],
  row: number,
  pages: readonly TablePage[],
): TableLine | undefined {
  const placed = columns.flatMap((column) => {
    const value = column.data.get(row);
    const pageIndex = pages.findIndex(({ id }) => id === value?.pageId);
    const scale = pages[pageIndex]?.imageScale;
    if (!value || !scale || value.locationRect.isEmpty) return [];
    return [{ column, pageIndex, zone: toRectangle(value.locationRect.scaled(scale.x, scale.y)) }];
  });
  if (!placed.length) return undefined;
  const firstPage = Math.min(...placed.map(({ pageIndex }) => pageIndex));
  const cells = placed
    .filter(({ pageIndex }) => pageIndex <= firstPage + 1)
    .map(
      ({ column, pageIndex, zone }) =>
        new TableCell(new ColumnDescription(column.name, itemTypeOf(column), pageIndex > firstPage), zone),
    );
  return new TableLine(cells, firstPage);
}

function toValue(line: TableLine, column: DocumentField, pages: readonly TablePage[]): DocumentFieldValue {
  const cell = line.presentCells.find(({ Name }) => Name === column.name);
  const page = pages[cell ? line.GetCellPageNumber(cell) : line.PageNumber];
  if (!cell || !page) return new DocumentFieldValue({ pageId: page?.id });
  const { Left: left, Top: top, Width: width, Height: height } = cell.Zone;
  const { x, y } = page.imageScale;
  return new DocumentFieldValue({
    value: cell.Value.replace(column.docTypeField?.control.multiLine ? /[ \t]+/g : /\s+/g, " ").trim(),
    pageId: page.id,
    locationRect: new PageRectangle({ left, top, width, height }).scaled(1 / x, 1 / y),
  });
}

function itemTypeOf({ docTypeField: definition }: DocumentField): TableItemType {
  if (definition?.indexFieldType === "DateTime") return "Date";
  if (definition?.indexFieldType !== "Number")
    return definition?.control.multiLine ? "Description" : "Generic";
  return ["Amount", "Currency"].includes(definition.indexFieldSubtype) ? "Amount" : "Number";
}

function wordsOf({ classifyResults }: TablePage): OcrWord[] {
  const { words } = new OcrWordIndex(classifyResults?.fullPageOcrData?.characters ?? []);
  return words.map(({ value, rectangle, characters }) => ({
    text: value,
    ...rectangle.toJson(),
    // Some recognizers give a box only to the word's first character, or the word's box to all of them.
    chars: characters.some(
      (character, index) =>
        character.rectangle.isEmpty || (index > 0 && character.rectangle.left === rectangle.left),
    )
      ? undefined
      : characters.map((character) => ({ text: character.value, ...character.rectangle.toJson() })),
  }));
}

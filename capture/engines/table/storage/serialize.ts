/** Writes models as the text that is stored, and as a dump for people. */
import { quantities } from "../cells/cell.ts";
import { type ColumnDescription, expansions } from "../columns/column-description.ts";
import { type BooleanModelParam, Keyword, type StatisticsNumber } from "../columns/statistics.ts";
import type { ColumnModel } from "../model/column-model.ts";
import type { TableHalfModel } from "../model/half-model.ts";
import type { TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import * as format from "./format.ts";

/**
 * The version comes first and is joined to the models with the same separator that parts them, so
 * a reader splits once and takes the first piece as the version. Without models the text is just
 * the version.
 */
export function SerializeModels(models: readonly TableModel[]): string {
  return [format.CurrentModelVersion, ...models.map(writeModel)].join(format.SeparatorModels);
}

/**
 * Parts have no labels, only places: three stand before the columns and three after them. The
 * number of columns isn't written, so it follows from how many parts are left in between. A page
 * break of "True" is stored as 1, its index in the codes.
 */
function writeModel(model: TableModel): string {
  return [
    model.Id,
    format.pageBreakCodes.indexOf(model.PageBreak),
    model.NumSuccessfulRows,
    ...model.ColumnDescriptions.map(writeColumn),
    writeStatistics(model.LineDistance),
    writeHalfModel(model.Positive),
    writeHalfModel(model.Negative),
  ].join(format.SeparatorBig);
}

/**
 * Five parts come first, then one string of answers for each side in the order of `expansions`, so
 * changing that order changes what stored text means.
 */
function writeColumn(column: ColumnDescription): string {
  return [
    column.Name,
    format.alignmentCodes.indexOf(column.Alignment),
    column.OnFollowingPage ? "p1" : "p0",
    writeStatistics(column.HorOffsetL),
    writeStatistics(column.HorOffsetR),
    ...expansions.map((side) => writeAnswers(column[side])),
  ].join(format.SeparatorMedium);
}

/**
 * Learned columns and vectors share one nested form: groups of fields, each field a statistics or
 * a keyword. With no vectors the last part is empty, but its separator is still written.
 */
function writeHalfModel({ NumTrainedRows, ColumnModels, Vectors }: TableHalfModel): string {
  const columns = ColumnModels.map((column) => format.columnModelFields.map((name) => column[name]));
  const writeAll = (groups: (Keyword | StatisticsNumber)[][]) =>
    groups.map((fields) => fields.map(writeField).join(format.SeparatorFiner)).join(format.SeparatorFine);
  return [NumTrainedRows, writeAll(columns), writeAll(Vectors.map((vector) => vector.distances))].join(
    format.SeparatorMedium,
  );
}

/**
 * A keyword starts with its number of classes, followed by the count of each class, so a class is
 * known by its place.
 */
const writeField = (field: Keyword | StatisticsNumber) =>
  field instanceof Keyword
    ? [field.numClasses, ...field.textClassCounts].join(format.SeparatorFinest)
    : writeStatistics(field);

/**
 * Only the count and the history are stored; the average and deviation are not. A count of 3 with
 * the history 10, 8, 12 gives "3;10;8;12". An inverted statistics throws, which ends the whole
 * serialization and not just this model.
 */
function writeStatistics({ inverted, Count, history }: StatisticsNumber): string {
  if (inverted) throw new Error("No serialization possible for inverted statistics number.");
  return [Count, ...history].join(format.separator);
}

/**
 * Each answer is one character, so no separator is needed: true, false, null becomes "+-0". The
 * characters have to match the keys of `answerCodes`.
 */
const writeAnswers = ({ history }: BooleanModelParam) =>
  history.map((answer) => (answer === null ? "0" : answer ? "+" : "-")).join("");

/** What a model has learned. The pages supply examples for the word classes. */
export function Dump(model: TableModel, container: FulltextContainer): string {
  const words = Array.from(
    { length: container.Length },
    (_, page) => container.GetNthPage(page)?.Geowords ?? [],
  );
  // The set keeps each word once, in the order of first appearance, so the examples of a word
  // class don't repeat.
  const vocabulary = [...new Set(words.flat().map(({ Value }) => Value))];
  const dumpHalf = (half: TableHalfModel) =>
    half.ColumnModels.flatMap((column) => dumpColumn(column, vocabulary));
  return [
    `Model begin: ${model.Id}`,
    `\tSuccessfulRows: ${model.NumSuccessfulRows}`,
    `\tTrainedRowsPositive: ${model.Positive.NumTrainedRows}`,
    `\tTrainedRowsNegative: ${model.Negative.NumTrainedRows}`,
    ...model.ColumnDescriptions.map(
      ({ Name, OnFollowingPage, Alignment }) =>
        `\tColumn '${Name}', onFollowingPage '${OnFollowingPage ? "True" : "False"}', alignment '${Alignment}'`,
    ),
    "\tPositive",
    ...dumpHalf(model.Positive),
    "\tNegative",
    ...dumpHalf(model.Negative),
  ].join("\n");
}

function dumpColumn(column: ColumnModel, vocabulary: readonly string[]): string[] {
  return [
    `\t\tColumn '${column.Description.Name}'`,
    ...quantities.map((name) => `\t\t\t${name}: ${dumpStatistics(column[name])}`),
    `\t\t\tSyntax: ${dumpKeyword(column.syntax, vocabulary)}`,
    `\t\t\tLeftKey: ${dumpKeyword(column.leftKey, vocabulary)}`,
    `\t\t\tLeftKey2: ${dumpKeyword(column.leftKey2, vocabulary)}`,
  ];
}

/**
 * Equal values are gathered into ascending runs: 3, 1, 3 is shown as "1(1×); 3(2×).". An empty
 * history leaves out the runs and their final dot.
 */
function dumpStatistics({ Average, StdDev, history }: StatisticsNumber): string {
  const runs = [...new Set(history)]
    .sort((a, b) => a - b)
    .map((value) => `${value}(${history.filter((other) => other === value).length}×)`);
  return `Average: ${Average}. StdDev: ${StdDev}. ${runs.join("; ")}${runs.length ? "." : ""}`;
}

function dumpKeyword(keyword: Keyword, vocabulary: readonly string[]): string {
  // Indexes are paired with counts before filtering, as the index is the word class. Classes
  // counted only once are left out.
  const frequent = [...keyword.textClassCounts.entries()]
    .filter(([, count]) => count >= 2)
    .sort((a, b) => b[1] - a[1]);
  // A keyword keeps counts but no words, so examples are found by hashing the vocabulary again.
  // They are words of the given pages that fall into the class, not necessarily words it was
  // trained with. Class 0 is shown as a dot without a search.
  const examplesOf = (wordClass: number) =>
    wordClass ? vocabulary.filter((word) => keyword.GetHashcode(word) === wordClass).slice(0, 5) : ["."];
  return frequent
    .slice(0, 5)
    .map(([wordClass, count]) => `${count}× e.g. ${examplesOf(wordClass).map((word) => `'${word}'`)}; `)
    .join("");
}

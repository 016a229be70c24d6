/** Reads stored models of the current and of all older versions. */
import { messageOf } from "#base/result";
import { at, parseInteger, parseInvariant, roundHalfEven } from "../arithmetic.ts";
import { ColumnDescription, expansions } from "../columns/column-description.ts";
import { BooleanModelParam, Keyword, type StatisticsNumber } from "../columns/statistics.ts";
import type { TableHalfModel } from "../model/half-model.ts";
import { TableModel } from "../model/table-model.ts";
import type { TableParams } from "../params.ts";
import * as format from "./format.ts";

/**
 * A damaged model is traced and skipped. With configured columns, the models take their types and cut rules,
 * and those without any such column are left out.
 */
export function DeserializeModels(
  text: string | undefined,
  params: TableParams,
  configuredColumns?: readonly ColumnDescription[],
): TableModel[] {
  // An empty list is a mistake of the caller, whereas `undefined` means that no configuration
  // applies and the models stay as stored.
  if (configuredColumns?.length === 0) throw new RangeError("No table columns configured");
  if (!text) return [];
  // Gives a list of one result or of none, so that `flatMap` drops a failed model and goes on with
  // the next.
  const attempt = <T>(failure: string, read: () => T): T[] => {
    try {
      return [read()];
    } catch (error) {
      params.trace?.(`${failure} ${messageOf(error)} : ${text}`, 1);
      return [];
    }
  };
  const [head = "", ...parts] = text.split(format.SeparatorModels);
  // If this fails, the version stays 0 and the models are still tried, each in an attempt of its
  // own.
  const [version = 0] = attempt("Could not read model version.", () => parseInteger(head));
  const models = parts.flatMap((part) =>
    attempt("Could not deserialize model.", () => readModel(version, part, params)),
  );
  return models.filter((model) => {
    const isCompatible = !configuredColumns || model.ApplyConfiguration(configuredColumns);
    if (!isCompatible)
      params.trace?.("Ignored table model since it is incompatible with configuredColumns", 2);
    return isCompatible;
  });
}

/**
 * Takes the fields strictly in stored order, so a moved call would read another member's data.
 * Anything thrown here costs only this model.
 */
function readModel(version: number, text: string, params: TableParams): TableModel {
  if (version > format.CurrentModelVersion)
    throw new Error(`Cannot deserialize to TableModel because model version is too recent: ${version}`);
  const [id = "", ...fields] = text.split(format.SeparatorBig);
  // Before version 10, the edges of the first column, and later of the last, followed the columns.
  const numEdges = version >= 10 ? 0 : version >= 8 ? 4 : 2;
  // The column count isn't stored but follows from the other fields: page break, successful rows,
  // edges, and the last three for line distance and the two half models. In version 10, 8 fields
  // leave 8 - 1 - 1 - 0 - 3 = 3 columns.
  const numColumns = fields.length - Number(version >= 6) - Number(version >= 9) - numEdges - 3;
  if (numColumns < 1) throw new Error(`Cannot deserialize to TableModel: ${text}`);

  const next = () => fields.shift() ?? "";
  const pageBreak = version >= 6 ? at(format.pageBreakCodes, parseInteger(next())) : "False";
  const successfulRows = version >= 9 ? parseInteger(next()) : undefined;
  // `splice` takes the columns out of `fields`, so that `next` goes on with what follows them.
  const columns = fields.splice(0, numColumns).map((field) => readColumn(version, field, params));
  const edges = [at(columns, 0), at(columns, numColumns - 1)].flatMap((column) => [
    column.HorOffsetL,
    column.HorOffsetR,
  ]);
  // Versions 8 and 9 fill all four edges, older ones just the first column's two, and from version
  // 10 on `readColumn` has already read them. A single column is first and last at once, so its
  // second pair replaces the first.
  for (const edge of edges.slice(0, numEdges)) readStatistics(version, next(), edge);

  // The half models are filled in place, so the model must exist before their texts are read.
  const model = new TableModel(columns, params, pageBreak);
  model.Id = id;
  for (const column of model.ColumnDescriptions) column.Shared = model.Shared;
  readStatistics(version, next(), model.LineDistance);
  readHalfModel(version, next(), model.Positive);
  readHalfModel(version, next(), model.Negative);
  // Older versions didn't store this number. The fallback is taken after both halves have received
  // their trained rows and before version 1's negative count is replaced.
  model.NumSuccessfulRows = successfulRows ?? model.NumAllTrainedRows;
  if (version === 1) model.Negative.NumTrainedRows = 1;
  return model;
}

function readColumn(version: number, text: string, params: TableParams): ColumnDescription {
  const fields = split(
    text,
    format.SeparatorMedium,
    version >= 10 ? 9 : version >= 5 ? 3 : 2,
    "ColumnDescription",
  );
  // The pattern flag is indexed without `at` because it is absent before version 5, which then
  // counts as not set.
  const column = new ColumnDescription(at(fields, 0), "Generic", fields[2] === "p1", false, params);
  column.Alignment = at(format.alignmentCodes, parseInteger(at(fields, 1)));
  // Older columns end here; `readModel` fills their edges from separate fields where the version
  // has them.
  if (version < 10) return column;
  readStatistics(version, at(fields, 3), column.HorOffsetL);
  readStatistics(version, at(fields, 4), column.HorOffsetR);
  for (const [index, side] of expansions.entries()) column[side] = readAnswers(at(fields, 5 + index));
  return column;
}

function readHalfModel(version: number, text: string, half: TableHalfModel): void {
  const [rows = "", columnsText = "", vectorsText = ""] = split(
    text,
    format.SeparatorMedium,
    3,
    "TableHalfModel",
  );
  const columns = columnsText.split(format.SeparatorFine);
  if (columns.length !== half.ColumnModels.length)
    throw new Error("Cannot deserialize to TableHalfModel: Unexpected number of columns");
  // Before version 9 the number may be fractional; halves round to the even neighbor, so 2.5
  // becomes 2.
  half.NumTrainedRows = version >= 9 ? parseInteger(rows) : roundHalfEven(parseInvariant(rows));

  // Pairs parts and fields by position, so the order of `fields` is the storage order, and a
  // differing count throws.
  const readFields = (group: string, fields: readonly (Keyword | StatisticsNumber)[], type: string) => {
    const parts = split(group, format.SeparatorFiner, fields.length, type);
    for (const [index, field] of fields.entries()) {
      if (field instanceof Keyword) readKeyword(at(parts, index), field);
      else readStatistics(version, at(parts, index), field);
    }
  };
  for (const [index, column] of half.ColumnModels.entries()) {
    readFields(
      at(columns, index),
      format.columnModelFields.map((name) => column[name]),
      "ColumnModel",
    );
  }
  // Without vector texts the vectors keep the state they were constructed with.
  if (!vectorsText) return;
  const vectors = split(vectorsText, format.SeparatorFine, half.Vectors.length, "TableHalfModel");
  for (const [index, vector] of half.Vectors.entries())
    readFields(at(vectors, index), vector.distances, "Vector");
}

function readKeyword(text: string, keyword: Keyword): void {
  const [length, ...counts] = split(text, format.SeparatorFinest, keyword.numClasses + 1, "Keyword").map(
    parseInteger,
  );
  // The class count is stored in front of the counts and must agree too, since counts for other
  // classes can't be assigned to these.
  if (length !== keyword.numClasses)
    throw new Error(`Unexpected length, cannot deserialize to Keyword: ${text}`);
  keyword.textClassCounts = counts;
  // The sum isn't stored, so it has to follow the new counts.
  keyword.RecomputeSum();
}

function readStatistics(version: number, text: string, statistics: StatisticsNumber): void {
  const parts = text.split(format.separator);
  if (version === 1) statistics.history = DeserializeLegacy(parts);
  else {
    // The first part tells how many values follow. A negative count reads as 0, too few values
    // throw, and surplus parts are ignored.
    const count = Math.max(0, parseInteger(at(parts, 0)));
    if (count >= parts.length) throw new Error("Cannot deserialize to StatisticsNumber");
    statistics.history = parts.slice(1, count + 1).map(parseInvariant);
  }
  statistics.Update();
}

/** Version 1 stored the sum, the sum of squares and the count. */
function DeserializeLegacy(parts: readonly string[]): number[] {
  if (parts.length !== 3) throw new Error("Cannot deserialize to StatisticsNumber");
  const [sum = 0, squares = 0, count = 0] = parts.map(parseInvariant);
  const mean = count ? sum / count : 0;
  const deviation = count >= 2 ? Math.sqrt(Math.max(0, (squares - sum ** 2 / count) / (count - 1))) : 0;
  return [mean, mean - deviation, mean + deviation];
}

function readAnswers(text: string): BooleanModelParam {
  const answers = [...text].map((character) => {
    const answer = format.answerCodes.get(character);
    // Compared with `undefined`, since a falsy answer is still a valid one. Empty text gives no
    // answers.
    if (answer === undefined) throw new Error(`Cannot deserialize to BooleanModelParam: ${text}`);
    return answer;
  });
  return new BooleanModelParam(answers);
}

/**
 * The exact count lets callers index the parts by position. Empty text still yields one empty
 * part.
 */
function split(text: string, separator: string, count: number, type: string): string[] {
  const parts = text.split(separator);
  if (parts.length !== count) throw new Error(`Cannot deserialize to ${type}: ${text}`);
  return parts;
}

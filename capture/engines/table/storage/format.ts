/** The constants of the stored text of models. Stored models can only be read with the values that wrote them. */
import type { Alignment } from "../model/column-description.ts";
import type { PageBreak } from "../model/table-model.ts";

export const CurrentModelVersion = 10;

/** Control characters, so that every printable column name is legal. From the outermost level inwards. */
export const SeparatorModels = "\u001c";
export const SeparatorBig = "\u001d";
export const SeparatorMedium = "\u001e";
export const SeparatorFine = "\u001f";
export const SeparatorFiner = "\u0011";
export const SeparatorFinest = "\u0012";
/** Between the values of a statistics. */
export const separator = ";";

/** A member's index is its stored code. */
export const pageBreakCodes: readonly PageBreak[] = ["False", "True", "True0"];
export const alignmentCodes: readonly Alignment[] = ["Left", "Right", "Undetermined"];

export const answerCodes = new Map([
  ["+", true],
  ["-", false],
  ["0", null],
]);

/** The fields of a column model in their stored order. */
export const columnModelFields = [
  "DigitPercentage",
  "Height",
  "Width",
  "syntax",
  "leftKey",
  "leftKey2",
  "NumChars",
  "NumGeowords",
  "NumShortlines",
  "NumLines",
  "WhiteLeft",
  "WhiteAbove",
  "WhiteRight",
  "WhiteBelow",
] as const;

export function CheckColumnNameIsLegal(name: string): void {
  const separators = [
    SeparatorModels,
    SeparatorBig,
    SeparatorMedium,
    SeparatorFine,
    SeparatorFiner,
    SeparatorFinest,
  ];
  if (separators.some((character) => name.includes(character))) {
    throw new RangeError(`The column name ${JSON.stringify(name)} holds a separator of stored models.`);
  }
}

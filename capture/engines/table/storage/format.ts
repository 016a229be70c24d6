/** The constants of the stored text of models. Stored models can only be read with the values that wrote them. */
import type { Alignment } from "../columns/column-description.ts";
import type { PageBreak } from "../model/table-model.ts";

export * from "../columns/separators.ts";

export const CurrentModelVersion = 10;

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

/**
 * They separate the parts of stored models, from the outermost level inwards. Control characters, so that every printable
 * column name is legal.
 */
export const SeparatorModels = "\u001c";
export const SeparatorBig = "\u001d";
export const SeparatorMedium = "\u001e";
export const SeparatorFine = "\u001f";
export const SeparatorFiner = "\u0011";
export const SeparatorFinest = "\u0012";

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

/** Helps with typing a date: the delimiter after a complete day, month or year comes and goes by itself. */
import type { DateLocaleInfo } from "#base/culture";

/** An edit at the end of the text. */
export interface TextEdit {
  before: string;
  after: string;
  inputType: string;
}

/** The text that the field shows after an edit. */
export function adjustDelimiters(edit: TextEdit, info: DateLocaleInfo, withTime: boolean): string {
  const { before, after, inputType } = edit;
  const delimiter = info.dateDelimiter;
  if (!delimiter) return after;
  const pieces = (withTime ? info.placeHolder : info.placeHolderNoTime).split(delimiter);

  if (inputType.startsWith("delete")) {
    const removesField =
      inputType === "deleteContentBackward" &&
      after === before.slice(0, -1) &&
      before.endsWith(delimiter) &&
      hasJustRemovedPartOfDateDelimiter(after, pieces, delimiter);
    return removesField ? after.slice(0, -delimiter.length) : after;
  }
  // Only a typed digit is one too many. A pasted text without its last digit could name another date, and words and blanks
  // take no digit from the time.
  const isTooLong = after.replace(/\P{Nd}/gu, "").length > (withTime ? 12 : 8);
  if (isTooLong) return after.slice(0, -1) === before && /\p{Nd}$/u.test(after) ? before : after;
  // The user types the delimiter that has just been added, or another sign in its place.
  const typed = before.endsWith(delimiter) && after.startsWith(before) ? after.slice(before.length) : "";
  if (typed.length === 1 && delimiter.includes(typed)) return before;
  if (/^[^\p{Nd}a-z]$/iu.test(typed)) return before.slice(0, -delimiter.length) + typed;
  return endsWithCompleteField(after, pieces, delimiter) ? after + delimiter : after;
}

/** Whether the text is one character short of a complete field with its delimiter. */
function hasJustRemovedPartOfDateDelimiter(text: string, pieces: string[], delimiter: string): boolean {
  return endsWithCompleteField(text.slice(0, text.length - delimiter.length + 1), pieces, delimiter);
}

/** Only the first two fields are followed by a delimiter. A pattern that starts with the time has other pieces. */
function endsWithCompleteField(text: string, pieces: string[], delimiter: string): boolean {
  const fields = text.split(delimiter);
  const piece = pieces[fields.length - 1] ?? "";
  if (fields.length > 2 || !/^[DMY]+$/.test(piece)) return false;
  return (piece.includes("Y") ? /^\p{Nd}{4}$/u : /^\p{Nd}{2}$/u).test(fields.at(-1) ?? "");
}

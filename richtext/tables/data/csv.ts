/**
 * The rows of delimited text, without the white space around the whole. Fields aren't trimmed.
 * Throws when a quoted field never ends, or when the text is binary data.
 */
export function readCsv(text: string, delimiter = ","): string[][] {
  const { rows, isFieldOpen } = scan(trimAround(text, delimiter), delimiter);
  if (isFieldOpen || text.includes("\0")) throw new Error("Invalid CSV format");
  return rows;
}

/** The fields of one line. A quote that is left open runs to its end. */
export function parseCSVRow(line: string, delimiter = ","): string[] {
  return scan(line, delimiter).rows.flat();
}

/** The one that separates most fields of the first line. Countries with a decimal comma use ";". */
export function delimiterOf(text: string): string {
  const [line = ""] = text
    .trimStart()
    .replace(/"(?:[^"]|"")*"/g, "")
    .split("\n", 1);
  const countOf = (delimiter: string) => line.split(delimiter).length;
  return [",", ";", "\t"].reduce((best, other) => (countOf(other) > countOf(best) ? other : best));
}

export function writeCsv(rows: string[][], delimiter = ","): string {
  const writeRow = (fields: string[], row: number) =>
    fields.map((field, column) => {
      const startsText = row === 0 && column === 0;
      const endsText = row === rows.length - 1 && column === fields.length - 1;
      // Reading trims the whole text, which would take blanks and empty lines at its ends.
      const wouldBeTrimmed =
        field === ""
          ? (startsText || endsText) && fields.length === 1
          : (startsText && /^\s/.test(field)) || (endsText && /\s$/.test(field));
      const isQuoted = wouldBeTrimmed || field.includes(delimiter) || /["\n]/.test(field);
      return isQuoted ? `"${field.replaceAll('"', '""')}"` : field;
    });
  return rows.map((fields, row) => writeRow(fields, row).join(delimiter)).join("\n");
}

/** Only a quote at the start of a field can hold line breaks, so that a stray one (5" pipe) affects one row at most. */
function scan(text: string, delimiter: string): { rows: string[][]; isFieldOpen: boolean } {
  let fields: string[] = [];
  const rows = [fields];
  let field = "";
  let quoting: "none" | "field" | "inline" = "none";
  for (let index = 0; index < text.length; index++) {
    const [character, next] = [text[index], text[index + 1]];
    if (character === '"') {
      if (quoting === "none") quoting = field.trim() === "" ? "field" : "inline";
      else if (next === '"') field += text[index++];
      else quoting = "none";
    } else if (quoting !== "field" && (character === "\n" || (character === "\r" && next === "\n"))) {
      if (character === "\r") index++;
      fields.push(field);
      [fields, field, quoting] = [[], "", "none"];
      rows.push(fields);
    } else if (quoting === "none" && character === delimiter) {
      fields.push(field);
      field = "";
    } else field += character;
  }
  fields.push(field);
  return { rows, isFieldOpen: quoting === "field" };
}

/** A tab that delimits an empty first or last field isn't white space. */
function trimAround(text: string, delimiter: string): string {
  const isSpace = (character = "") => character !== delimiter && /\s/.test(character);
  let [start, end] = [0, text.length];
  while (isSpace(text[start])) start++;
  while (end > start && isSpace(text[end - 1])) end--;
  return text.slice(start, end);
}

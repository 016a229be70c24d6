/** Finds where on a document's pages a typed value stands. */
import { diffChars } from "diff";
import { serviceInjector } from "../base/config.ts";
import { DateParser } from "../base/date-parser.ts";
import type { DocTypeField } from "./doc-type-field.ts";
import type { DocumentFieldValue } from "./document-field.ts";
import type { FieldSelection } from "./field-validation.ts";
import type { OcrPageData } from "./ocr-data.ts";
import { joinDigitGroups, type OcrWord, OcrWordIndex, withoutSentenceEnd } from "./ocr-word-index.ts";
import { PageRectangle } from "./page-rectangle.ts";
import type { TablePage } from "./table-completion.ts";
import { ZurService } from "./zur-service.ts";

/** In page coordinates. */
export interface TextPlace {
  pageId: number;
  locationRect: PageRectangle;
}

/** Lines of a table row that a cell may lie from the others. */
const maxLinesApart = 3;

/** A recognizer gets about one letter of so many wrong. */
const lettersPerMistake = 8;

/**
 * Where a typed text, or a value, is printed that a field should have. Nothing when it isn't, or when it could be any of
 * several cells in a table's row.
 * @param pages in the order in which to search them
 * @param mayGuess takes the first of such cells
 * @param near where the value was read. The text keeps that place if it only corrects a misread letter.
 */
export function findTypedText(
  selection: FieldSelection,
  text: unknown,
  pages: readonly TablePage[],
  near: TextPlace,
  mayGuess = false,
): TextPlace | undefined {
  const { docTypeField: definition, isArray } = selection.documentField;
  if (!definition || !String(text ?? "").trim()) return undefined;
  const others = otherValues(selection);
  const isTaken = ({ pageId, locationRect }: TextPlace) =>
    others.some((other) => other.pageId === pageId && other.locationRect.overlaps(inner(locationRect)));
  const nearPage = near.locationRect.isEmpty ? undefined : pages.find(({ id }) => id === near.pageId);
  let taken: TextPlace | undefined;
  for (const page of new Set([...(nearPage ? [nearPage] : []), ...pages])) {
    const { id: pageId = -1, imageScale } = page;
    const found = findMatches(text, definition, page.classifyResults?.fullPageOcrData).map((box) => ({
      pageId,
      locationRect: box.scaled(1 / imageScale.x, 1 / imageScale.y),
    }));
    const same = found.find(({ locationRect }) => locationRect.overlaps(inner(near.locationRect)));
    if (same && page === nearPage) return same;
    const best = (places: TextPlace[]) =>
      isArray ? bestInTable(places, selection, pageId) : places.slice(0, 1);
    const free = best(found.filter((place) => !isTaken(place)));
    // Two cells of a row often hold the same number.
    if (free.length > 1 && !mayGuess) return undefined;
    if (free[0]) return free[0];
    taken ??= best(found.filter(isTaken))[0];
  }
  return taken ?? (nearPage && isMisread(text, definition, nearPage, near.locationRect) ? near : undefined);
}

interface Candidate {
  place: TextPlace;
  /** Distances, the more telling first. */
  order: [number, number];
}

/** Without the edges, which neighbors may share. */
const inner = ({ left, top, width, height }: PageRectangle) => ({
  left: left + width / 4,
  top: top + height / 4,
  width: width / 2,
  height: height / 2,
});

function otherValues({ documentField, index }: FieldSelection): DocumentFieldValue[] {
  const own = documentField.data.get(index);
  return (documentField.document?.nodeList ?? [documentField])
    .flatMap(({ data }) => [...data])
    .filter((value) => value !== own && !value.locationRect.isEmpty);
}

/** Those that fit a cell best: in its row, or between its neighbors, and in its column. */
function bestInTable(
  found: TextPlace[],
  { documentField, index }: FieldSelection,
  pageId: number,
): TextPlace[] {
  const columns = documentField.document?.getTableSection(documentField)?.fields ?? [documentField];
  const own = documentField.data.get(index);
  const areaOf = (values: (DocumentFieldValue | undefined)[]) =>
    PageRectangle.union(
      ...values.flatMap((value) =>
        value && value !== own && value.pageId === pageId ? value.locationRect : [],
      ),
    );
  const rows = Array.from({ length: Math.max(...columns.map(({ data }) => data.length)) }, (_, row) =>
    areaOf(columns.map(({ data }) => data.get(row))),
  );
  const row = rows[index] ?? new PageRectangle();
  const above = rows.slice(0, index).findLast(({ isEmpty }) => !isEmpty);
  const below = rows.slice(index + 1).find(({ isEmpty }) => !isEmpty);
  const column = areaOf([...documentField.data]);
  if (row.isEmpty && !above && !below) return found.length === 1 ? found : [];

  const candidates = found.flatMap((place): Candidate[] => {
    const { top, bottom, height } = place.locationRect;
    const middle = top + height / 2;
    const fromRow = row.isEmpty ? 0 : gap(place.locationRect, row, "top", "bottom");
    const fits =
      middle > (above?.bottom ?? 0) && middle < (below?.top ?? Infinity) && fromRow <= maxLinesApart * height;
    const fromNeighbor = above ? top - above.bottom : (below?.top ?? 0) - bottom;
    const fromColumn = column.isEmpty ? 0 : gap(place.locationRect, column, "left", "right");
    return fits ? [{ place, order: row.isEmpty ? [fromColumn, fromNeighbor] : [fromRow, fromColumn] }] : [];
  });
  const compare = ({ order: a }: Candidate, { order: b }: Candidate) => a[0] - b[0] || a[1] - b[1];
  const [best] = candidates.toSorted(compare);
  return best ? candidates.filter((other) => compare(best, other) === 0).map(({ place }) => place) : [];
}

/** 0 where the two overlap. */
const gap = (a: PageRectangle, b: PageRectangle, start: "left" | "top", end: "right" | "bottom") =>
  Math.max(0, a[start] - b[end], b[start] - a[end]);

/** The places of a value on one page, in image pixels, however it is written there. */
function findMatches(text: unknown, definition: DocTypeField, ocr: OcrPageData | undefined): PageRectangle[] {
  if (!ocr) return [];
  const value = definition.parseValue(text, true);
  const error = definition.validateValue({ value });
  if (error && !error.isOutOfRange) return [];
  const { words } = new OcrWordIndex(ocr.characters);
  if (value instanceof Date)
    return serviceInjector
      .get(ZurService)
      .locate(definition, ocr, 0, 0)
      .filter((located) => String(definition.parseValue(located.value, true)) === String(value))
      .map(({ rectangle }) => new PageRectangle(rectangle));
  if (typeof value !== "number" && definition.indexFieldSubtype !== "Currency")
    return findText(words, String(text));
  const digits = significantDigits(String(value));
  return joinDigitGroups(words)
    .filter((word) => significantDigits(word.value) === digits)
    .filter((word) => definition.parseValue(withoutSentenceEnd(word.value), true) === value)
    .map(({ rectangle }) => rectangle);
}

const digitsOf = (text: string) => text.replace(/\D/g, "");

const significantDigits = (text: string) => digitsOf(text).replace(/^0+|0+$/g, "");

/** Whole words, or parts of them that punctuation sets apart. The text may go on in the next line. */
function findText(words: readonly OcrWord[], text: string): PageRectangle[] {
  const wanted = comparable(text);
  const letters = words.flatMap((word) =>
    word.characters.flatMap((character) =>
      comparable(character.value)
        .split("")
        .map((letter) => ({ letter, character, word })),
    ),
  );
  const printed = letters.map(({ letter }) => letter).join("");
  const isInWord = (index: number) =>
    letters[index - 1]?.word === letters[index]?.word &&
    /^[\p{L}\p{N}]{2}$/u.test(printed.slice(Math.max(0, index - 1), index + 1));
  const found: PageRectangle[] = [];
  for (
    let start = printed.indexOf(wanted);
    wanted && start >= 0;
    start = printed.indexOf(wanted, start + 1)
  ) {
    const end = start + wanted.length;
    if (isInWord(start) || isInWord(end)) continue;
    const boxes = letters
      .slice(start, end)
      .map(({ character, word }) => (character.rectangle.isEmpty ? word : character).rectangle);
    found.push(PageRectangle.union(...boxes));
  }
  return found;
}

/** Typing differs from print in blanks, case, quotes and dashes. */
const comparable = (text: string) =>
  text
    .normalize("NFKC")
    .toLowerCase()
    .replace(/[\s\p{Cf}]/gu, "")
    .replace(/[‘’]/g, "'")
    .replace(/[“”„]/g, '"')
    .replace(/[\p{Pd}−]/gu, "-");

/** Whether the text is what is printed there, but for a letter that the recognizer got wrong. */
function isMisread(text: unknown, definition: DocTypeField, page: TablePage, place: PageRectangle): boolean {
  const box = place.scaled(page.imageScale.x, page.imageScale.y);
  const printed = (page.classifyResults?.fullPageOcrData?.characters ?? [])
    .filter(({ rectangle: { left, top, width, height } }) => box.contains(left + width / 2, top + height / 2))
    .map(({ value }) => value)
    .join("");
  const value = definition.parseValue(text, true);
  const forms = [String(text)];
  if (typeof value === "number") forms.push(value.toFixed(2));
  if (value instanceof Date)
    forms.push(
      ...["", "dd.MM.yyyy", "yyyy-MM-dd"].map((format) =>
        new DateParser(format, definition.locale).format(value),
      ),
    );
  const simplify = definition.indexFieldType === "Number" ? digitsOf : comparable;
  if (!simplify(printed)) return false;
  return forms.map(simplify).some((form) => {
    const changes = diffChars(simplify(printed), form);
    const count = (kind: "added" | "removed") =>
      changes.reduce((sum, change) => sum + (change[kind] ? change.count : 0), 0);
    const mistakes = Math.max(count("added"), count("removed"));
    return mistakes <= Math.ceil(form.length / lettersPerMistake) && mistakes < form.length / 2;
  });
}

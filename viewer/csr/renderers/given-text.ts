import type { WrappedPdfiumModule } from "@embedpdf/pdfium";

const objectTypes = { text: 1, form: 5 };
/** `/ActualText` of so many characters only explains a ligature or a hyphen. */
const shortText = 3;

/** What is called for each object goes without the library's checks, which take ten times as long. */
type DirectFunctions = Record<
  | "FPDFPage_CountObjects"
  | "FPDFPage_GetObject"
  | "FPDFFormObj_CountObjects"
  | "FPDFFormObj_GetObject"
  | "FPDFPageObj_GetType"
  | "FPDFPageObj_CountMarks"
  | "FPDFPageObj_GetMark",
  (handle: number, position?: number) => number
>;

/** All objects of a page, in place of the forms that hold them. */
export function objectsIn(pdfium: WrappedPdfiumModule, page: number): number[] {
  const fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
  const resolve = (object: number): number[] =>
    fast.FPDFPageObj_GetType(object) === objectTypes.form
      ? listOf(fast.FPDFFormObj_CountObjects(object), (at) => fast.FPDFFormObj_GetObject(object, at)).flatMap(
          resolve,
        )
      : [object];
  return listOf(fast.FPDFPage_CountObjects(page), (at) => fast.FPDFPage_GetObject(page, at)).flatMap(resolve);
}

interface GivenTexts {
  objects: number[];
  letters: string;
  isSame: boolean;
}

/**
 * Returns the text objects for which the file gave a text, the letters that the page draws, and whether they are the same.
 *
 * @param output is where PDFium writes its results
 */
export function removeGivenTexts(pdfium: WrappedPdfiumModule, page: number, output: number): GivenTexts {
  const given = objectsIn(pdfium, page).flatMap((object) => {
    const mark = givenTextOf(pdfium, object, output);
    return mark ? { object, mark } : [];
  });
  const before = given.length > 0 ? lettersOf(pdfium, page) : "";
  for (const { object, mark } of given) pdfium.FPDFPageObj_RemoveMark(object, mark);
  const letters = given.length > 0 ? lettersOf(pdfium, page) : "";
  return { objects: given.map(({ object }) => object), letters, isSame: letters === before };
}

/** The mark that gives a text object another text. */
function givenTextOf(pdfium: WrappedPdfiumModule, object: number, output: number): number | undefined {
  const fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
  if (fast.FPDFPageObj_GetType(object) !== objectTypes.text) return undefined;
  const marks = listOf(fast.FPDFPageObj_CountMarks(object), (at) => fast.FPDFPageObj_GetMark(object, at));
  return marks.find(
    (mark) =>
      pdfium.FPDFPageObjMark_GetParamStringValue(mark, "ActualText", 0, 0, output) &&
      pdfium.pdfium.getValue(output, "i32") > 2 * (shortText + 1),
  );
}

/** In any order, since PDFium places a given text otherwise. */
function lettersOf(pdfium: WrappedPdfiumModule, page: number): string {
  const characters = pdfium.FPDFText_LoadPage(page);
  const count = pdfium.FPDFText_CountChars(characters);
  const target = pdfium.pdfium.wasmExports.malloc(2 * count + 2);
  const length = pdfium.FPDFText_GetText(characters, 0, count, target);
  const text = length > 0 ? pdfium.pdfium.UTF16ToString(target) : "";
  pdfium.pdfium.wasmExports.free(target);
  pdfium.FPDFText_ClosePage(characters);
  return [...text.normalize("NFKD").replace(/[^\p{L}\p{N}]/gu, "")].sort().join("");
}

export const listOf = <Item>(length: number, at: (position: number) => Item): Item[] =>
  Array.from({ length }, (_, position) => at(position));

/** The boxes that stay on a page while the pointer moves: the selected value, captured values and candidates. */
import {
  type CaptureDocument,
  type DocumentFieldValue,
  type FieldError,
  ImageFile,
  type OcrCharacter,
  type OcrWord,
  type PageNode,
  PageRectangle,
  serviceInjector,
  ZurService,
} from "#capture/library";
import { _scalePageRectToDisplay } from "../page/coordinates.ts";
import type { PageControls } from "../page/page-control-service.ts";
import { type BusinessEntity, findEntities } from "./business-entities.ts";
import type { SelectedField } from "./selected-field.ts";
import { locatedCells } from "./table-geometry.ts";

/**
 * A box to draw over the page. The entity's kind and index are set only on address block and check
 * box candidates, and buildHighlights tells address blocks by them.
 */
export interface OverlayHighlight extends Partial<BusinessEntity> {
  /** In image coordinates. */
  ocrRect: PageRectangle;
  /** The suffix of the box's class. */
  colorCode: string;
  /**
   * The text under the box. It is empty for entities, collected lines and associated fields.
   */
  word: string;
}

export const ColourCodes = {
  capturedSuccess: "captured",
  capturedError: "captured-error",
  selectSuccess: "selected",
  selectError: "selected-error",
  suggestedColorCode: "suggested",
  selectBusinessEntity: "entity",
  // The message decides, so an error object without one still gets the success color.
  captured: (error: FieldError | null): string =>
    error?.message ? ColourCodes.capturedError : ColourCodes.capturedSuccess,
  fieldValueColorCode: (error: FieldError | null): string =>
    error?.message ? ColourCodes.selectError : ColourCodes.selectSuccess,
};

/**
 * Needs both the switch in the controls and a field of that kind. It decides where suggestions
 * come from and which boxes win when they overlap.
 */
const isEntityMode = (selected: SelectedField | undefined, controls: PageControls) =>
  controls.suggestAddress && selected?.field.isBusinessEntityField === true;

/** Every candidate on the page that the selected field would take. */
export function findSuggestions(
  page: PageNode,
  document: CaptureDocument,
  selected: SelectedField | undefined,
  controls: PageControls,
  words: readonly OcrWord[],
): OverlayHighlight[] {
  const ocr = page.classifyResults?.fullPageOcrData;
  // Applies to entities too: without recognized text on the page, none are suggested.
  if (!ocr || !selected || !controls.suggestHighlight) return [];
  const colorCode = ColourCodes.suggestedColorCode;
  if (isEntityMode(selected, controls))
    return findEntities(document, selected.field, page.id).map(({ location, ...entity }) => ({
      ...entity,
      ocrRect: _scalePageRectToDisplay(location, page),
      colorCode,
      word: "",
    }));
  if (!selected.definition.highlightSuggestions) return [];
  // Only image files bring a resolution. For any other file the value library gets 0 for both.
  const { xResolution = 0, yResolution = 0 } = page.file instanceof ImageFile ? page.file : {};
  // Finds that the field would reject go first. The text as written on the page is preferred, and
  // the library's value replaces it only where the field can't read the original. The last filter
  // compares rectangle objects: two finds widened to the same word share its rectangle, so "38.50"
  // gives one box and not one for each number.
  return serviceInjector
    .get(ZurService)
    .locate(selected.definition, ocr, xResolution, yResolution)
    .filter(({ value }) => !selected.errorOf(value)?.message)
    .map(({ value, rawValue, rectangle }) => ({
      ocrRect: new PageRectangle(rectangle),
      // The value library reads more ways of writing than the field does.
      word: selected.errorOf(rawValue)?.message ? value : rawValue,
    }))
    .flatMap((found) => wholeWords(found, words, selected) ?? [])
    .filter(({ ocrRect }, index, all) => all.findIndex((one) => one.ocrRect === ocrRect) === index)
    .map((found) => ({ ...found, colorCode }));
}

type FoundText = Pick<OverlayHighlight, "ocrRect" | "word">;

/**
 * What a click on a found value may write. The value library also finds numbers within a word, such as 38 in "38.50" or
 * 12.50 in "(12.50)". Then the whole word counts, or nothing if the field can't take it.
 */
function wholeWords(
  found: FoundText,
  words: readonly OcrWord[],
  selected: SelectedField,
): FoundText | undefined {
  // Boxes of neighboring characters may overlap a little.
  const isCovered = ({ rectangle: { left, top, width, height } }: OcrCharacter) =>
    found.ocrRect.contains(left + width / 2, top + height / 2);
  // A word counts only if the center of one of its characters lies in the found box. A neighbor
  // whose edge merely reaches into the box is not touched.
  const touched = words.filter(
    ({ rectangle, characters }) => rectangle.overlaps(found.ocrRect) && characters.some(isCovered),
  );
  // What the touched words contain outside the found box, which tells whether the find cut a word.
  const rest = touched
    .flatMap(({ characters }) => characters)
    .filter((character) => !isCovered(character))
    .map(({ value }) => value)
    .join("");
  // Left-over separators are harmless: for 12.50 in "12.50," the rest is a comma and the find
  // stands. For 38 in "38.50" the rest is ".50", so the whole word is tried. An empty rest passes
  // as well.
  if (/^[.,;: ]*$/.test(rest)) return found;
  const [word] = touched;
  // A cut across several words has no single word to fall back on, so the find is dropped.
  if (!word || touched.length > 1 || selected.errorOf(word.value)?.message) return undefined;
  return { ocrRect: word.rectangle, word: word.value };
}

export interface HighlightSources {
  page: PageNode;
  document: CaptureDocument;
  selected: SelectedField | undefined;
  controls: PageControls;
  suggestions: readonly OverlayHighlight[];
  /** The lines collected with Shift, which show in place of the selected value. */
  collected: readonly PageRectangle[];
}

/** In drawing order. */
export function buildHighlights(sources: HighlightSources): OverlayHighlight[] {
  const { page, document, selected, controls, suggestions } = sources;
  const own = selectedHighlights(sources);
  // Covers the visible fields with a value on this page. Each value's own error chooses its color.
  const captured = controls.capturedHighlight
    ? locatedCells(document.visibleNodeList, page.id).flatMap(({ value }) =>
        valueHighlights(value, ColourCodes.captured(value.fieldError), page),
      )
    : [];
  // Outside entity mode existing values win: a suggestion that overlaps the selected or a captured
  // value isn't drawn.
  if (!isEntityMode(selected, controls)) {
    const drawn = [...own, ...captured];
    return [...drawn, ...suggestions.filter((suggestion) => !findConflict(suggestion, drawn))];
  }
  // In entity mode the order turns around: candidates all stay, and the selected value's box gives
  // way where it overlaps one.
  const drawn = [...own.filter((highlight) => !findConflict(highlight, suggestions)), ...suggestions];
  const isInBlock = (highlight: OverlayHighlight) =>
    findConflict(highlight, drawn)?.businessEntityType === "RuoAddressBlock";
  // Captured values within an address block are left out, as the block's box covers them. Those
  // over a check box candidate stay. The first overlapping box in drawn decides, and the selected
  // value's own boxes come first there.
  return [...drawn, ...captured.filter((highlight) => !isInBlock(highlight))];
}

/**
 * Returns the first box that overlaps. Boxes without an area never count as a conflict.
 */
const findConflict = ({ ocrRect }: OverlayHighlight, others: readonly OverlayHighlight[]) =>
  others.find((other) => !other.ocrRect.isEmpty && other.ocrRect.overlaps(ocrRect));

function selectedHighlights({ page, selected, collected }: HighlightSources): OverlayHighlight[] {
  // The selected value may lie on another page than the one being drawn, which then shows no
  // selection.
  if (!selected || selected.value.pageId !== page.id) return [];
  // A check box field keeps the success color even if its value has an error.
  const colorCode = ColourCodes.fieldValueColorCode(
    selected.field.isCheckboxField ? null : selected.value.fieldError,
  );
  if (collected.length) return collected.map((ocrRect) => ({ ocrRect, colorCode, word: "" }));
  return valueHighlights(selected.value, colorCode, page);
}

/**
 * Gives the value's own box, then one for each associated field in the entity color, whatever
 * color the value has. Both are converted from page to image coordinates.
 */
function valueHighlights(value: DocumentFieldValue, colorCode: string, page: PageNode): OverlayHighlight[] {
  const box = ({ locationRect }: DocumentFieldValue) => _scalePageRectToDisplay(locationRect, page);
  const members = value.associatedFields.map((member) => ({
    ocrRect: box(member),
    colorCode: ColourCodes.selectBusinessEntity,
    word: "",
  }));
  // Values without a place on the page end up with a box of no width or height and are dropped
  // here. A value of null or undefined that has a place keeps its box, with empty text.
  return [{ ocrRect: box(value), colorCode, word: String(value.value ?? "") }, ...members].filter(
    ({ ocrRect }) => ocrRect.width > 0 && ocrRect.height > 0,
  );
}

import { createStore } from "zustand/vanilla";
import {
  type CaptureDocument,
  DocumentNode,
  FieldValidation,
  joinDigitGroups,
  type OcrCharacter,
  type OcrWord,
  OcrWordIndex,
  type PageNode,
  PageRectangle,
  Stream,
  type TableSection,
  ZRError,
} from "#capture/library";
import { _scaleDisplayToPageRect, _scalePageRectToDisplay, type Point } from "../page/coordinates.ts";
import type { PageControlService } from "../page/page-control-service.ts";
import type { BusinessEntity } from "./business-entities.ts";
import { buildHighlights, ColourCodes, findSuggestions, type OverlayHighlight } from "./highlights.ts";
import { joinLines, type PickedText, pickCollected, toggleCharacters } from "./picking.ts";
import { SelectedField } from "./selected-field.ts";
import { type Band, columnBand, findFieldAt, rowBand } from "./table-geometry.ts";
import { type PickingOptions, ValueWriter } from "./value-writer.ts";

/** What a click or Enter would write. Rectangles are in image coordinates. */
export interface Candidate extends Partial<BusinessEntity> {
  word: string;
  ocrRect: PageRectangle;
  /** One for each line, where there may be several. */
  boxes?: PageRectangle[];
}

export interface Tooltip {
  name: string;
  error: string;
  value: string;
  /** The pointer, in the window. Without it the tooltip stands under `ocrRect`. */
  pointer: Point | undefined;
  ocrRect: PageRectangle | undefined;
}

export interface OverlayState {
  highlights: OverlayHighlight[];
  /** The boxes of the candidate under the pointer or the keyboard's cursor. */
  candidateHighlights: OverlayHighlight[];
  rubberBand: PageRectangle | undefined;
  tooltip: Tooltip | undefined;
  /** The tooltip's value is being typed. */
  editMode: boolean;
  /** Opened at a point of the window; without one, at the selected cell. */
  contextMenu: { table: TableSection; pointer: Point | undefined } | undefined;
  rowBorder: Band | undefined;
  columnBorder: Band | undefined;
}

interface EditResult {
  value?: string;
  /** The word on the page that was edited. */
  ocrRect?: PageRectangle;
}

const noCandidate = { candidateHighlights: [], rubberBand: undefined, tooltip: undefined, editMode: false };

/** What shows over one page image, and the picking of values on it. Pointer and keyboard both drive it. */
export class ZROCROverlayComponent {
  readonly store = createStore<OverlayState>(() => ({
    ...noCandidate,
    highlights: [],
    contextMenu: undefined,
    rowBorder: undefined,
    columnBorder: undefined,
  }));
  /** A rectangle of the image that should come into view. */
  readonly fieldPositionChange = new Stream<PageRectangle>();
  readonly selectionChange = new Stream();
  readonly document: CaptureDocument;
  readonly #words: readonly OcrWord[];
  readonly #wordsAndNumbers: readonly OcrWord[];
  readonly writer: ValueWriter;
  selected: SelectedField | undefined;
  /** Every valid candidate for the selected field, drawn or not. */
  suggestions: OverlayHighlight[] = [];
  readonly #shiftKeyCharacters = new Set<OcrCharacter>();
  #stopWatchingValue: (() => void) | undefined;

  constructor(
    readonly page: PageNode,
    readonly controls: PageControlService,
    readonly options: PickingOptions,
    private readonly signal: AbortSignal,
  ) {
    const document = page.parent instanceof DocumentNode ? page.parent.document : undefined;
    if (!document) throw new ZRError("Overlay page missing parent document");
    this.document = document;
    const { words } = new OcrWordIndex(page.classifyResults?.fullPageOcrData?.characters ?? []);
    this.#words = words.filter(({ rectangle }) => !rectangle.isEmpty);
    this.#wordsAndNumbers = joinDigitGroups(this.#words);
    this.writer = new ValueWriter(page, document, controls, options);

    FieldValidation.filterSelectedFields(true)(document.observable).subscribe(
      () => this.#takeSelection(),
      signal,
    );
    options.tableService.resetTable.subscribe(() => this.setHighlights(), signal);
    const unsubscribe = controls.store.subscribe((now, before) => {
      if (now.zoom === before.zoom && now.zoomValue === before.zoomValue) this.#findSuggestions();
    });
    signal.addEventListener("abort", unsubscribe);
    this.#takeSelection();
  }

  get state(): OverlayState {
    return this.store.getState();
  }

  /** In reading order. For a number field, a number with blanks between its thousands is one word. */
  get words(): readonly OcrWord[] {
    return this.selected?.definition.indexFieldType === "Number" ? this.#wordsAndNumbers : this.#words;
  }

  /** The selected value's box in image coordinates, if it has one on this page. */
  get selectedRect(): PageRectangle | undefined {
    const value = this.selected?.value;
    const isHere = value && value.pageId === this.page.id && !value.locationRect.isEmpty;
    return isHere ? _scalePageRectToDisplay(value.locationRect, this.page) : undefined;
  }

  /** Where the selected value is, or for an empty table cell where it is expected. */
  get selectedArea(): PageRectangle | undefined {
    const { selected, page, state } = this;
    if (!selected || this.selectedRect || !state.rowBorder) return this.selectedRect;
    const [top, bottom] = state.rowBorder;
    const [left, right] = columnBand(selected.field, page.id ?? -1)?.map((x) => x * page.imageScale.x) ?? [];
    return new PageRectangle({
      left: left ?? -1,
      top,
      width: (right ?? 0) - (left ?? 0),
      height: bottom - top,
    });
  }

  setHighlights(): void {
    const { page, document, selected, suggestions } = this;
    const controls = this.controls.state;
    const collected = this.#shiftKeyCharacters.size
      ? pickCollected(this.words, this.#shiftKeyCharacters).boxes
      : [];
    const table = selected && document.getTableSection(selected.field);
    const pageId = page.id ?? -1;
    const toImage = (band: Band | undefined, scale: number): Band | undefined =>
      band && [band[0] * scale, band[1] * scale];
    const showsColumn = this.options.widgetMode === false || controls.imageNavigate;
    const cell = selected && { documentField: selected.field, index: selected.valueIndex };
    this.store.setState({
      highlights: buildHighlights({ page, document, selected, controls, suggestions, collected }),
      rowBorder: toImage(table && cell && rowBand(table, cell, pageId), page.imageScale.y),
      columnBorder: toImage(
        table && showsColumn ? columnBand(selected.field, pageId) : undefined,
        page.imageScale.x,
      ),
    });
  }

  /** A suggestion goes before a word, since it may be made of several. */
  candidateAt({ x, y }: Point): Candidate | undefined {
    const suggestion = this.suggestions.find(({ ocrRect }) => ocrRect.contains(x, y));
    const word = suggestion ? undefined : this.words.find(({ rectangle }) => rectangle.contains(x, y));
    return suggestion ?? (word && { word: this.#trim(word.value), ocrRect: word.rectangle });
  }

  candidateOf(picked: PickedText): Candidate | undefined {
    const word = this.#trim(joinLines(picked, this.selected?.definition.control.multiLine ?? false));
    return word ? { word, ocrRect: picked.rectangle, boxes: picked.boxes } : undefined;
  }

  #trim(text: string): string {
    return this.selected?.trim(text) ?? text;
  }

  /** Shows what the selected field would get. Without a candidate, the tooltip shows the field's own error. */
  preview(candidate: Candidate | undefined, pointer?: Point, rubberBand?: PageRectangle): void {
    const { selected } = this;
    if (!selected?.canPick) return void this.clearPreview();
    const isText = candidate && !candidate.businessEntityType && !selected.field.isCheckboxField;
    const error = isText ? selected.errorOf(candidate.word) : candidate ? null : selected.value.fieldError;
    const colorCode = ColourCodes.fieldValueColorCode(error);
    const boxes = candidate ? (candidate.boxes ?? [candidate.ocrRect]) : [];
    const value = isText ? selected._getFormatValue(candidate.word) : "";
    this.store.setState({
      rubberBand,
      candidateHighlights: boxes.map((ocrRect) => ({ word: "", ...candidate, ocrRect, colorCode })),
      tooltip: {
        name: selected.label,
        error: error?.message ?? "",
        value,
        pointer,
        ocrRect: candidate?.ocrRect,
      },
    });
  }

  clearPreview(): void {
    if (this.state.tooltip) this.store.setState(noCandidate);
  }

  /** Writes a candidate to the selected field. False when that refuses it. */
  take({ word, ocrRect, businessEntityType, businessEntityIndex = 0 }: Candidate): boolean {
    const { selected, writer } = this;
    if (!selected?.canPick) return false;
    if (businessEntityType) return writer.writeEntity(selected, { businessEntityType, businessEntityIndex });
    const text = selected.field.isCheckboxField ? selected.value.value : word;
    return writer._setFieldData(selected, text, _scaleDisplayToPageRect(ocrRect, this.page));
  }

  /** Adds characters to those collected with Shift, or takes them out again, and writes them all. */
  collect({ pieces }: PickedText): void {
    toggleCharacters(
      this.#shiftKeyCharacters,
      pieces.flatMap(({ characters }) => characters),
    );
    const candidate = this.candidateOf(pickCollected(this.words, this.#shiftKeyCharacters));
    if (candidate) this.take(candidate);
    this.setHighlights();
  }

  forgetCollected(): void {
    if (!this.#shiftKeyCharacters.size) return;
    this.#shiftKeyCharacters.clear();
    this.setHighlights();
  }

  /** Selects the field or the empty cell at a point of the image. True when the selection changed. */
  selectAt({ x, y }: Point): boolean {
    const { document, page } = this;
    const found = findFieldAt(document, page.id ?? -1, {
      x: x / page.imageScale.x,
      y: y / page.imageScale.y,
    });
    const before = document.selectedField;
    if (found) document.selectedField = found;
    return document.selectedField !== before;
  }

  /** Steps through the document's fields, or through its issues when navigating by issue. */
  stepField(direction: "previous" | "next"): void {
    this.options.navigator[direction](this.controls.issueNavigate ? "DocError" : "DocField", this.document);
  }

  /** Starts typing over the candidate, or over the field's own value unless the pointer rests on blank paper. */
  startEditing(): boolean {
    const { selected, state } = this;
    if (!selected?.canPick || (state.tooltip?.pointer && !state.tooltip.value)) return false;
    const value = selected._getFormatValue(selected.value.value);
    const own = { name: selected.label, error: "", value, pointer: undefined, ocrRect: undefined };
    this.store.setState({ editMode: true, tooltip: state.tooltip?.value ? state.tooltip : own });
    return true;
  }

  /** Without a value the edit is canceled. A refused value keeps the editor open, with the reason. */
  finishEditing({ value, ocrRect }: EditResult): void {
    const { selected, state } = this;
    if (value === undefined || !selected || !state.tooltip) return void this.clearPreview();
    if (this.#enterText(selected, value, ocrRect)) {
      this.clearPreview();
      this.writer.navigate(!state.tooltip.pointer);
    } else {
      this.store.setState({ tooltip: { ...state.tooltip, error: selected.errorOf(value)?.message ?? "" } });
    }
  }

  /** Ends the edit because the focus goes elsewhere. Stores the value if there is one that the field can take. */
  leaveEditing({ value, ocrRect }: EditResult): void {
    if (value !== undefined && this.selected) this.#enterText(this.selected, value, ocrRect);
    this.clearPreview();
  }

  #enterText(selected: SelectedField, value: string, ocrRect?: PageRectangle): boolean {
    return this.writer.enterText(selected, value, ocrRect && _scaleDisplayToPageRect(ocrRect, this.page));
  }

  /** True when the page's own menu may open instead. */
  showContextMenu(pointer?: Point): boolean {
    const table = this.selected && this.document.getTableSection(this.selected.field);
    if (table) this.store.setState({ ...noCandidate, contextMenu: { table, pointer } });
    return !table;
  }

  closeContextMenu(): void {
    if (this.state.contextMenu) this.store.setState({ contextMenu: undefined });
  }

  revealSelection(): void {
    const area = this.selectedArea;
    if (area) this.fieldPositionChange.next(area);
  }

  #takeSelection(): void {
    this.selected = SelectedField.of(this.document.selectedField);
    this.#stopWatchingValue?.();
    this.#stopWatchingValue = this.selected?.value.observable.subscribe(
      () => this.setHighlights(),
      this.signal,
    );
    this.#shiftKeyCharacters.clear();
    this.store.setState({ ...noCandidate, contextMenu: undefined });
    this.#findSuggestions();
    this.selectionChange.next();
    this.revealSelection();
  }

  #findSuggestions(): void {
    const { page, document, selected, controls, words } = this;
    this.suggestions = findSuggestions(page, document, selected, controls.state, words);
    this.setHighlights();
  }
}

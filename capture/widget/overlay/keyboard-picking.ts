import { chord, FieldValidation, type KeyDef, type OcrWord, PageRectangle } from "#capture/library";
import { centerOf } from "../page/coordinates.ts";
import { namedKeyMap } from "../services.ts";
import type { Candidate, ZROCROverlayComponent } from "./ocr-overlay.ts";
import { type Direction, joinPieces, nearestWord, neighborOf } from "./picking.ts";

const arrows = { ArrowLeft: "left", ArrowRight: "right", ArrowUp: "up", ArrowDown: "down" } as const;

/** A cursor that moves over a page's words, so that every value can be picked without a pointer. */
export class KeyboardPicking {
  readonly keyMap: KeyDef[];
  /** Shift and an arrow span a box from `anchor` to `word`. */
  #cursor: { anchor: OcrWord; word: OcrWord } | undefined;
  /** Where the last value was picked; the next one is often near. */
  #lastPicked: PageRectangle | undefined;
  #candidate: Candidate | undefined;

  constructor(private readonly overlay: ZROCROverlayComponent) {
    overlay.selectionChange.subscribe(() => this.#reset());
    // The pointer takes over when it shows a tooltip of its own.
    overlay.store.subscribe(({ tooltip }) => {
      if (!tooltip || tooltip.pointer) this.#reset();
    });
    const actions: Record<string, () => boolean | undefined> = {
      n: () => void overlay.stepField("next"),
      p: () => void overlay.stepField("previous"),
      " ": () => this.#stepSuggestion(1),
      "Shift+ ": () => this.#stepSuggestion(-1),
      Enter: () => this.#enter(),
      Escape: () => overlay.state.tooltip !== undefined && void overlay.clearPreview(),
      "Shift+F10": () => !overlay.showContextMenu(),
      ContextMenu: () => !overlay.showContextMenu(),
    };
    for (const [key, direction] of Object.entries(arrows)) {
      actions[key] = () => this.#move(direction, false);
      actions[`Shift+${key}`] = () => this.#move(direction, true);
    }
    this.keyMap = [
      ...Object.entries(actions).map(([keys, action]) => ({
        keyDesc: chord(keys),
        actionDownCommand: () => action() !== false,
      })),
      ...namedKeyMap({ "imgwidget.editpopup": () => overlay.startEditing() }),
    ];
  }

  /** The first press only shows the cursor. Without a field to fill, the arrows are left to scroll the page. */
  #move(direction: Direction, extend: boolean): boolean {
    const { words, selected, selectedArea } = this.overlay;
    if (!selected?.canPick) return false;
    // An empty cell of a column without values has a row, but no place in it.
    const start = selectedArea?.width ? selectedArea : (this.#lastPicked ?? selectedArea);
    const word = this.#cursor
      ? neighborOf(words, this.#cursor.word, direction)
      : start
        ? nearestWord(words, { x: start.left, y: centerOf(start).y })
        : words[0];
    if (!word) return false;
    const anchor = extend ? (this.#cursor?.anchor ?? word) : word;
    const box = PageRectangle.union(anchor.rectangle, word.rectangle);
    const inBox = words.filter(({ rectangle }) => box.contains(centerOf(rectangle).x, centerOf(rectangle).y));
    this.#show(this.overlay.candidateOf(joinPieces(inBox)), word, anchor);
    return true;
  }

  #stepSuggestion(step: 1 | -1): boolean {
    const { suggestions, words } = this.overlay;
    const current = suggestions.findIndex(({ ocrRect }) => ocrRect === this.#candidate?.ocrRect);
    const next = suggestions.at(current < 0 ? Math.min(step, 0) : (current + step) % suggestions.length);
    if (next) this.#show(next, nearestWord(words, centerOf(next.ocrRect)));
    return next !== undefined;
  }

  /** Takes what the cursor shows, or without a cursor confirms the value as it is. Then moves on. */
  #enter(): boolean {
    const { overlay } = this;
    const { selected } = overlay;
    const candidate = this.#candidate;
    if (!selected) overlay.stepField("next");
    else if (!candidate || overlay.take(candidate)) {
      this.#lastPicked = candidate?.ocrRect ?? this.#lastPicked;
      if (!candidate) FieldValidation.updateFieldConfirmation(selected.field, selected.value, false);
      if (selected.value.hasIssue) this.#show(undefined, undefined);
      else overlay.clearPreview();
      overlay.writer.navigate(true);
    }
    return true;
  }

  #show(candidate: Candidate | undefined, word: OcrWord | undefined, anchor = word): void {
    if (word) this.overlay.fieldPositionChange.next(word.rectangle);
    this.overlay.preview(candidate);
    this.#candidate = candidate;
    this.#cursor = word && anchor && { anchor, word };
  }

  #reset(): void {
    this.#cursor = this.#candidate = undefined;
  }
}

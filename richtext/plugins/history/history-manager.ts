import type { SavedRange } from "./saved-range.ts";

/** The selection from before and after the change that led to a state, where it is known. */
export interface StepSelection {
  before?: SavedRange;
  after?: SavedRange;
}

const pictureStart = '"data:';

/** A document can hold pictures of megabytes, so the states share them. */
export class HistoryState {
  /** Milliseconds since 1970. */
  readonly timestamp = Date.now();
  /** Texts and pictures by turns. */
  readonly #parts: string[];

  /** @param known A state that mostly has the same parts. */
  constructor(
    content: string,
    readonly selection: StepSelection = {},
    known?: HistoryState,
  ) {
    const parts = content.split(pictureStart).flatMap((part, index) => {
      const end = part.indexOf('"');
      return index > 0 ? [part.slice(0, end), part.slice(end)] : [part];
    });
    const knownParts = known ? known.#parts : [];
    // What is cut out of a text keeps all of it in memory, unless it is copied.
    this.#parts = parts.map((part) => knownParts.find((own) => own === part) ?? structuredClone(part));
  }

  /** The document as `getHtml` gave it. */
  get content(): string {
    return this.#parts.map((part, index) => (index % 2 ? pictureStart + part : part)).join("");
  }

  equals(other: HistoryState): boolean {
    const parts = other.#parts;
    return parts.length === this.#parts.length && parts.every((part, index) => part === this.#parts[index]);
  }
}

const maxStates = 100;

/** An undo stack of whole documents. It is never empty, and neighboring states differ. */
export class HistoryManager {
  #states: HistoryState[] = [];
  #currentIndex = 0;

  constructor() {
    this.clear();
  }

  /**
   * Drops the states that `redo` would have reached, unless the content is that of the current state.
   * @param isContinuation Replaces the current state, unless it is the only one to go back to.
   */
  addState(content: string, isContinuation = false, selection: StepSelection = {}): void {
    const current = this.getCurrentState();
    const before = isContinuation && this.canUndo() ? current?.selection.before : selection.before;
    const kept = this.#states.slice(0, this.#currentIndex + (isContinuation && this.canUndo() ? 0 : 1));
    const state = new HistoryState(content, { before, after: selection.after }, current);
    if (current && state.equals(current)) return;
    this.#states = [...kept, state].slice(-maxStates);
    this.#currentIndex = this.#states.length - 1;
  }

  undo(): string | undefined {
    return this.canUndo() ? this.#states[--this.#currentIndex]?.content : undefined;
  }

  redo(): string | undefined {
    return this.canRedo() ? this.#states[++this.#currentIndex]?.content : undefined;
  }

  canUndo(): boolean {
    return this.#currentIndex > 0;
  }

  canRedo(): boolean {
    return this.#currentIndex < this.#states.length - 1;
  }

  getCurrentState(): HistoryState | undefined {
    return this.#states[this.#currentIndex];
  }

  getCurrentIndex(): number {
    return this.#currentIndex;
  }

  /** Oldest first. */
  getStates(): readonly HistoryState[] {
    return this.#states;
  }

  /** Starts again with one state. */
  clear(content = ""): void {
    this.#states = [new HistoryState(content)];
    this.#currentIndex = 0;
  }
}

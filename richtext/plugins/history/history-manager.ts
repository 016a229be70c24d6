import type { SavedRange } from "./saved-range.ts";

/** The selection from before and after the change that led to a state, where it is known. */
export interface StepSelection {
  before?: SavedRange;
  after?: SavedRange;
}

export interface HistoryState extends StepSelection {
  /** The document as `getHtml` gave it. */
  content: string;
  /** Milliseconds since 1970. */
  timestamp: number;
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
    if (content === current?.content) return;
    const before = isContinuation && this.canUndo() ? current?.before : selection.before;
    const kept = this.#states.slice(0, this.#currentIndex + (isContinuation && this.canUndo() ? 0 : 1));
    this.#states = [...kept, { content, timestamp: Date.now(), before, after: selection.after }].slice(
      -maxStates,
    );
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
    this.#states = [{ content, timestamp: Date.now() }];
    this.#currentIndex = 0;
  }
}

import { isFrame, isIsolated } from "#richtext/editing";

/** Chromium gives each shadow root a selection of its own. */
type SelectableRoot = Node & { getSelection?(): Selection | null };

/** Reads and sets the selection of a content area in any root, and remembers a range, a table and marked cells. */
export class SelectionStore {
  #lastSelection: Range | null = null;
  #lastTable: HTMLElement | null = null;
  #selectedCells: HTMLElement[] = [];

  constructor(private readonly container: HTMLElement) {}

  /** The selection's range, also when it lies in the given shadow root. Changing it doesn't move the selection. */
  static getRangeFromSelection(selection: Selection | null, shadowRoot?: ShadowRoot | null): Range | null {
    if (!selection?.rangeCount) return null;
    const range = copyOf(selection.getRangeAt(0));
    if (!shadowRoot) return range;
    const [composed] = selection.getComposedRanges?.({ shadowRoots: [shadowRoot] }) ?? [];
    if (composed) {
      range.setStart(composed.startContainer, composed.startOffset);
      range.setEnd(composed.endContainer, composed.endOffset);
    }
    return range;
  }

  /** Makes the range the whole selection. Unlike `addRange`, this reaches into shadow roots in every browser. */
  static addRangeToSelection(selection: Selection, range: AbstractRange): void {
    selection.setBaseAndExtent(range.startContainer, range.startOffset, range.endContainer, range.endOffset);
  }

  /** The live selection of the root that holds the content area. It may lie outside the content area. */
  getLiveSelection(): Selection | null {
    const root: SelectableRoot = this.container.getRootNode();
    return root.getSelection?.() ?? this.container.ownerDocument.getSelection();
  }

  /** A copy of the selected range, if it lies in the content area. */
  getRange(): Range | null {
    const root = this.container.getRootNode();
    const shadowRoot = root.nodeType === Node.DOCUMENT_FRAGMENT_NODE ? (root as ShadowRoot) : null;
    const range = SelectionStore.getRangeFromSelection(this.getLiveSelection(), shadowRoot);
    return range && this.container.contains(range.commonAncestorContainer) ? range : null;
  }

  /** Copies of all selected ranges: some browsers select each cell of a `table` by a range of its own. */
  getRanges(): Range[] {
    const ranges = [this.getRange()].filter((range) => range !== null);
    const { rangeCount = 0 } = this.getLiveSelection() ?? {};
    for (let index = 1; ranges[0] && index < rangeCount; index++)
      ranges.push(copyOf((this.getLiveSelection() as Selection).getRangeAt(index)));
    return ranges;
  }

  select(range: AbstractRange): void {
    const selection = this.getLiveSelection();
    if (selection) SelectionStore.addRangeToSelection(selection, range);
  }

  setCaret(node: Node, offset: number): void {
    this.getLiveSelection()?.setBaseAndExtent(node, offset, node, offset);
  }

  /** Without a selection in the content area, puts the caret at its end and saves that. */
  saveSelection(): void {
    if (!this.getRange()) this.setCaret(this.container, this.container.childNodes.length);
    this.#lastSelection = this.getRange();
  }

  /** Selects the saved range again, or forgets it if it has left `root`. */
  restoreSelection(root: Node = this.container): Range | null {
    if (!root.contains(this.#lastSelection?.commonAncestorContainer ?? null)) this.#lastSelection = null;
    if (this.#lastSelection) this.select(this.#lastSelection);
    return this.#lastSelection;
  }

  /** The saved range. */
  getSelection(): Range | null {
    return this.#lastSelection;
  }

  clearSelection(): void {
    this.#lastSelection = null;
  }

  saveTable(table: HTMLElement): void {
    this.#lastTable = table;
  }

  restoreTable(): HTMLElement | null {
    return this.#lastTable;
  }

  clearTable(): void {
    this.#lastTable = null;
  }

  selectCell(cell: HTMLElement): void {
    this.#selectedCells.push(cell);
    cell.classList.add("selected");
  }

  clearSelectedCells(): void {
    for (const cell of this.#selectedCells) cell.classList.remove("selected");
    this.#selectedCells = [];
  }

  getSelectedCells(): HTMLElement[] {
    return this.#selectedCells;
  }

  destroy(): void {
    this.clearSelection();
    this.clearTable();
    this.#selectedCells = [];
  }
}

/**
 * A selected cell is represented by what is in it, as where it was selected by its text. In Firefox, copies of a cloned
 * selection don't follow when its ends are moved.
 */
function copyOf({ startContainer, startOffset, endContainer, endOffset }: Range): Range {
  const range = (startContainer.ownerDocument ?? document).createRange();
  range.setStart(startContainer, startOffset);
  range.setEnd(endContainer, endOffset);
  const cell = startContainer.childNodes[startOffset];
  const isAlone = startContainer === endContainer && endOffset === startOffset + 1;
  if (cell && isAlone && isFrame(startContainer) && isIsolated(cell)) range.selectNodeContents(cell);
  return range;
}

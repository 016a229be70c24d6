import { type ReadOnlyRow, ROW_ID } from "#forms/protocol";
import { ContainerElement, type ControlConfig } from "../core/index.ts";

/** The modifier keys of a press, a click or a key. */
type Modifiers = Pick<MouseEvent, "shiftKey" | "ctrlKey" | "metaKey">;

export const hasModifier = (event: Modifiers): boolean => event.shiftKey || isControlKey(event);

/**
 * The selection of a list that can nest: it spans the whole tree of lists. Entries are named by their model's id,
 * and a list's heading by the list's own item id.
 */
export abstract class SelectableList<Config extends ControlConfig> extends ContainerElement<Config> {
  /** Where a range starts. */
  lastSelectedItem: string | undefined;

  protected readonly selection = new Set<string>();

  /** In display order, without folders and without what a filter hides. */
  protected abstract get shownEntries(): ReadOnlyRow[];

  /** The ids of the selected entries and folders that show, of this list and those inside it. */
  getSelectedItemIds(): string[] {
    return this.listTree.flatMap((list) =>
      [list.itemId, ...list.#shownIds].filter((id) => list.selection.has(id)),
    );
  }

  /** The list that shows this one as a folder. A list in another's form display is a tree of its own. */
  protected get parentList(): this | undefined {
    return this.hasAttribute("data-folder") ? (this.getParentHost() as this | undefined) : undefined;
  }

  protected get outermostList(): this {
    return this.parentList?.outermostList ?? this;
  }

  /** This list and its folders at any depth. */
  protected get listTree(): this[] {
    const folders = this.shadowRoot.querySelectorAll<this>("[data-folder]");
    return [this, ...[...folders].flatMap((folder) => folder.listTree)];
  }

  /** A folder that has entries can be selected as a group. */
  protected get isHeadingSelectable(): boolean {
    return this.parentList !== undefined && this.shownEntries.length > 0;
  }

  protected isInsideFolder(id: string): boolean {
    return this.itemId === id || this.parentList?.isInsideFolder(id) === true;
  }

  /** A press on what is selected already keeps the selection, so that all of it can be dragged. */
  protected mouseDownSelectItem(event: Modifiers, id: string): void {
    if (!hasModifier(event) && !this.selection.has(id)) this.setAriaSelected(event, id);
  }

  protected setAriaSelected(event: Modifiers, id: string): void {
    if (!this.isEditable || (id === this.itemId && !this.isHeadingSelectable)) return;
    const clearsOthers = !isControlKey(event);
    if (clearsOthers) this.#clearTree();
    if (!event.shiftKey || !this.selectItemsToPreviousSelected(id, clearsOthers)) {
      this.lastSelectedItem = id;
      this.#setSelected([id], event.shiftKey || !this.selection.has(id));
    }
    this.update();
  }

  /** Selects from the anchor to an entry, or gives that range the anchor's state. False if there is no such range. */
  protected selectItemsToPreviousSelected(id: string, clearsOthers: boolean): boolean {
    const anchor = this.lastSelectedItem ?? "";
    const ids = this.#shownIds;
    const ends = [ids.indexOf(anchor), ids.indexOf(id)];
    if (ends.includes(-1)) return false;
    this.#setSelected(
      ids.slice(Math.min(...ends), Math.max(...ends) + 1),
      clearsOthers || this.selection.has(anchor),
    );
    return true;
  }

  protected override itemChanged(): void {
    this.selection.clear();
    this.lastSelectedItem = undefined;
  }

  get #shownIds(): string[] {
    return this.shownEntries.map((entry) => entry[ROW_ID]);
  }

  #setSelected(ids: string[], isSelected: boolean): void {
    for (const id of ids) this.selection[isSelected ? "add" : "delete"](id);
  }

  #clearTree(): void {
    for (const list of this.outermostList.listTree) {
      if (list.selection.size === 0) continue;
      list.selection.clear();
      list.update();
    }
  }
}

function isControlKey({ ctrlKey, metaKey }: Modifiers): boolean {
  return ctrlKey || metaKey;
}

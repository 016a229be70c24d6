/*
 * Builds the context menu of a block and maps each entry to an operation on the document. Showing
 * the menu remembers the block it was opened for, and a click on an entry hands that block and the
 * editor to the matching action. Larger changes go through command objects, while moving a block
 * and switching its editability act on the DOM directly.
 */
import moveIcon from "@phosphor-icons/core/regular/arrow-up.svg?raw";
import duplicateIcon from "@phosphor-icons/core/regular/copy.svg?raw";
import mergeIcon from "@phosphor-icons/core/regular/link.svg?raw";
import insertIcon from "@phosphor-icons/core/regular/plus.svg?raw";
import columnsIcon from "@phosphor-icons/core/regular/square-split-horizontal.svg?raw";
import rowsIcon from "@phosphor-icons/core/regular/square-split-vertical.svg?raw";
import removeIcon from "@phosphor-icons/core/regular/trash.svg?raw";
import settingsIcon from "@phosphor-icons/core/regular/wrench.svg?raw";
import type { HtmlEditor } from "#richtext/core";
import { ContextMenu, type ContextMenuItem } from "#richtext/ui";
import { type Direction, isTextBlock, neighborOf, type Side, setEditable } from "./blocks.ts";
import {
  DeleteBlockCommand,
  DuplicateBlockCommand,
  InsertBlockCommand,
  MergeBlocksCommand,
  SplitBlockCommand,
} from "./commands.ts";

/**
 * The type check at the end keeps the literal keys, so a menu entry that names an unknown action
 * doesn't compile.
 */
const actions = {
  "insert-text": (_, editor) => new InsertBlockCommand(editor).execute({ type: "text" }),
  "insert-container": (_, editor) => new InsertBlockCommand(editor).execute({ type: "container" }),
  "insert-split": (_, editor) => new InsertBlockCommand(editor).execute({ type: "split" }),
  "split-horizontal": (block, editor) => split(editor, block, "horizontal"),
  "split-vertical": (block, editor) => split(editor, block, "vertical"),
  merge: (block) => {
    // The blocks must be in document order, but the run before this one comes nearest first. In A
    // B C D, with the menu on C, it arrives as B, A and is reversed to A, B, which gives A, B, C,
    // D.
    const before = textBlocksBeside(block, "previousElementSibling").reverse();
    const after = textBlocksBeside(block, "nextElementSibling");
    new MergeBlocksCommand().setData({ blocks: [...before, block, ...after] }).execute();
  },
  "move-up": (block) => neighborOf(block, "previousElementSibling")?.before(block),
  "move-down": (block) => neighborOf(block, "nextElementSibling")?.after(block),
  duplicate: (block, editor) => new DuplicateBlockCommand(editor).setData({ block }).execute(),
  "make-editable": (block) => setEditable(block, true),
  "make-readonly": (block) => setEditable(block, false),
  remove: (block) => new DeleteBlockCommand().setBlock(block).execute(),
} satisfies Record<string, (block: HTMLElement, editor: HtmlEditor) => unknown>;

/** The menu of a block. New blocks go to the selection, not to that block. */
export class BlockContextMenu {
  readonly #menu: ContextMenu;
  /**
   * Set while the menu is shown for a block and cleared by hide, so that a removed block isn't
   * held on to.
   */
  #activeBlock: HTMLElement | undefined;

  constructor(editor: HtmlEditor) {
    const item = (title: string, action: keyof typeof actions, icon?: string): ContextMenuItem => ({
      title,
      action,
      icon,
      onClick: () => {
        // Read before hiding, which clears the field; the other way round no action would ever
        // run.
        const block = this.#activeBlock;
        this.hide();
        if (block) actions[action](block, editor);
      },
    });
    // An entry that only opens a submenu. It has no action of its own.
    const parent = (title: string, icon: string, subMenu: ContextMenuItem[]) => ({ title, icon, subMenu });
    this.#menu = new ContextMenu(editor, [
      parent(editor.t("Insert"), insertIcon, [
        item(editor.t("Text Block"), "insert-text"),
        item(editor.t("Container Block"), "insert-container"),
        item(editor.t("Split Container"), "insert-split"),
      ]),
      parent(editor.t("Split"), columnsIcon, [
        item(editor.t("Horizontally"), "split-horizontal", columnsIcon),
        item(editor.t("Vertically"), "split-vertical", rowsIcon),
      ]),
      item(editor.t("Merge"), "merge", mergeIcon),
      { type: "divider" },
      parent(editor.t("Move"), moveIcon, [
        item(editor.t("Up"), "move-up"),
        item(editor.t("Down"), "move-down"),
      ]),
      item(editor.t("Duplicate"), "duplicate", duplicateIcon),
      { type: "divider" },
      parent(editor.t("Settings"), settingsIcon, [
        item(editor.t("Make Editable"), "make-editable"),
        item(editor.t("Make Read-only"), "make-readonly"),
      ]),
      { ...item(editor.t("Remove"), "remove", removeIcon), className: "text-red-600" },
    ]);
  }

  show(block: HTMLElement, x: number, y: number): void {
    // Opening the menu on another block simply replaces the remembered one.
    this.#activeBlock = block;
    this.#menu.show(block, x, y);
  }

  hide(): void {
    this.#menu.hide();
    this.#activeBlock = undefined;
  }

  destroy(): void {
    this.#menu.destroy();
  }
}

function split(editor: HtmlEditor, block: HTMLElement, direction: Direction): void {
  // Containers are left as they are: for them the menu entry does nothing.
  if (isTextBlock(block)) new SplitBlockCommand(editor).setData({ block, direction }).execute();
}

/** The unbroken run of text blocks on one side, nearest first. */
function textBlocksBeside(block: HTMLElement, side: Side): HTMLElement[] {
  const neighbor = neighborOf(block, side);
  // Goes on from neighbor to neighbor and ends at the first one that is missing or isn't a text
  // block, so text blocks beyond a container don't join the merge.
  return neighbor && isTextBlock(neighbor) ? [neighbor, ...textBlocksBeside(neighbor, side)] : [];
}

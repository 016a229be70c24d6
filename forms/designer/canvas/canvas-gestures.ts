/*
 * Turns pointer and keyboard events into selection, drags, grid changes and commands. One
 * `CurrentGesture` is shared by the drags and the grid changes, so either can see that a gesture
 * is in progress and Escape can end both kinds. A key passes through a fixed order of checks:
 * whether it belongs to this designer, then Escape, the grid changes, the fields, Enter and at
 * last the commands. The listeners live as long as the signal given to `addEventListeners`, whose
 * abort also ends the gesture.
 */
import { isDeletion, keysOf } from "#base/keys";
import type { CommandId, DesignerContext } from "../services/index.ts";
import { CanvasClipboard, type ConfirmDeletion } from "./clipboard.ts";
import { DragAndDrop } from "./drag-and-drop.ts";
import { CurrentGesture } from "./gesture.ts";
import { GridChanges } from "./grid-changes.ts";
import { CanvasSelection } from "./selection.ts";

const shortcuts: Record<string, CommandId | undefined> = {
  "mod+X": "cut",
  "mod+C": "copy",
  "mod+V": "paste",
  "mod+Z": "undo",
  "mod+Y": "redo",
  "mod+Shift+Z": "redo",
};

interface Shell extends HTMLElement {
  readonly propertiesWindow: { focusOnFirstElement(): unknown } | undefined;
  isDesignerCurrentlyVisible(): boolean;
}

/** Connects the pointer and the keyboard to the canvas. */
export class CanvasGestures {
  readonly selection: CanvasSelection;
  readonly dragAndDrop: DragAndDrop;
  readonly gridChanges: GridChanges;

  readonly #clipboard: CanvasClipboard;
  readonly #gesture: CurrentGesture;
  /** The last press or focus was in this designer, so keys are its own also while nothing has the focus. */
  #isInUse = false;

  constructor(
    private readonly shell: Shell,
    private readonly context: DesignerContext,
    confirmDeletion: ConfirmDeletion,
  ) {
    this.#gesture = new CurrentGesture(context);
    this.selection = new CanvasSelection(context);
    // The selection must exist before the clipboard, and the clipboard before the drags, since
    // each is handed to the next.
    this.#clipboard = new CanvasClipboard(context, this.selection, confirmDeletion);
    this.dragAndDrop = new DragAndDrop(context, this.selection, this.#clipboard, this.#gesture);
    this.gridChanges = new GridChanges(context, this.selection, this.#gesture);
  }

  addEventListeners(signal: AbortSignal): void {
    const { shell, selection } = this;
    shell.addEventListener("click", (event) => selection.setFocusOnElement(event), { signal });
    shell.addEventListener("pointerdown", (event) => this.dragAndDrop.setFocusDown(event), { signal });
    shell.addEventListener("keyup", (event) => this.#gesture.isActive || selection.keyUpCanvas(event), {
      signal,
    });
    // On the document, since a key pressed while nothing has the focus goes to the body and
    // doesn't pass through the shell.
    document.addEventListener("keydown", (event) => this.keyDown(event), { signal });
    document.addEventListener("keyup", (event) => this.gridChanges.keyUp(event), { signal });
    const noteUse = (event: Event) => {
      this.#isInUse = event.composedPath().includes(shell);
    };
    // Capturing notes the use before the handlers further down run, even if one of them stops the
    // event.
    for (const type of ["pointerdown", "focusin"])
      document.addEventListener(type, noteUse, { signal, capture: true });
    this.context.itemManagerHelper.addHooks({ designChanged: () => selection.prune() }, signal);
    this.#clipboard.registerCommands(signal);
    signal.addEventListener("abort", () => this.clearDragOperation());
  }

  /** Cancels the gesture in progress. */
  clearDragOperation(): void {
    this.#gesture.end();
  }

  private keyDown(event: KeyboardEvent): void {
    if (event.defaultPrevented || !this.#isOwnKey(event)) return;
    // For a listener on the document, `event.target` is the outermost shadow host. The first entry
    // of the path is the element that really has the focus, such as an input in a pane.
    if (this.#handleKey(event, event.composedPath()[0] as HTMLElement)) event.preventDefault();
  }

  /** True when the key meant something. */
  #handleKey(event: KeyboardEvent, target: HTMLElement): boolean {
    const { key } = event;
    const primary = this.selection.getFirstFocusElement();
    if (key === "Escape") {
      if (this.#gesture.isActive) this.clearDragOperation();
      else primary?.focus();
      // Escape counts as not handled, so its default action stays possible.
      return false;
    }
    // Must come before the next check, which turns away keys during a gesture, so that a resize or
    // move by keyboard can go on.
    if (this.gridChanges.keyDownResizeOrMoveControl(event)) return true;
    // In a field, Delete and the shortcuts belong to the text, not to the selected controls.
    if (this.#gesture.isActive || target.isContentEditable || target.matches("input, textarea, select"))
      return false;
    if (key === "Enter" && target.matches(".kzrd-form-control")) {
      // A control can have the focus without being selected, and the properties should be those of
      // the focused one. A selection of several that includes it is kept.
      if (!this.selection.has(target.id)) this.selection.selectOnly(target);
      this.shell.propertiesWindow?.focusOnFirstElement();
      return true;
    }
    const command = isDeletion(event) ? "delete" : shortcuts[keysOf(event)];
    // When the command can't run, the key keeps its default action.
    if (!command || !this.context.commands.canRun(command)) return false;
    void this.#run(command);
    return true;
  }

  /** Undo and redo may take away the element that has the focus. */
  async #run(command: CommandId): Promise<void> {
    await this.context.commands.run(command);
    // The body is the active element when the focused one was removed. Focus that is still
    // somewhere else is left there.
    if (document.activeElement !== document.body) return;
    (this.selection.getFirstFocusElement() ?? this.context.designer?.canvasElement)?.focus({
      preventScroll: true,
    });
  }

  #isOwnKey(event: KeyboardEvent): boolean {
    const { shell } = this;
    const isAimedHere =
      event.composedPath().includes(shell) || (this.#isInUse && event.target === document.body);
    const preview = shell.shadowRoot?.querySelector("kzrd-preview-window")?.shadowRoot;
    const isDialogOpen =
      document.querySelector("body > qz5mc-dialog") ?? preview?.querySelector("dialog[open]");
    // An open dialog takes all keys away from the canvas, including one within the preview's
    // shadow root, which a query of the document can't reach.
    return isAimedHere && !isDialogOpen && shell.isDesignerCurrentlyVisible();
  }
}

import type { Editor, EditorEvents } from "#diagram/editor";
import type { Canvas, DiagramJson, Edit, Shape } from "#diagram/shapes";
import { PendingEdits } from "#modelers/kit";

/** A change to the diagram. The edit records what it does, so a command needs no rollback. */
interface EditCommand {
  execute(edit: Edit): void;
}

type EditorEvent = { [Type in keyof EditorEvents]: { type: Type } & EditorEvents[Type] }[keyof EditorEvents];

/**
 * The operations on the current editor that dialogs and toolbar actions get as `editorManager`, also those of a host.
 * Without an editor, queries give nothing and actions do nothing.
 */
export abstract class EditorManager {
  readonly pendingEdits = new PendingEdits();

  /** `undefined` before the first model and after a refused one. */
  abstract getEditor(): Editor | undefined;

  /** The resource id of the canvas. */
  getModelId(): string {
    return "1";
  }

  getCanvas(): Canvas | undefined {
    return this.getEditor()?.diagram.canvas;
  }

  /** The model as a new object, without text that is still being typed. */
  getJSON(): DiagramJson | undefined {
    return this.getEditor()?.toJson();
  }

  /** The model as a new object, after committing text that is still being typed. */
  getModel(): DiagramJson | undefined {
    this.pendingEdits.commit();
    return this.getJSON();
  }

  getChildShapeByResourceId(resourceId: string): Shape | undefined {
    return this.getEditor()?.diagram.shapes.find(resourceId);
  }

  getSelection(): readonly Shape[] {
    return this.getEditor()?.selection ?? [];
  }

  getSubSelection(): Shape | undefined {
    return this.getEditor()?.subSelection;
  }

  setSelection(shapes: readonly Shape[], subSelection?: Shape): void {
    this.getEditor()?.select(shapes, subSelection);
  }

  /** Announces the selection again, so that the property panel rereads it. */
  updateSelection(): void {
    const [elements, subSelection] = [this.getSelection(), this.getSubSelection()];
    this.handleEvents({ type: "selectionchanged", elements, subSelection, force: true });
  }

  /** Selects a shape and scrolls to it. The canvas's id clears the selection. */
  navigateTo(resourceId: string): void {
    const shape = this.getChildShapeByResourceId(resourceId);
    if (shape) {
      this.setSelection([shape]);
      this.getEditor()?.view.scrollTo(shape);
    } else if (resourceId === this.getCanvas()?.resourceId) this.setSelection([]);
  }

  /** The handler ends with the current editor. */
  registerOnEvent<Type extends keyof EditorEvents>(
    type: Type,
    handler: (event: { type: Type } & EditorEvents[Type]) => void,
  ): void {
    this.getEditor()?.events.on(type, (event) => handler({ ...event, type }));
  }

  /** Raises an event as if the editor had raised it. */
  handleEvents(event: EditorEvent): void {
    this.getEditor()?.events.raise(event.type, event);
  }

  /** Runs the commands as one undo step. */
  executeCommands(commands: readonly EditCommand[]): void {
    this.pendingEdits.commit();
    this.getEditor()?.apply("Edit", (edit) => {
      for (const command of commands) command.execute(edit);
    });
  }
}

import { readRecord } from "#base/json";
import type { Editor, EditorEvent, EditorEvents, EventSubject } from "#diagram/editor";
import type { Canvas, DiagramJson, EditCommand, Shape } from "#diagram/shapes";
import { cmmnNamespace } from "#diagram/stencilsets";
import { PendingEdits } from "#modelers/kit";
import { readModel } from "./read-model.ts";

/** A model with what its repository knows about it. */
export interface BaseModelData {
  readonly modelId: string;
  readonly name?: string;
  readonly key?: string;
  readonly description?: string;
  readonly lastUpdated?: string;
  readonly lastUpdatedBy?: string;
  readonly bounds?: DiagramJson["bounds"];
  readonly model?: unknown;
}

export const invalidModel = "The data isn't a valid model.";

/**
 * The operations on the current editor that dialogs and toolbar actions get as `editorManager`, also those of a host.
 * Without an editor, queries give nothing and actions do nothing.
 */
export abstract class EditorManager {
  readonly pendingEdits = new PendingEdits();
  protected baseModelData: BaseModelData | undefined;
  #modelId = "1";
  #currentModelId = "1";

  /** `undefined` before the first model and after a refused one. */
  abstract getEditor(): Editor | undefined;

  /** Also makes it the current model id. */
  setModelId(modelId: string): void {
    this.#modelId = modelId;
    this.#currentModelId = modelId;
  }

  getModelId(): string {
    return this.#modelId;
  }

  /** The id of the sub-process that `edit` went to, or else the model id. */
  getCurrentModelId(): string {
    return this.#currentModelId;
  }

  /** Takes the model for the next `bootEditor`, as a repository's response. Throws if it holds no model. */
  setModelData({ data }: { readonly data: BaseModelData }): void {
    if (!readModel(data.model)) throw new TypeError(invalidModel);
    this.baseModelData = data;
  }

  /** The model as it was opened, without later edits. */
  getBaseModelData(): BaseModelData | undefined {
    return this.baseModelData;
  }

  getStencilSetName(): "cmmn1.1" | "bpmn2.0" {
    const { namespace } = readRecord(readRecord(this.baseModelData?.model).stencilset);
    return namespace === cmmnNamespace ? "cmmn1.1" : "bpmn2.0";
  }

  /** Goes to a sub-process, or back to the model. All share one canvas, so a sub-process is selected and shown. */
  edit(id: string): void {
    const isSubProcess = id !== this.#modelId;
    if (isSubProcess && !this.getChildShapeByResourceId(id)) return;
    this.#currentModelId = id;
    if (isSubProcess) this.navigateTo(id);
    else this.setSelection([]);
  }

  getCanvas(): Canvas | undefined {
    return this.getEditor()?.getCanvas();
  }

  /** The model as a new object, without text that is still being typed. */
  getJSON(): DiagramJson | undefined {
    return this.getEditor()?.getJSON();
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
    this.getEditor()?.setSelection(shapes, subSelection);
  }

  /** Announces the selection again, so that the property panel rereads it. */
  updateSelection(): void {
    this.getEditor()?.updateSelection();
  }

  /** Selects a shape and scrolls to it. The canvas's id clears the selection. */
  navigateTo(resourceId: string): void {
    const shape = this.getChildShapeByResourceId(resourceId);
    if (shape) {
      this.setSelection([shape]);
      this.getEditor()?.view.scrollTo(shape);
    } else if (resourceId === this.getCanvas()?.resourceId) this.setSelection([]);
  }

  /** The handler ends with the current editor. For the pointer it also gets what is under that. */
  registerOnEvent<Type extends keyof EditorEvents>(
    type: Type,
    handler: (event: EditorEvent<Type>, subject?: EventSubject) => void,
  ): void {
    this.getEditor()?.registerOnEvent(type, handler);
  }

  /** Raises an event as if the editor had raised it. */
  handleEvents(event: EditorEvent): void {
    this.getEditor()?.handleEvents(event);
  }

  /** Runs the commands as one undo step. */
  executeCommands(commands: readonly EditCommand[]): void {
    this.pendingEdits.commit();
    this.getEditor()?.executeCommands(commands);
  }
}

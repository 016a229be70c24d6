/*
 * Gives the designer one object for reading and changing the controls of a form. Much of it
 * consists of functions of the document module, attached with the inherited bind; the rest goes
 * straight to the form's item manager. Undo and redo move steps between that manager's two caches
 * and then report a design change to the hooks.
 */
import type { ItemManager, ItemModel, RowContext } from "#forms/items";
import { controls, type FormDocument, models } from "../document/index.ts";
import { FormService } from "./form-service.ts";
import { type DesignerHooks, HookRegistry } from "./hooks.ts";

/** The models of the item manager, their values and the undo history. */
export class ModelStore extends FormService {
  /**
   * Field initializers run as soon as the base constructor returns, so the form has to be set by
   * then for the itemManager getter to work here.
   */
  protected readonly hooks = new HookRegistry(this.itemManager);

  // Models
  readonly getModel = this.bind(models.getModel);
  readonly addModelToItemState = this.bind(models.addModelToItemState);
  readonly deleteModel = this.bind(models.deleteModel);
  readonly deleteModels = this.bind(models.deleteModels);
  readonly clearCache = this.bind(models.clearCache);

  // The control tree
  readonly getConfig = this.bind(controls.getConfig);
  readonly getParentConfig = this.bind(controls.getParentConfig);
  readonly getConfigsByParentId = this.bind(controls.getConfigsByParentId);
  readonly getAllModelsThatBelongToContainer = this.bind(controls.getAllModelsThatBelongToContainer);
  readonly getCanvasIds = this.bind(controls.getCanvasIds);
  readonly getCanvasModels = this.bind(controls.getCanvasModels);
  readonly getAllModelsThatHasSamePropertyPath = this.bind(controls.getAllModelsThatHasSamePropertyPath);

  // Changes
  readonly setValue = this.bind(models.setValue);
  readonly change = this.bind(models.change);
  readonly setParentId = this.bind(models.setParentId);
  readonly removeControl = this.bind(models.removeControl);
  readonly beginTransaction = this.bind(models.beginTransaction);
  readonly clearHistory = this.bind(models.clearHistory);

  constructor(form: FormDocument) {
    super(form);
    // Undo puts an empty text back as it was.
    this.itemManager.whenValueEmptySetToEmpty = true;
    // This keeps input into the designer's own forms, such as a search field, out of the undo
    // history, although those items live in the same item manager.
    this.itemManager.isUndoable = this.bind(models.isPartOfDesign);
  }

  get itemManager(): ItemManager {
    return this.form.itemManager;
  }

  addHooks(hooks: Partial<DesignerHooks>, signal?: AbortSignal): void {
    this.hooks.add(hooks, signal);
  }

  /** To be called after a change to the form that didn't go through `change` or `setValue`. */
  notifyDesignChanged(): void {
    // The result is dropped, so callers go on without waiting for the hooks.
    void this.hooks.tell("designChanged");
  }

  getModels(): Record<string, ItemModel> {
    return this.itemManager.models;
  }

  doesModelExist(id: string): boolean {
    return id in this.itemManager.models;
  }

  /** The empty text stands for no value. */
  getValue(propertyPath: string, itemId: string, options: RowContext = {}): unknown {
    return this.itemManager.getValue(propertyPath, options, itemId);
  }

  getLastTransactionId(): string {
    return this.itemManager.undoTransactionId;
  }

  setTransactionId(id: string): void {
    this.itemManager.undoTransactionId = id;
  }

  get canUndo(): boolean {
    return this.itemManager.undoCache.length > 0;
  }

  get canRedo(): boolean {
    return this.itemManager.redoCache.length > 0;
  }

  /**
   * The first cache is the one steps are taken from, the second receives their reverse; redo
   * passes them the other way round. The hooks are told only after the await, when the values are
   * back, and not at all if the run rejects.
   */
  async undo(): Promise<void> {
    await this.itemManager.runUndoRedo(this.itemManager.undoCache, this.itemManager.redoCache);
    this.notifyDesignChanged();
  }

  async redo(): Promise<void> {
    await this.itemManager.runUndoRedo(this.itemManager.redoCache, this.itemManager.undoCache);
    this.notifyDesignChanged();
  }
}

import { newId } from "#base/id";
import {
  type ControlModel,
  type DesignControl,
  FormsCommon,
  getNestedProperty,
  type JsonSchema,
} from "#forms/definition";
import { type ClientMessage, ItemManager, type ItemModel, type RowContext } from "#forms/items";
import { type DesignerHooks, HookRegistry } from "./hooks.ts";

export const DATA_SOURCE = "kzrd-designer";

/**
 * The models, values and undo history of the designer's item manager.
 *
 * The design is what hangs below the canvas. A control joins and leaves it by a change of "runtime.parentId", and
 * its model stays until another form is loaded, so that undo can bring it back.
 */
export abstract class ModelStore {
  readonly itemManager: ItemManager = new ItemManager({}, DATA_SOURCE, "kzrd-designer-client", {
    postMessage: async (message) => {
      if (!message.request) return;
      const data = { transactionId: message.transactionId, response: true, data: await this.answer(message) };
      await this.itemManager.initializeMessageEvents({ data });
    },
  });
  protected readonly hooks = new HookRegistry(this.itemManager);

  constructor() {
    // Undo puts an empty text back as it was.
    this.itemManager.whenValueEmptySetToEmpty = true;
    this.itemManager.isUndoable = (id) => this.isPartOfDesign(id);
  }

  /** Answers a question of the item manager to its client. */
  protected abstract answer(message: ClientMessage): Promise<unknown>;

  addHooks(hooks: Partial<DesignerHooks>, signal?: AbortSignal): void {
    this.hooks.add(hooks, signal);
  }

  /** To be called after a change to the form that didn't go through `change` or `setValue`. */
  notifyDesignChanged(): void {
    void this.hooks.tell("designChanged");
  }

  protected isPartOfDesign(itemId: string): boolean {
    return itemId.startsWith("sch-") || this.getConfig(itemId) !== undefined;
  }

  // Models

  getModel(id: string): ItemModel | undefined {
    return this.itemManager.models[id];
  }

  getModels(): Record<string, ItemModel> {
    return this.itemManager.models;
  }

  doesModelExist(id: string): boolean {
    return id in this.itemManager.models;
  }

  addModelToItemState(model: ItemModel | ControlModel, id = model.id, rootSchema?: JsonSchema): void {
    const item = model as ItemModel;
    if (rootSchema) this.itemManager.initModelAndSchemas(id, item, rootSchema);
    else this.itemManager.updateModel(id, item);
  }

  /** Drops a model for good, with its undo entries. `removeControl` is the deletion that can be undone. */
  deleteModel(id: string): void {
    const manager = this.itemManager;
    for (const table of [manager.models, manager.rootSchemas, manager.unmodifiedRootSchemas, manager.rules])
      delete table[id];
    manager.removeAllEntriesFromUndoRedoCache(id);
  }

  deleteModels(models: readonly { id: string }[]): void {
    for (const { id } of models) this.deleteModel(id);
  }

  /** Forgets the controls, property models, errors and history of the loaded form. */
  clearCache(): void {
    this.clearHistory();
    this.itemManager.errors = [];
    for (const id of Object.keys(this.getModels())) if (this.isPartOfDesign(id)) this.deleteModel(id);
  }

  // The control tree

  /** The live record: what is written into it is written into the design, though not into the history. */
  getConfig(controlId: string): DesignControl | undefined {
    return FormsCommon.getAllControlModels([this.getModel(controlId)])[0]?.data;
  }

  getParentConfig(config: DesignControl): DesignControl | undefined {
    return this.getConfig(config.runtime.parentId);
  }

  /** The direct children; panels and table columns in the order of their index. */
  getConfigsByParentId(parentId: string): DesignControl[] {
    const panelIndex = ({ runtime }: DesignControl) => Number(runtime.panelIndex) || 0;
    return FormsCommon.getAllControlModels(this.getModels())
      .map((model) => model.data)
      .filter((config) => config.runtime.parentId === parentId)
      .sort((a, b) => panelIndex(a) - panelIndex(b));
  }

  /** The container, then its descendants. */
  getAllModelsThatBelongToContainer(containerId: string | undefined): ControlModel[] {
    return FormsCommon.getAllModelsThatBelongToContainer(this.getModels(), containerId);
  }

  getCanvasIds(): string[] {
    return FormsCommon.getAllControlModels(this.getModels())
      .filter((model) => model.data.runtime.type === "canvas")
      .map((model) => model.id);
  }

  /** The design: the canvas and all that hangs below it. */
  getCanvasModels(): ControlModel[] {
    return this.getAllModelsThatBelongToContainer(this.getCanvasIds()[0]);
  }

  getAllModelsThatHasSamePropertyPath(propertyPath: string): ControlModel[] {
    return this.getCanvasModels().filter((model) => model.data.runtime.propertyPath === propertyPath);
  }

  // Values

  /** The empty text stands for no value. */
  getValue(propertyPath: string, itemId: string, options: RowContext = {}): unknown {
    return this.itemManager.getValue(propertyPath, options, itemId);
  }

  /** The value is stored when this returns; the promise resolves when all that shows it has followed. */
  setValue(
    propertyPath: string,
    value: unknown,
    options: RowContext,
    isUndoable: boolean,
    itemId: string,
    transactionId?: string,
  ): Promise<void> {
    const id = transactionId || this.getLastTransactionId();
    return this.itemManager.setValue(propertyPath, value, options, isUndoable, itemId, id);
  }

  /** A change that can be undone. Records that are missing on the way to the value are made with it. */
  change(propertyPath: string, value: unknown, itemId: string, transactionId?: string): Promise<void> {
    const [, parentPath, name] = /^(.+)\.([^.]+)$/.exec(propertyPath) ?? [];
    if (parentPath && name && !getNestedProperty(this.getModel(itemId)?.data, parentPath))
      return this.change(parentPath, { [name]: value }, itemId, transactionId);
    return this.setValue(propertyPath, value, {}, true, itemId, transactionId);
  }

  /** Puts a control into a container. Add its model with an empty parent id first, and undo takes it out again. */
  setParentId(controlId: string, parentId: string, transactionId?: string): Promise<void> {
    return this.change("runtime.parentId", parentId, controlId, transactionId);
  }

  removeControl(controlId: string, transactionId?: string): Promise<void> {
    return this.setParentId(controlId, "", transactionId);
  }

  // History

  /** Starts a user action. Changes without a transaction id of their own join it. */
  beginTransaction(): string {
    this.setTransactionId(newId());
    return this.getLastTransactionId();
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

  async undo(): Promise<void> {
    await this.itemManager.runUndoRedo(this.itemManager.undoCache, this.itemManager.redoCache);
    this.notifyDesignChanged();
  }

  async redo(): Promise<void> {
    await this.itemManager.runUndoRedo(this.itemManager.redoCache, this.itemManager.undoCache);
    this.notifyDesignChanged();
  }

  clearHistory(): void {
    this.itemManager.undoCache.length = 0;
    this.itemManager.redoCache.length = 0;
  }
}

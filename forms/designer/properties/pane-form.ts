import { isRecord, type JsonRecord } from "#base/json";
import { type ControlElement, type FormControl, ResponsiveFormGrid } from "#forms/controls";
import { deepCopy, getNestedProperty, isEqualObjects } from "#forms/definition";
import { createFormHost } from "#forms/items";
import { type ControlDefinition, joinPath, type RuntimeRequest } from "#forms/protocol";
import { DATA_SOURCE } from "../document/index.ts";
import type { ContextWith } from "../services/index.ts";
import { type Pane, setNestedProperty, withoutEmptyEntries } from "./pane.ts";
import { createRuntimeForm } from "./runtime-form.ts";

/**
 * A rendered pane. It edits a draft in an item manager of its own, and hands each valid value to the pane to store.
 * So showing it changes nothing, a wrong value stays in its field, and a late edit still reaches its own control.
 */
export class PaneForm {
  root: FormControl | undefined;

  readonly #manager = createFormHost({ schema: {}, dataSource: DATA_SOURCE }).itemManager;
  readonly #lifetime = new AbortController();
  readonly #context: ContextWith<"itemManagerHelper" | "formClientAPIService">;
  readonly #stored: () => void;
  readonly #edits: Set<Promise<unknown>>;
  /** Its data is what the design is taken to hold. */
  #pane: Pane;

  /**
   * `stored` runs after each attempt to store, also one that changed nothing. `edits` holds what the user has entered
   * until the design has it.
   */
  constructor(
    context: ContextWith<"itemManagerHelper" | "formClientAPIService">,
    pane: Pane,
    edits: Set<Promise<unknown>>,
    stored: () => void,
  ) {
    this.#context = context;
    this.#pane = pane;
    this.#edits = edits;
    this.#stored = stored;
    const manager = this.#manager;
    const answer = manager.receivedMessageFromRuntime;
    const form = context.formClientAPIService.activeFormData;
    manager.isUndoable = () => false;
    manager.afterPressCallback = (name) => this.#pane.press(name);
    manager.beforeOpenDropdownInterceptor = (request) => this.#pane.getOptions(request);
    const edit = async (request: RuntimeRequest) => {
      const response = await answer(request);
      // The host may have loaded another form meanwhile.
      if (context.formClientAPIService.activeFormData === form) await this.#store(request);
      return response;
    };
    manager.receivedMessageFromRuntime = (request) =>
      request.data.event === "change" ? this.#track(edit(request)) : answer(request);
  }

  /** All controls of the form, outer ones first. */
  get controls(): ControlElement[] {
    return this.root?.qz5SingletonSendMessageHelper?.requestQueue.map(({ target }) => target) ?? [];
  }

  /** The fields that take input, from top to bottom. */
  get fields(): ControlElement[] {
    return this.controls.filter(({ config, isEditable }) => isEditable && getFieldKey(config));
  }

  /** `config` is the pane's definition in its wrapper. */
  async create(config: ControlDefinition): Promise<void> {
    const { itemId, data, schema, additionalSchemas } = this.#pane;
    const model = { id: itemId, data: deepCopy(data) };
    const form = { model, config, cssClass: "kzrd-pane-form", schema, additionalSchemas };
    this.root = await createRuntimeForm(this.#context, this.#manager, form);
    // The designer's services show at a field why they have refused its value, which gives way to the present one.
    const show = this.#manager.sendMessageToRuntime;
    this.#context.itemManagerHelper.addRuntimeCallback(
      async (command) => {
        if (command.data?.type !== "validate") return undefined;
        const { propertyPath = "" } = command.data;
        const present = getNestedProperty(this.#pane.data, propertyPath);
        await this.#manager.setValueInModel(propertyPath, present, {}, itemId);
        return show(command);
      },
      itemId,
      this.#lifetime.signal,
    );
  }

  /** To be called once the root is in the page. Resolves when the fields show their values. */
  async connected(): Promise<void> {
    const { itemId, hiddenPaths = [] } = this.#pane;
    this.cleanUpEmptySpace();
    await Promise.all(this.controls.map(({ loaded }) => loaded));
    for (const propertyPath of hiddenPaths)
      await this.#manager.sendMessageToUIRuntime({ type: "hide", propertyPath, itemId });
  }

  /** Whether `follow` will do, or the pane needs a new form. */
  canFollow({ itemId, definition, renderKey }: Pane): boolean {
    const own = this.#pane;
    return isEqualObjects([itemId, definition, renderKey], [own.itemId, own.definition, own.renderKey]);
  }

  /** Shows the values that have changed in the design. The other fields stay as they are. */
  async follow(pane: Pane): Promise<void> {
    const [manager, previous] = [this.#manager, this.#pane];
    this.#pane = pane;
    if (!isEqualObjects(pane.additionalSchemas, previous.additionalSchemas)) {
      for (const schema of pane.additionalSchemas) manager.schemaCache[schema.$id ?? ""] = schema;
      manager.schemaChanged(pane.itemId);
    }
    // A repeating field keeps the entry that the user has just added.
    const isShown = ([path, value]: [string, unknown]) =>
      isEqualObjects(withoutEmptyEntries(this.#getDraft(path)), value);
    const changes = findChanges(previous.data, pane.data).filter((change) => !isShown(change));
    await Promise.all(changes.map(([path, value]) => manager.setValueInModel(path, value, {}, pane.itemId)));
  }

  dispose(): void {
    this.#lifetime.abort();
  }

  private cleanUpEmptySpace(): void {
    for (const control of this.controls) if (control instanceof ResponsiveFormGrid) control.removeEmptyRows();
  }

  #getDraft(path: string): unknown {
    return getNestedProperty(this.#manager.models[this.#pane.itemId]?.data, path) ?? null;
  }

  async #track<Answer>(edit: Promise<Answer>): Promise<Answer> {
    this.#edits.add(edit);
    try {
      return await edit;
    } finally {
      this.#edits.delete(edit);
    }
  }

  async #store({ data: { propertyPath }, itemId, transactionId }: RuntimeRequest): Promise<void> {
    const [manager, pane] = [this.#manager, this.#pane];
    const value = deepCopy(this.#getDraft(propertyPath));
    const isWrong = manager.errors.some((error) => error.propertyPath === propertyPath);
    if (isWrong || isEqualObjects(value, getNestedProperty(pane.data, propertyPath) ?? null)) return;

    this.#context.itemManagerHelper.setTransactionId(transactionId);
    const message = await pane.store(propertyPath, value, transactionId);
    if (message) {
      const errorCollection = [message];
      return manager.sendMessageToUIRuntime({ type: "validate", propertyPath, itemId, errorCollection });
    }
    // If the design hasn't taken it over, `follow` takes it back.
    setNestedProperty(this.#pane.data, propertyPath, value);
    this.#stored();
  }
}

/** What tells a field from the others, also in another rendering of its pane. Empty for headings and containers. */
export const getFieldKey = ({ propertyPath, name }: { propertyPath: string; name?: string }): string =>
  propertyPath || name || "";

function findChanges(before: JsonRecord, after: JsonRecord, prefix = ""): [path: string, value: unknown][] {
  return Object.keys({ ...before, ...after }).flatMap((key): [string, unknown][] => {
    const [path, oldValue, value] = [joinPath(prefix, key), before[key] ?? null, after[key] ?? null];
    if (isRecord(oldValue) && isRecord(value)) return findChanges(oldValue, value, path);
    return isEqualObjects(oldValue, value) ? [] : [[path, value]];
  });
}

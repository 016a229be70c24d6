import { newId } from "#base/id";
import {
  type DesignControl,
  deepCopy,
  type FormContent,
  getReferencedSchemaId,
  isEqualObjects,
  isValidPropertyName,
  type JsonSchema,
} from "#forms/definition";
import { isWithin, parentPath } from "#forms/protocol";
import type { DesignerContext, SchemaPropertyDetails } from "../services/index.ts";
import { FormSchemaDocument, type PropertyPlace } from "./form-schema-document.ts";
import { getInitialValueForProperty, hasProperty, isPropertyPathSupported } from "./initial-schemas.ts";
import { findModelProperty } from "./model-schema.ts";
import {
  mergeProperty,
  type PropertyContext,
  type PropertySettings,
  readSettings,
  writeSettings,
} from "./property-definition.ts";
import {
  createPropertyModel,
  followControlType,
  type PropertyModel,
  type PropertyState,
  readStoredProperty,
  toStoredProperty,
  withOwnRowSchema,
} from "./property-model.ts";
import { type PropertySnapshot, toFormProperty, withConstraintPaths } from "./property-snapshot.ts";

type FormSchemaContext = Pick<DesignerContext, "formClientAPIService" | "itemManagerHelper">;

/**
 * Keeps what belongs to a property rather than to its controls, and builds the form schema from it. Each bound
 * path has one property model in the item manager; `synchronize` makes them follow the controls.
 */
export class FormSchemaManager {
  static readonly isPropertyPathSupported = isPropertyPathSupported;
  static readonly getInitialValueForProperty = getInitialValueForProperty;

  readonly #context: FormSchemaContext;
  /** What the loaded form schema says about properties that no control has claimed. */
  #unclaimed = new FormSchemaDocument({});
  /** Property path to the id of its model. */
  readonly #mapping = new Map<string, string>();
  /** The model that each control has ever had under a path, so that undo brings a property back with its control. */
  readonly #staging = new Map<string, string>();
  /** The ids of controls from another form that have lost a constraint, until that is reported. */
  readonly #lostConstraints = new Set<string>();
  #lastEdit: Promise<unknown> = Promise.resolve();

  constructor(context: FormSchemaContext) {
    this.#context = context;
  }

  /** Call it after the form has become the active one and its controls are in the item manager. */
  loadForm(content: Partial<FormContent>): void {
    this.#unclaimed = new FormSchemaDocument(content);
    for (const id of new Set(this.#staging.values())) this.#context.itemManagerHelper.deleteModel(id);
    this.#staging.clear();
    this.#lostConstraints.clear();
    this.synchronize();
  }

  /** The controls on the canvas that have a property, tables before their columns. */
  getBoundControls(): DesignControl[] {
    const depth = ({ runtime }: DesignControl) => runtime.propertyPath.split(".").length;
    return this.#context.itemManagerHelper
      .getCanvasModels()
      .map(({ data }) => data)
      .filter(hasProperty)
      .sort((a, b) => depth(a) - depth(b));
  }

  /** Gives each bound path its property model, and drops those whose last control is gone. */
  synchronize(): DesignControl[] {
    const controls = this.getBoundControls();
    this.#mapping.clear();
    // First the controls that bring a model, so that a new control of the same path shares it.
    for (const config of controls)
      if (this.#staging.has(stagingKey(config))) this.addPropertyToPropertyModel(config);
    for (const config of controls) this.addPropertyToPropertyModel(config);
    return controls;
  }

  /** Creates the model of the control's property unless there is one. */
  addPropertyToPropertyModel(config: DesignControl): void {
    if (!hasProperty(config)) return;
    const path = config.runtime.propertyPath;
    const id = this.#mapping.get(path) ?? this.#staging.get(stagingKey(config));
    if (id) this.#bind(config, id);
    else
      this.#add(
        config,
        readStoredProperty(config, this.#findModelProperty(path), this.#unclaimed.take(this.#placeOf(path))),
      );
  }

  /** Gives a pasted or duplicated control the settings of its `source`, which may have been cut. */
  copyProperty(source: DesignControl, config: DesignControl): void {
    const state = this.#getState(source);
    if (!state || !hasProperty(config) || this.#mapping.has(config.runtime.propertyPath)) return;
    const keywords = state.controlKind ? withOwnRowSchema(state.keywords) : state.keywords;
    this.#add(config, deepCopy({ ...state, keywords }));
  }

  getSnapshot(config: DesignControl): PropertySnapshot {
    return deepCopy({
      state: this.#getDefinition(config),
      model: this.#findModelProperty(config.runtime.propertyPath),
    });
  }

  /**
   * Gives a control from another form its settings, unless this form has its own for the property. `paths` has the new
   * path of each property that came along; a constraint that reads one which is neither there nor in the model goes.
   */
  restoreSnapshot(
    config: DesignControl,
    snapshot: PropertySnapshot,
    paths: ReadonlyMap<string, string>,
  ): void {
    const path = config.runtime.propertyPath;
    if (!hasProperty(config) || this.#mapping.has(path) || this.#unclaimed.getProperty(this.#placeOf(path)))
      return;
    const state = this.#findModelProperty(path) ? snapshot.state : toFormProperty(snapshot, config);
    const getPath = (other: string) => paths.get(other) ?? (this.#findModelProperty(other) && other);
    const restored = withConstraintPaths(state, getPath);
    if (countConstraints(restored) < countConstraints(state)) this.#lostConstraints.add(config.id);
    this.#add(config, restored);
  }

  /** The properties that `restoreSnapshot` took a constraint from. Each is given once, when its control is in the design. */
  takePathsWithLostConstraints(): string[] {
    if (this.#lostConstraints.size === 0) return [];
    const arrived = this.getBoundControls().filter(({ id }) => this.#lostConstraints.has(id));
    for (const { id } of arrived) this.#lostConstraints.delete(id);
    return arrived.map(({ runtime }) => runtime.propertyPath);
  }

  getPropertyModel(path: string): PropertyModel | undefined {
    return this.#getModel(this.#mapping.get(path));
  }

  /** In the form or in the model schema. A name that no object can safely have counts as in use. */
  isPropertyNameInUse(path: string): boolean {
    if (!path.split(".").every(isValidPropertyName)) return true;
    this.synchronize();
    return Boolean(
      this.#mapping.has(path) ||
        this.#findModelProperty(path) ||
        this.#unclaimed.getProperty(this.#placeOf(path)),
    );
  }

  /** Whether the model schema declares the property, and whether it requires it. */
  getModelSchemaProperty(path: string): { keywords: JsonSchema; isRequired: boolean } | undefined {
    return this.#findModelProperty(path);
  }

  /** The form's own layer of the property at `path`, as `config` shows it. */
  findSchemaPropertyObject(propertyPath: string, config: DesignControl): SchemaPropertyDetails {
    const { keywords } = this.#getDefinition({ ...config, runtime: { ...config.runtime, propertyPath } });
    const { holderId = this.#context.formClientAPIService.getSchema()?.$id } = this.#placeOf(propertyPath);
    return { schemaProperty: keywords, schemaId: holderId };
  }

  /** A copy of the property's schema with all its layers merged, in the current form locale. */
  getMergedProperty(config: DesignControl): JsonSchema {
    return mergeProperty(this.#getDefinition(config), this.#getContext(config));
  }

  /** Also answers for a control that isn't on the canvas yet. */
  getSettings(config: DesignControl, locale?: string): PropertySettings {
    return readSettings(this.#getDefinition(config), this.#getContext(config, locale));
  }

  /** The default locale, and those in which the property differs. */
  getLocalesOfProperty(config: DesignControl): string[] {
    const { model, defaultLocale } = this.#getContext(config);
    return [
      defaultLocale,
      ...Object.keys({ ...model.localizations, ...this.#getDefinition(config).localizations }),
    ];
  }

  isMaskedProperty(config: DesignControl): boolean {
    return this.getSettings(config).masked === true;
  }

  /** The form's own translation of a property. */
  getLocalizedFormSchemaProperty(locale: string, path: string): JsonSchema | undefined {
    return this.getPropertyModel(path)?.data.state.localizations[locale];
  }

  /** Stores settings of the control's property as an undoable change. Texts go to `locale`, by default the current one. */
  updateProperty(
    config: DesignControl,
    changes: Partial<PropertySettings>,
    transactionId = newId(),
    locale?: string,
  ): Promise<void> {
    const context = this.#getContext(config, locale);
    return this.#edit(config, transactionId, (state) => writeSettings(state, changes, context));
  }

  /**
   * Binds the control, and a table's columns, to a free path. Other controls of the old property keep it; when
   * there are none, the constraints that read it follow.
   */
  async renameProperty(config: DesignControl, newPath: string, transactionId: string): Promise<void> {
    const oldPath = config.runtime.propertyPath;
    const controls = this.synchronize();
    const isShared = controls.some(({ id, runtime }) => id !== config.id && runtime.propertyPath === oldPath);
    const moved = controls.filter(
      ({ id, runtime }) =>
        id === config.id || (runtime.parentId === config.id && isWithin(runtime.propertyPath, oldPath)),
    );
    const renames = new Map<string, string>();
    for (const control of moved) {
      const from = control.runtime.propertyPath;
      const to = newPath + from.slice(oldPath.length);
      const renamed = { ...control, runtime: { ...control.runtime, propertyPath: to } };
      const id = this.#mapping.get(from);
      // The model goes along where it can, since the history refers to it.
      if (id && !isShared) this.#bind(renamed, id);
      else this.copyProperty(control, renamed);
      renames.set(from, to);
      await this.#context.itemManagerHelper.change("runtime.propertyPath", to, control.id, transactionId);
    }
    if (isShared) return;
    for (const control of this.synchronize())
      await this.#edit(control, transactionId, (state) =>
        withConstraintPaths(state, (path) => renames.get(path) ?? path),
      );
  }

  /** `content` with the form schema, its additional schemas and their translations as the designer now has them. */
  rebuildFormSchema(content: FormContent): FormContent {
    const controls = this.synchronize();
    const required = new Set(
      controls.flatMap(({ runtime }) => (runtime.required ? [runtime.propertyPath] : [])),
    );
    const document = this.#unclaimed.copy();
    for (const [path, config] of new Map(controls.map((config) => [config.runtime.propertyPath, config])))
      this.#addPropertyToSchema(document, config, required.has(path));
    return document.mergeInto(content);
  }

  #addPropertyToSchema(document: FormSchemaDocument, config: DesignControl, isRequired: boolean): void {
    const place = this.#placeOf(config.runtime.propertyPath);
    if (place.holderId === "") return;
    const state = this.#getDefinition(config);
    const model = this.#findModelProperty(place.path);
    const isRequiredByForm = isRequired && !model?.isRequired;
    const definition = toStoredProperty(config, state, model, isRequiredByForm);
    const { dataSource } = this.getSettings(config);
    if (dataSource && !model?.reference) definition.reference ??= { target: { dataSource } };
    document.put(place, definition, isRequiredByForm);
    const rowSchemaId = state.controlKind && getReferencedSchemaId(state.keywords);
    if (rowSchemaId) document.addRowSchema(rowSchemaId);
  }

  /** Edits wait for each other, since each starts from the state that the one before has left. */
  #edit(
    config: DesignControl,
    transactionId: string,
    change: (state: PropertyState) => PropertyState,
  ): Promise<void> {
    const edit = Promise.allSettled([this.#lastEdit]).then(async () => {
      this.addPropertyToPropertyModel(config);
      const state = this.#getState(config);
      const id = this.#mapping.get(config.runtime.propertyPath);
      const changed = state && change(state);
      if (id && !isEqualObjects(changed, state))
        await this.#context.itemManagerHelper.change("state", changed, id, transactionId);
    });
    this.#lastEdit = edit;
    return edit;
  }

  #add(config: DesignControl, state: PropertyState): void {
    const model = createPropertyModel(state);
    this.#context.itemManagerHelper.addModelToItemState(model);
    this.#bind(config, model.id);
  }

  #bind(config: DesignControl, id: string): void {
    this.#mapping.set(config.runtime.propertyPath, id);
    this.#staging.set(stagingKey(config), id);
  }

  #getModel(id: string | undefined): PropertyModel | undefined {
    return id ? (this.#context.itemManagerHelper.getModel(id) as PropertyModel | undefined) : undefined;
  }

  #getState(config: DesignControl): PropertyState | undefined {
    const model =
      this.#getModel(this.#staging.get(stagingKey(config))) ??
      this.getPropertyModel(config.runtime.propertyPath);
    return model && followControlType(model.data.state, config);
  }

  #getDefinition(config: DesignControl): PropertyState {
    const nothing = { definition: { keywords: {}, localizations: {} }, isRequired: false };
    return (
      this.#getState(config) ??
      readStoredProperty(config, this.#findModelProperty(config.runtime.propertyPath), nothing)
    );
  }

  #getContext({ runtime }: DesignControl, locale?: string): PropertyContext {
    const { formClientAPIService: form } = this.#context;
    return {
      model: this.#findModelProperty(runtime.propertyPath) ?? { keywords: {}, localizations: {} },
      locale: locale ?? form.getCurrentFormLocale(),
      defaultLocale: form.getDefaultLocale(),
    };
  }

  #findModelProperty(path: string) {
    return findModelProperty(this.#context.formClientAPIService.activeFormData?.content, path);
  }

  /** A nested property lies in the schema that its parent refers to. One without such a parent lies nowhere. */
  #placeOf(path: string): PropertyPlace {
    const parent = parentPath(path);
    if (!parent) return { path };
    const ofForm =
      this.getPropertyModel(parent)?.data.state.keywords ??
      this.#unclaimed.getProperty(this.#placeOf(parent));
    const holderId =
      getReferencedSchemaId(ofForm) ?? getReferencedSchemaId(this.#findModelProperty(parent)?.keywords);
    return { path, holderId: holderId ?? "" };
  }
}

/** The property-name form of a text: "First name" gives "first_name". */
export function formatNameFromFileName(text: string): string {
  return text
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9_]/g, "_");
}

const countConstraints = ({ keywords }: PropertyState) =>
  Object.keys(keywords.qvExpressions?.constraints ?? {}).length;

const stagingKey = ({ id, runtime }: DesignControl) => `${id} ${runtime.propertyPath}`;

import { textNumberDataTypes } from "#base/culture";
import { newHexId } from "#base/id";
import { toLanguageTag } from "#base/intl";
import { readText } from "#base/json";
import {
  ComponentType,
  type ConstraintComponent,
  type DesignControl,
  type FeelConstraint,
  getMember,
  getValueType,
  isInArray,
  isValidPattern,
  QV_EXPRESSION_KEYS,
} from "#forms/definition";
import type { ModelProblem } from "#forms/items";
import { lastSegment, ROW_ID } from "#forms/protocol";
import {
  type ComponentModel,
  type ComponentRow,
  ConstraintChain,
  type ConstraintRow,
  createComponentRow,
  ExpressionDataType,
  expressionTable,
  FALLBACK_DATA_TYPE,
  getSchemaForDataType,
  isEmptyConstantComponent,
  validateByDataType,
} from "../schema/index.ts";
import type { ConfigurationManager } from "./configuration-manager.ts";
import type { FormSchemaManager } from "./form-schema-manager.ts";
import type { ItemManagerHelper } from "./item-manager-helper.ts";
import type { StringLocalizationHelper } from "./strings.ts";

interface Services {
  strings: StringLocalizationHelper;
  configurationManager: ConfigurationManager;
  itemManagerHelper: ItemManagerHelper;
  formSchemaManager: FormSchemaManager;
}

/** A change that the constraints have to be ready for. */
export interface PendingChange {
  /** The paths of the properties that are about to be deleted or converted. */
  stalePaths: readonly string[];
  /** For a conversion: whether they become lists. */
  isRepeating?: boolean;
}

/** A slot holds an id or a typed constant, so ids have a random part that no one types. They are never stored. */
const componentPrefix = `exp-${newHexId()}:`;
const propertyPrefix = `${componentPrefix}property:`;
const { ARRAY, INTEGER, NUMBER } = ExpressionDataType;

/**
 * Turns stored constraints into editable rows and back, and says what each slot offers. Component models are
 * derived from the strings and the canvas when they are asked for, so they are never out of date.
 */
export class ConstraintsManager {
  readonly #services: Services;

  constructor(services: Services) {
    this.#services = services;
  }

  getChain(row: ConstraintRow): ConstraintChain {
    return new ConstraintChain(row, (component) => this.#findModel(component));
  }

  /** The type of the property's value or of its entries. */
  getDataTypeFromSchema(config: DesignControl): ExpressionDataType {
    const type = getValueType(this.#services.formSchemaManager.getMergedProperty(config));
    return isInArray(type, Object.values(ExpressionDataType))
      ? (type as ExpressionDataType)
      : FALLBACK_DATA_TYPE;
  }

  createConstraintRow(config: DesignControl, constraintId = newHexId()): ConstraintRow {
    const components = [createComponentRow(this.getDataTypeFromSchema(config))];
    return { [ROW_ID]: newHexId(), constraintId, name: config.runtime.propertyPath, components };
  }

  getConstraintRows(config: DesignControl): ConstraintRow[] {
    const { constraints } = this.#services.formSchemaManager.getSettings(config);
    return Object.entries(constraints).map(([id, stored]) => this.convertSavedComponents(config, id, stored));
  }

  convertSavedComponents(config: DesignControl, id: string, { components }: FeelConstraint): ConstraintRow {
    const row = this.createConstraintRow(config, id);
    const chain = this.getChain(row);
    for (const [index, { type, value }] of components.entries()) {
      const slot = row.components[index] ?? chain.createFollowUpComponentRow(index - 1);
      const prefix = type === ComponentType.PROPERTY ? propertyPrefix : componentPrefix;
      slot.component = type === ComponentType.CONSTANT ? toSlotType(value, slot) : `${prefix}${value}`;
      row.components[index] = slot;
    }
    chain.appendFollowUp();
    return row;
  }

  /** Writes rows to their properties, and removes the `deleted` and the empty ones. Other constraints stay. */
  async storeConstraints(
    rows: readonly ConstraintRow[],
    deleted: readonly ConstraintRow[],
    transactionId: string,
  ): Promise<void> {
    const { formSchemaManager } = this.#services;
    const all = [...rows, ...deleted];
    for (const [path, config] of this.#getProperties()) {
      const own = all.filter(({ name }) => name === path);
      if (own.length === 0) continue;
      const { constraints } = formSchemaManager.getSettings(config);
      for (const row of own) {
        const id = row.constraintId;
        const components = deleted.includes(row) ? [] : this.getStoredComponents(row);
        if (components.length > 0) constraints[id] = { ...constraints[id], type: "feel", components };
        else delete constraints[id];
      }
      await formSchemaManager.updateProperty(config, { constraints }, transactionId);
    }
  }

  /** The components to store, without empty slots and entries. */
  getStoredComponents({ components }: ConstraintRow): ConstraintComponent[] {
    return components
      .filter(({ component }) => !isEmptyConstantComponent(component))
      .map((slot) => this.processComponentItem(slot));
  }

  processComponentItem({ component }: ComponentRow): ConstraintComponent {
    const model = this.#findModel(component);
    if (model) return { type: model.type, value: model.value };
    const value = Array.isArray(component)
      ? component.filter((entry) => !isEmptyConstantComponent(entry))
      : component;
    return { type: ComponentType.CONSTANT, value };
  }

  /** What was entered into a slot, in the stored form of the slot's type. */
  processComponentValue({ dataType, isRepeating }: ComponentRow, value: unknown): unknown {
    if (this.#findModel(value)) return value;
    const schemaRoot = getSchemaForDataType(dataType, isRepeating);
    return this.#services.itemManagerHelper.itemManager.formatValue(value, { schemaRoot }, isRepeating);
  }

  /** Sorted by text. A stale property is still among them, marked as invalid. */
  getAvailableComponentModels(row: ConstraintRow, index: number, pending?: PendingChange): ComponentModel[] {
    const slot = row.components[index];
    if (!slot) return [];
    const chain = this.getChain(row);
    const supportedKeys = this.#services.configurationManager.getSupportedExpressionKeys();
    const isList = index === 0 && this.#isList(row.name, pending);
    const locale = toLanguageTag(this.#services.strings.currentLocale);
    const isAdmitted = (model: ComponentModel) => {
      if (supportedKeys.length > 0 && !supportedKeys.includes(model.value)) return false;
      if (model.type === ComponentType.PROPERTY && !canRead(model, slot, row.name)) return false;
      return isList ? (model.arrayItemDataType?.includes(slot.dataType) ?? true) : chain.admits(index, model);
    };
    return this.#getModelsOfType(isList ? ARRAY : slot.dataType)
      .filter(isAdmitted)
      .map((model) => (isStalePropertyModel(model, pending) ? markAsInvalid(model) : model))
      .sort((a, b) => a.text.localeCompare(b.text, locale));
  }

  /** What a slot's drop-down has to know: the available components, and its own as invalid if it is none of them. */
  getSlotModels(row: ConstraintRow, index: number, pending?: PendingChange): ComponentModel[] {
    const models = this.getAvailableComponentModels(row, index, pending);
    const own = this.#findModel(row.components[index]?.component);
    return own && !models.some(({ id }) => id === own.id) ? [...models, markAsInvalid(own)] : models;
  }

  /** The constraints that stand in the way of a change: they use a stale property, or no longer fit their own. */
  getLinkedConstraints(pending: PendingChange): ConstraintRow[] {
    const isDeleted = (path: string) =>
      pending.isRepeating === undefined && pending.stalePaths.includes(path);
    const isBlocking = (row: ConstraintRow) => {
      if (pending.stalePaths.includes(row.name) && !this.#isOffered(row, 0, pending)) return true;
      return this.getStoredComponents(row).some((component) => isStalePropertyModel(component, pending));
    };
    return [...this.#getProperties()]
      .flatMap(([path, config]) => (isDeleted(path) ? [] : this.getConstraintRows(config)))
      .filter(isBlocking);
  }

  /** The properties with a constraint that uses what is gone or has another type now. */
  getPathsWithMisfits(): string[] {
    const isMisfit = (row: ConstraintRow) =>
      row.components.some(
        ({ component }, index) => this.#findModel(component) && !this.#isOffered(row, index),
      );
    return [...this.#getProperties()].flatMap(([path, config]) =>
      this.getConstraintRows(config).some(isMisfit) ? path : [],
    );
  }

  /** What is wrong with the filled slots. Each problem points at "/constraints/<row>/components/<slot>/component". */
  async getProblemsForConstraints(
    rows: readonly ConstraintRow[],
    pending?: PendingChange,
  ): Promise<ModelProblem[]> {
    const problems: ModelProblem[] = [];
    for (const [rowIndex, row] of rows.entries()) {
      for (const index of row.components.keys()) {
        const pointer = getSlotPointer(rowIndex, index);
        for (const { entry, message } of await this.#checkSlot(row, index, pending))
          problems.push({ propertyPath: entry ? `${pointer}/${entry}` : pointer, message });
      }
    }
    return problems;
  }

  #getBoundControl(path: string): DesignControl | undefined {
    return this.#getProperties().get(path);
  }

  async #checkSlot(
    row: ConstraintRow,
    index: number,
    pending?: PendingChange,
  ): Promise<{ entry?: string; message?: string }[]> {
    const { errors } = this.#strings;
    const slot = row.components[index];
    if (!slot || isEmptyConstantComponent(slot.component)) return [];
    const model = this.#findModel(slot.component);
    // The runtime lets every value pass a pattern that it can't read.
    if (!model && this.#holdsBrokenPattern(row, slot)) return [{ message: errors.invalidPattern }];
    if (!model) return this.#validateConstantInConstraint(slot);
    const staleText =
      pending?.isRepeating === undefined ? errors.propertyWillBeDeleted : errors.propertyWillBeConverted;
    if (isStalePropertyModel(model, pending)) return [{ message: `${model.text} ${staleText}` }];
    // The slot itself shows only that its choice is invalid.
    return this.#isOffered(row, index, pending)
      ? []
      : [{ message: `${model.text}: ${errors.notAllowedHere}` }];
  }

  async #validateConstantInConstraint(slot: ComponentRow): Promise<{ entry?: string; message?: string }[]> {
    const { component, dataType, isRepeating } = slot;
    const { schema, model } = validateByDataType(
      isRepeating ? [component].flat() : component,
      dataType,
      isRepeating,
    );
    const { data } = await this.#services.itemManagerHelper.validateModelData(
      schema,
      slot[ROW_ID],
      [],
      model,
    );
    return data.map(({ propertyPath = "", message = "" }) => ({
      entry: isRepeating ? /\/(\d+)$/.exec(propertyPath)?.[1] : undefined,
      message: message.charAt(0).toUpperCase() + message.slice(1),
    }));
  }

  #holdsBrokenPattern(row: ConstraintRow, slot: ComponentRow): boolean {
    const isPattern = row.components.some(
      ({ component }) => component === componentPrefix + QV_EXPRESSION_KEYS.MATCHES,
    );
    return isPattern && slot === row.components.at(-1) && ![slot.component].flat().every(isValidPattern);
  }

  #isOffered(row: ConstraintRow, index: number, pending?: PendingChange): boolean {
    return this.getAvailableComponentModels(row, index, pending).some(
      ({ id }) => id === row.components[index]?.component,
    );
  }

  #isList(path: string, pending?: PendingChange): boolean {
    if (pending?.isRepeating !== undefined && pending.stalePaths.includes(path)) return pending.isRepeating;
    const config = this.#getBoundControl(path);
    return (
      config !== undefined && this.#services.formSchemaManager.getMergedProperty(config).type === "array"
    );
  }

  #getModelsOfType(dataType: ExpressionDataType): ComponentModel[] {
    const configured = [...expressionTable.keys()].flatMap((key) => this.#createComponent(key) ?? []);
    const properties = [...this.#getProperties()].map(([path, config]) =>
      this.#createPropertyComponent(path, config),
    );
    return [...configured, ...properties].filter((model) => model.applicableDataTypes.includes(dataType));
  }

  #findModel(id: unknown): ComponentModel | undefined {
    if (typeof id !== "string" || !id.startsWith(componentPrefix)) return undefined;
    if (!id.startsWith(propertyPrefix)) return this.#createComponent(id.slice(componentPrefix.length));
    const path = id.slice(propertyPrefix.length);
    return this.#createPropertyComponent(path, this.#getBoundControl(path));
  }

  #createComponent(key: string): ComponentModel | undefined {
    const config = expressionTable.get(key);
    const { labels, tooltips } = this.#strings;
    const [text = "", tooltip = ""] = [labels, tooltips].map((texts) => readText(getMember(texts, key)));
    return config && { ...config, id: componentPrefix + key, value: key, text, tooltip };
  }

  #createPropertyComponent(path: string, config: DesignControl | undefined): ComponentModel {
    const property = config && this.#services.formSchemaManager.getMergedProperty(config);
    const dataType =
      property?.type === "array" ? ARRAY : config ? this.getDataTypeFromSchema(config) : FALLBACK_DATA_TYPE;
    return {
      id: propertyPrefix + path,
      type: ComponentType.PROPERTY,
      value: path,
      text: path,
      tooltip: "",
      outputDataType: dataType,
      applicableDataTypes: [dataType],
      allowUserInput: false,
      isUnavailable: !property || property.qvFormat?.masked === true,
    };
  }

  #getProperties(): Map<string, DesignControl> {
    return new Map(
      this.#services.formSchemaManager
        .getBoundControls()
        .map((config) => [config.runtime.propertyPath, config]),
    );
  }

  get #strings() {
    return this.#services.strings.getLocalisationsForControl("constraintsEditor");
  }
}

export const getSlotPointer = (rowIndex: number, index: number): string =>
  `/constraints/${rowIndex}/components/${index}/component`;

/** A number keeps its value when its property changes between a JSON number and a number that is carried as text. */
function toSlotType(constant: unknown, slot: ComponentRow): unknown {
  if (Array.isArray(constant)) return constant.map((entry) => toSlotType(entry, slot));
  if (isInArray(slot.dataType, textNumberDataTypes))
    return typeof constant === "number" ? String(constant) : constant;
  const isNumber = slot.dataType === INTEGER || slot.dataType === NUMBER;
  return isNumber && String(Number(constant)) === constant ? Number(constant) : constant;
}

const markAsInvalid = (model: ComponentModel) => ({ ...model, class: "kzr-invalid-selection" });

const isStalePropertyModel = ({ type, value }: ConstraintComponent, pending?: PendingChange): boolean =>
  type === ComponentType.PROPERTY && isInArray(value, pending?.stalePaths);

/** A column has a value in each row, so only another nested property can be compared with it. */
function canRead(property: ComponentModel, slot: ComponentRow, constrainedPath: string): boolean {
  const isNested = (path: string) => path !== lastSegment(path);
  if (property.isUnavailable || property.outputDataType === ARRAY || slot.isRepeating) return false;
  return !isNested(property.value) || isNested(constrainedPath);
}

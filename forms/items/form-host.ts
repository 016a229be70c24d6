/** The plainest client of an item manager: one model in memory, checked by the forms validator. */

import { newId } from "#base/id";
import { toLanguageTag } from "#base/intl";
import { type JsonRecord, readText } from "#base/json";
import {
  createFormsValidator,
  deepCopy,
  type FormsValidator,
  getSchemaProperties,
  isValidObject,
  type JsonSchema,
} from "#forms/definition";
import type { CommandHandler, Option, RequestHandler } from "#forms/protocol";
import type { ItemManagerHooks } from "./hooks.ts";
import { ItemManager } from "./item-manager.ts";
import type { ClientMessage, ItemModel, ProblemRequest, PropertyError, RuleDefinition } from "./records.ts";
import { getSchemaIndex } from "./schemas/indexes.ts";
import { holdsRows } from "./schemas/schemas.ts";

export interface FormHostOptions {
  schema: JsonSchema;
  /** The schemas that `$ref` names, such as those of grid rows. */
  additionalSchemas?: readonly JsonSchema[];
  /** Copied. What it lacks is filled from the schema's defaults. */
  data?: JsonRecord;
  rules?: RuleDefinition[];
  /** What the schema's external references list, by property path: dictionary entries, users or groups. */
  options?: Record<string, readonly Partial<Option>[]>;
  /** The models that relations can refer to. */
  relatedModels?: readonly ItemModel[];
  hooks?: Partial<ItemManagerHooks>;
  /** "masked" says that `data` holds the hidden forms of masked properties; "clear" switches masking off. */
  mode?: string;
  itemId?: string;
  dataSource?: string;
}

export interface FormHost {
  itemManager: ItemManager;
  itemId: string;
  dataSource: string;
  /** For the root element's `initialize`. */
  handleRequest: RequestHandler;
  /** Takes what `initialize` returns. */
  connect(commandHandler: CommandHandler | undefined): void;
  /** A copy of the current values, without the hidden ones. */
  getData(): JsonRecord;
  /** For the form's present schemas. */
  getValidator(): FormsValidator;
  /** Checks the whole form and shows its errors. */
  validate(): Promise<PropertyError[]>;
}

export function createFormHost(settings: FormHostOptions): FormHost {
  const { itemId = "form", dataSource = "form-host", schema, mode } = settings;
  const manager: ItemManager = new ItemManager({}, dataSource, "form-host-client", {
    postMessage(message) {
      if (!message.request) return;
      const data = { transactionId: message.transactionId, response: true, data: answer(manager, message) };
      void manager.initializeMessageEvents({ data });
    },
  });
  manager.primaryItemId = itemId;
  manager.addRowInterceptor = (schemaId) => {
    return { id: newId(), data: withDefaults(manager, {}, manager.getSchemaWithId(schemaId)) };
  };
  manager.fetchFromExternalReference = (_reference, path, _schema, _event, query) =>
    search(settings.options?.[path] ?? [], query, toLanguageTag(manager.locale));
  Object.assign(manager, settings.hooks);

  const model: ItemModel = { id: itemId, schemaId: schema.$id, mode, data: {} };
  manager.initModelAndSchemas(itemId, model, schema, settings.additionalSchemas, settings.rules);
  model.data = manager.normalizeValues(itemId, withDefaults(manager, settings.data ?? {}, schema));
  manager.updateModel(itemId, model);
  manager.populateMaskedMetadata(model.data, mode === "masked", itemId);
  for (const related of settings.relatedModels ?? []) manager.updateModel(related.id, related);

  return {
    itemManager: manager,
    itemId,
    dataSource,
    handleRequest: (request) => manager.receivedMessageFromRuntime(request),
    connect(commandHandler) {
      if (commandHandler) manager.sendMessageToRuntime = commandHandler;
    },
    getData: () => manager.filterMaskedValues(manager.models[itemId]?.data ?? {}, itemId),
    getValidator: () => getValidator(manager, itemId),
    validate: () => manager.validateModel(null, null, false, null, true, itemId),
  };
}

/** By schema index, which is replaced whenever the item's schemas change. */
const validators = new WeakMap<object, FormsValidator>();

function getValidator(manager: ItemManager, itemId: string): FormsValidator {
  const index = getSchemaIndex(manager, itemId);
  const validator =
    validators.get(index) ??
    createFormsValidator(manager.rootSchemas[itemId] ?? {}, Object.values(manager.schemaCache));
  validators.set(index, validator);
  return validator;
}

function answer(manager: ItemManager, message: ClientMessage): unknown {
  if (message.type !== "getProblemsInModelData") return undefined;
  const { model, itemId, propertyPath } = message.data as ProblemRequest;
  if (!model || !manager.rootSchemas[itemId]) return [];
  const validator = getValidator(manager, itemId);
  const context = { metadata: model.metadata };
  return propertyPath
    ? validator.validateProperty(model.data, propertyPath, context)
    : validator.validate(model.data, context);
}

/** Adds default values, and the objects and row lists without which values below them couldn't be stored. */
function withDefaults(
  manager: ItemManager,
  data: JsonRecord,
  schema: JsonSchema | undefined,
  outerSchemas: JsonSchema[] = [],
): JsonRecord {
  if (!schema || outerSchemas.includes(schema)) return data;
  const result = { ...data };
  for (const [name, property] of getSchemaProperties(schema)) {
    let value = result[name] === undefined ? deepCopy(property.default) : result[name];
    const inner = manager.getSchemaWithId(property.$ref) ?? property;
    if (holdsRows(property)) value ??= [];
    else if (inner.properties)
      value = withDefaults(manager, isValidObject(value) ? value : {}, inner, [...outerSchemas, schema]);
    if (value !== undefined) result[name] = value;
  }
  return result;
}

/** The entries whose text, name or e-mail address starts with `query`. */
function search(options: readonly Partial<Option>[], query: string, locale: string): Option[] {
  const matches = (text: unknown) =>
    readText(text).toLocaleLowerCase(locale).startsWith(query.toLocaleLowerCase(locale));
  return options.filter(({ text, name, email }) => [text, name, email].some(matches)) as Option[];
}

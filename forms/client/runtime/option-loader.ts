/** The options of a rendered form's drop-downs: from the host, from dictionaries, and from sources of users and groups. */
import { toLanguageTag } from "#base/intl";
import { isRecord, type JsonRecord, readList, readRecord, readText } from "#base/json";
import {
  type ExternalReference,
  getPropertyObject,
  getSchemaProperties,
  isInArray,
  type JsonSchema,
} from "#forms/definition";
import type { ItemManager } from "#forms/items";
import { joinPath, type Option, type RuntimeRequest } from "#forms/protocol";
import type { DataSourceConfig, FormClientConfig } from "../config.ts";
import { getValueFromExpression } from "../form-client-utils.ts";
import type { SchemaDefinition } from "../parameters.ts";
import { sendRequest } from "../service/requests.ts";
import { resolveDataGridSchemaDefinition } from "./form-data.ts";
import { type OptionCache, OptionCaches, removeDuplicates } from "./option-cache.ts";

const DICTIONARY_PAGE_SIZE = 499;
const USER_CONTROL_DATA_TYPES = { USER: "user", GROUP: "group", USER_OR_GROUP: "userorgroup" };
const DEFAULT_ROOT = "_embedded.collection";

const userCaches = new OptionCaches();
const dictionaryCaches = new OptionCaches();

type FieldMapping = NonNullable<DataSourceConfig["config"]>;

/** A failed request goes to the `errorCallback` of its source, and gives no options. */
export class OptionLoader {
  constructor(
    private readonly config: FormClientConfig,
    private readonly item: Pick<ItemManager, "primaryItemId" | "locale">,
  ) {}

  /** Adds the options that the host has for a property. */
  async beforeOpenDropdownInterceptor(
    request: RuntimeRequest,
    itemId: string,
    options: Option[],
  ): Promise<Option[]> {
    if (readRecord(request.data.config).type === "user-control") return options;
    const intercept = this.config.runtimeConfig?.beforeOpenDropdownInterceptor;
    const added = readList(readRecord(await intercept?.(request.data.propertyPath, itemId)).qvOptions);
    if (added.length === 0) return options;
    const toOption = (entry: unknown): Option => {
      const { value, text, ...more } = isRecord(entry) ? entry : ({ value: entry } as JsonRecord);
      return { ...more, value, text: String(text ?? value) };
    };
    return removeDuplicates([...options, ...added.map(toOption)]);
  }

  /** The entries of a dictionary, or the users or groups of a source. */
  fetchFromExternalReference(
    reference: ExternalReference,
    property: JsonSchema | undefined,
    event?: string,
    typedText?: string,
  ): Promise<Option[]> {
    const dictionaryId = readText(readRecord(reference.target).dictionaryId);
    return dictionaryId
      ? this.fetchFromDictionary(dictionaryId, event, typedText)
      : this.fetchUserControlOptions(reference, property, event, typedText);
  }

  async fetchFromDictionary(dictionaryId: string, event?: string, typedText = ""): Promise<Option[]> {
    const cache = this.#dictionaryCache(dictionaryId);
    if (isRendering(event)) return [...cache.options];
    const query = typedText.toLocaleLowerCase(toLanguageTag(this.#locale));
    const isComplete = (prefix: string) => (prefix === "" ? query === "" : query.startsWith(prefix));
    if (event === "openDrop" && [...cache.searches].some(isComplete))
      return cache.filter(query, ["text"], toLanguageTag(this.#locale));

    const { valueSearchUri, root, errorCallback } = this.#controlConfig.dictionary ?? {};
    if (!valueSearchUri || (event !== "openDrop" && cache.options.length > 0)) return [];
    try {
      const address = fill(valueSearchUri, {
        "{id}": dictionaryId,
        "{locale}": this.#locale,
        "{query}": encodeURIComponent(typedText),
      });
      const page = `${address.includes("?") ? "&" : "?"}items-per-page=${DICTIONARY_PAGE_SIZE}`;
      const options = (await this.#search(address + page, root))?.map(processDictionaryOption);
      if (!options) return [];
      cache.add(options);
      if (options.length < DICTIONARY_PAGE_SIZE || query === "") cache.searches.add(query);
      return query ? options : [...cache.options];
    } catch (error) {
      errorCallback?.(error);
      return [];
    }
  }

  async fetchUserControlOptions(
    reference: ExternalReference,
    property: JsonSchema | undefined,
    event?: string,
    typedText = "",
  ): Promise<Option[]> {
    const key = readText(readRecord(reference.target).dataSource);
    const cache = userCaches.get(this.item.primaryItemId, key);
    if (isRendering(event)) return [...cache.options];
    if (event !== "openDrop") return [];
    const query = typedText.toLocaleLowerCase(toLanguageTag(this.#locale));
    if (cache.searches.has(query)) return cache.filter(query, ["name", "email"], toLanguageTag(this.#locale));

    const source = getPropertyObject(this.#controlConfig.dataSource, key);
    if (!source || !isUserControl(property)) return [];
    const { config: mapping = {}, errorCallback } = source;
    if (!mapping.uri) throw new Error("Invalid datasource");
    try {
      const items = await this.#search(
        fill(mapping.uri, { $query: encodeURIComponent(typedText) }),
        mapping.root,
      );
      if (!items) return [];
      const options = await Promise.all(items.map((item) => processOption(property, item, mapping)));
      cache.add(options);
      cache.searches.add(query);
      return query ? options : [...cache.options];
    } catch (error) {
      errorCallback?.(error);
      return [];
    }
  }

  /** Looks up the texts of the dictionary values, users and groups that `data` holds. */
  async loadFormOptions(data: unknown, definition: SchemaDefinition): Promise<void> {
    const references = [definition.schema, ...(definition.additionalSchemas ?? [])].flatMap((schema) =>
      readList(schema?.qvExternalReferences).map(readRecord),
    );
    /** Values by the path of their property. Rows share it. */
    const found = new Map<string, { property: JsonSchema; values: unknown[] }>();
    const collect = (holder: unknown, inner: SchemaDefinition, parentPath: string): void => {
      for (const [name, property] of getSchemaProperties(inner.schema)) {
        const values = [readRecord(holder)[name]].flat().filter(Boolean);
        const path = joinPath(parentPath, name);
        const known = found.get(path) ?? { property, values: [] };
        for (const value of values) known.values.push(value);
        found.set(path, known);
        const rows = resolveDataGridSchemaDefinition(property, inner);
        if (rows) for (const row of values) collect(row, rows, path);
      }
    };
    collect(data, definition, "");
    const lookUps = [...found].map(([path, { property, values }]) => {
      const target = readRecord(references.find(({ propertyPath }) => propertyPath === path)?.target);
      if (target.dictionaryId) return this.loadDictionaryOptions(values, readText(target.dictionaryId));
      return target.dataSource && this.loadUserOptions(values, property, readText(target.dataSource));
    });
    await Promise.all(lookUps);
  }

  async loadDictionaryOptions(values: readonly unknown[], dictionaryId: string): Promise<void> {
    const { valueDetailUri, errorCallback } = this.#controlConfig.dictionary ?? {};
    if (!valueDetailUri) return;
    const addressOf = (value: string) =>
      fill(valueDetailUri, { "{id}": dictionaryId, "{value}": value, "{locale}": this.#locale });
    await this.#lookUp(this.#dictionaryCache(dictionaryId), values, addressOf, processDictionaryOption).catch(
      (error) => errorCallback?.(error),
    );
  }

  async loadUserOptions(values: readonly unknown[], property: JsonSchema, key: string): Promise<void> {
    const { config: mapping = {}, errorCallback } =
      getPropertyObject(this.#controlConfig.dataSource, key) ?? {};
    const { idUri } = mapping;
    if (!idUri || !isUserControl(property)) return;
    await this.#lookUp(
      userCaches.get(this.item.primaryItemId, key),
      values,
      ($query) => fill(idUri, { $query }),
      (item) => processOption(property, item, mapping),
    ).catch((error) => errorCallback?.(error));
  }

  forgetDictionarySearches(): void {
    dictionaryCaches.forgetSearches(this.item.primaryItemId);
  }

  get #controlConfig() {
    return this.config.runtimeConfig?.controlConfig ?? {};
  }

  get #locale(): string {
    return this.item.locale || "en";
  }

  #dictionaryCache(dictionaryId: string): OptionCache {
    return dictionaryCaches.get(this.item.primaryItemId, `${dictionaryId}_${this.#locale}`);
  }

  /** Nothing when the answer holds no list. */
  async #search(address: string, root?: string): Promise<JsonRecord[] | undefined> {
    const list = await getValueFromExpression(root || DEFAULT_ROOT, await sendRequest(this.config, address));
    return Array.isArray(list) ? Array.from(list, readRecord) : undefined;
  }

  /** Asks for all values that the cache lacks at once. `addressOf` gets a value in its URL encoding. */
  async #lookUp(
    cache: OptionCache,
    values: readonly unknown[],
    addressOf: (value: string) => string,
    toOption: (item: JsonRecord) => Option | Promise<Option>,
  ): Promise<void> {
    const unknown = [...new Set(values)].filter((value) => !cache.has(value));
    const answers = await Promise.all(
      unknown.map((value) => sendRequest(this.config, addressOf(encodeURIComponent(String(value))))),
    );
    const items = answers.map((answer) => readRecord([answer].flat()[0]));
    cache.add(await Promise.all(items.filter((item) => Object.keys(item).length > 0).map(toOption)));
  }
}

const isRendering = (event?: string): boolean => event === "pre-render" || event === "addRow";

const isUserControl = (property?: JsonSchema): boolean =>
  isInArray(property?.qvFormat?.dataType, Object.values(USER_CONTROL_DATA_TYPES));

/** Replaces the first occurrence of each placeholder. */
const fill = (address: string, values: Record<string, string>): string =>
  Object.entries(values).reduce(
    (text, [placeholder, value]) => text.replace(placeholder, () => value),
    address,
  );

function processDictionaryOption({ id, value = id, name, displayName }: JsonRecord): Option {
  return { value, text: readText(name || displayName || value) };
}

async function processOption(
  property: JsonSchema | undefined,
  item: JsonRecord,
  mapping: FieldMapping,
): Promise<Option> {
  const read = async (field: "name" | "email" | "title") =>
    readText(mapping[field] ? await getValueFromExpression(mapping[field], item) : item[field]);
  const [id, name] = [item.id, await read("name")];
  const dataType = property?.qvFormat?.dataType;
  const isGroup =
    dataType === USER_CONTROL_DATA_TYPES.GROUP || item.isGroup === true || item.type === "group";
  if (isGroup) return { id, value: id, text: name, name, isGroup };
  const email = await read("email");
  return { id, value: id, text: name || email, name, email, title: await read("title") };
}

/** Option lists: from `qvEnum`, `qvOptions`, the host's dictionaries and users, or a relation's candidates. */
import { readText } from "#base/json";
import { getNestedProperty, getSchemaProperty, isRequired, type JsonSchema } from "#forms/definition";
import { EMPTY_OPTION_CLASS, lastSegment, type Option, type RuntimeRequest } from "#forms/protocol";
import { schemaChanged } from "./indexes.ts";
import type { ItemManager } from "./item-manager.ts";
import type { Address } from "./records.ts";
import { findReferenceInformationByPropertyPath } from "./relations.ts";
import { getExternalReferenceByPropertyPath, getSchemaDefinitonByPropertyPath } from "./schemas.ts";
import { addressOf } from "./values.ts";

/** The options of a drop-down. A relation's answer has no `isDictionary`. */
export async function getOptions(
  manager: ItemManager,
  request: RuntimeRequest,
): Promise<{ options: Option[]; isDictionary?: boolean }> {
  // The path, the row context from the request's data and the item id are combined once, so that
  // the relation, dictionary and candidate lookups all ask about the same property.
  const address = addressOf(request.data.propertyPath, request.data, request.itemId);
  // A relation is tested first. Its candidates are the whole answer, and any `qvEnum`, `qvOptions`
  // or external reference of the same property isn't read.
  if (isRelation(manager, address)) return { options: await openDropRelationship(manager, address) };
  const isDictionary = isPropertyDictionary(manager, address.propertyPath, address.itemId);
  return { options: await openDrop(manager, request, request.itemId), isDictionary };
}

export async function openDrop(
  manager: ItemManager,
  request: RuntimeRequest,
  itemId: string,
): Promise<Option[]> {
  const { propertyPath, event, value: query } = request.data;
  const address = { itemId, propertyPath };
  const property = getSchemaDefinitonByPropertyPath(manager, propertyPath, itemId)?.schemaRoot;
  // The first source that gives a list wins: `qvEnum`, then the external reference, then
  // `qvOptions`. An empty list counts as an answer, because `??` moves on only for null or
  // undefined.
  const listed =
    enumOptions(property) ??
    (await getOptionsFromReference(manager, address, event, readText(query))) ??
    ownOptions(property);
  const options = withEmptyOption(manager, address, listed ?? []);
  // Dictionary options are returned before the host's interceptor is asked, so it can neither
  // change them nor write them into the schema.
  if (isPropertyDictionary(manager, propertyPath, itemId)) return options;

  // The host receives the list with the empty option already in it. Any answer but an array,
  // including none, keeps that list.
  const replacement = await manager.beforeOpenDropdownInterceptor?.(request, itemId, options);
  if (!Array.isArray(replacement)) return options;
  // The schema takes the host's list over, so that validation accepts what the user can choose.
  const root = manager.rootSchemas[itemId];
  const topLevel = getSchemaProperty(root, propertyPath);
  if (root?.properties && topLevel?.qvOptions) {
    // The empty option is an addition for display that `withEmptyOption` makes at each opening, so
    // it is kept out of the schema.
    const qvOptions = replacement.filter((option) => option.class !== EMPTY_OPTION_CLASS);
    root.properties[propertyPath] = { ...topLevel, qvOptions };
    schemaChanged(manager, itemId);
  }
  return replacement;
}

/** The options of a grid column, the same for all its rows; absent for a column of free values. */
export async function getColumnOptions(
  manager: ItemManager,
  column: Address,
  property: JsonSchema | undefined,
  event: string | undefined,
): Promise<Option[] | undefined> {
  // An external reference is final here: if it gives no list, the column has none, whereas
  // `openDrop` would go on to `qvOptions`. The query is empty because one list serves all rows.
  if (getExternalReferenceByPropertyPath(manager, column.propertyPath, column.itemId))
    return getOptionsFromReference(manager, column, event, "");
  // `qvOptions` come before `qvEnum`, the reverse of `openDrop`. With the enum value "a" and the
  // option "Alpha" for "a", the column has "Alpha" and the drop-down lists "a".
  const listed = ownOptions(property) ?? enumOptions(property);
  return listed ?? (isRelation(manager, column) ? openDropRelationship(manager, column) : undefined);
}

/** Gives the display text of a value; one that no option has stands for itself. Users and groups go by `id`. */
export function createOptionTextLookup(options: readonly Option[]): (value: unknown) => unknown {
  const texts = new Map<string, unknown>();
  for (const option of options) {
    // Keys are text, so the number 7 in a model finds an option whose value is "7".
    const key = String(option.value ?? option.id);
    // The first option with a key keeps it. The empty option is skipped, so an empty value doesn't
    // turn into its placeholder text.
    if (option.class !== EMPTY_OPTION_CLASS && !texts.has(key))
      texts.set(key, option.text ?? (option.name || option.email));
  }
  // Null and undefined are looked up as "". If nothing is found, the original value comes back
  // with its type, so an unlisted 8 stays the number 8.
  return (value) => texts.get(String(value ?? "")) ?? value;
}

export function isPropertyDictionary(manager: ItemManager, path: string, itemId: string): boolean {
  const reference = getExternalReferenceByPropertyPath(manager, path, itemId);
  return Boolean(getNestedProperty(reference, "target.dictionaryId"));
}

async function openDropRelationship(manager: ItemManager, address: Address): Promise<Option[]> {
  const keys = await manager.getModelKeysForReference(address);
  // The spread comes last and would override `text` and `value`. The function
  // `getModelKeysForReference` in relations.ts takes both names out of the model's data for that
  // reason.
  const options = keys.map((key) => ({ text: key.primaryKey, value: key.id, ...key.additionalProperties }));
  return withEmptyOption(manager, address, options);
}

async function getOptionsFromReference(
  manager: ItemManager,
  { itemId, propertyPath }: Address,
  event: string | undefined,
  query: string,
): Promise<Option[] | undefined> {
  const reference = getExternalReferenceByPropertyPath(manager, propertyPath, itemId);
  if (!reference) return undefined;
  const schema = getSchemaDefinitonByPropertyPath(manager, propertyPath, itemId)?.schema;
  const options = await manager.fetchFromExternalReference(reference, propertyPath, schema, event, query);
  // Undefined, unlike an empty array, lets `openDrop` try the next source.
  return Array.isArray(options) ? options : undefined;
}

/** Puts the empty option first where no value is a choice. A listed empty value only lends it its text. */
function withEmptyOption(manager: ItemManager, address: Address, options: Option[]): Option[] {
  const { owner, schemaRoot: property } =
    getSchemaDefinitonByPropertyPath(manager, address.propertyPath, address.itemId) ?? {};
  const presentation = property?.qvFormat?.presentationType;
  if (property?.type !== "string" || presentation === "user" || presentation === "radiogroup") return options;
  // The empty option goes only if the property is required and also has a minimum length. A
  // required text without one still gets it.
  if (property.qvMinLength && isRequired(owner, lastSegment(address.propertyPath))) return options;
  // With "None" listed for the value "", the result starts with "None" under the empty class. A
  // blank text is passed over, and of several usable ones the last counts.
  const text = options.findLast((option) => option.value === "" && readText(option.text).trim())?.text;
  return [
    { text: text ?? "&nbsp;", value: "", class: EMPTY_OPTION_CLASS },
    ...options.filter((option) => option.value !== ""),
  ];
}

const isRelation = (manager: ItemManager, { propertyPath, itemId }: Address): boolean =>
  findReferenceInformationByPropertyPath(manager, propertyPath, itemId) !== undefined;

/**
 * The value keeps its type and only the text is converted: 3 becomes the text "3" with the value
 * 3.
 */
const enumOptions = (property: JsonSchema | undefined): Option[] | undefined =>
  Array.isArray(property?.qvEnum)
    ? property.qvEnum.map((value) => ({ text: String(value), value }))
    : undefined;

/** Copies, since controls sort and mark the options that they get. */
const ownOptions = (property: JsonSchema | undefined): Option[] | undefined =>
  Array.isArray(property?.qvOptions)
    ? property.qvOptions.map((option) => ({ ...option }) as Option)
    : undefined;

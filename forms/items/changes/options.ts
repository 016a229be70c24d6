/** Option lists: from `qvEnum`, `qvOptions`, the host's dictionaries and users, or a relation's candidates. */
import { readText } from "#base/json";
import { getNestedProperty, isEqualObjects, isRequired, type JsonSchema } from "#forms/definition";
import { EMPTY_OPTION_CLASS, lastSegment, type Option, type RuntimeRequest } from "#forms/protocol";
import type { FormState } from "../form-state.ts";
import type { Address } from "../records.ts";
import { schemaChanged } from "../schemas/indexes.ts";
import { getExternalReferenceByPropertyPath, getSchemaDefinitonByPropertyPath } from "../schemas/schemas.ts";
import { addressOf } from "../values/values.ts";
import { findReferenceInformationByPropertyPath } from "./relations.ts";

/** The options of a drop-down. A relation's answer has no `isDictionary`. */
export async function getOptions(
  state: FormState,
  request: RuntimeRequest,
): Promise<{ options: Option[]; isDictionary?: boolean }> {
  const address = addressOf(request.data.propertyPath, request.data, request.itemId);
  if (isRelation(state, address)) return { options: await openDropRelationship(state, address) };
  const isDictionary = isPropertyDictionary(state, address.propertyPath, address.itemId);
  return { options: await openDrop(state, request, request.itemId), isDictionary };
}

/** The properties as their author wrote them, by those that took the host's options over. */
const authoredProperties = new WeakMap<JsonSchema, JsonSchema>();

export async function openDrop(state: FormState, request: RuntimeRequest, itemId: string): Promise<Option[]> {
  const { propertyPath, event, value: query } = request.data;
  const address = { itemId, propertyPath };
  const present = getSchemaDefinitonByPropertyPath(state, propertyPath, itemId)?.schemaRoot;
  const property = present && (authoredProperties.get(present) ?? present);
  const listed =
    enumOptions(property) ??
    (await getOptionsFromReference(state, address, event, readText(query))) ??
    ownOptions(property);
  const options = withEmptyOption(state, address, listed ?? []);
  if (isPropertyDictionary(state, propertyPath, itemId)) return options;

  const replacement = await state.beforeOpenDropdownInterceptor?.(request, itemId, options);
  if (!Array.isArray(replacement)) return options;
  acceptOptions(
    state,
    address,
    replacement.filter((option) => option.class !== EMPTY_OPTION_CLASS),
  );
  return replacement;
}

/** The schema takes the host's list over, so that validation accepts what the user can choose. */
function acceptOptions(state: FormState, { itemId, propertyPath }: Address, offered: Option[]): void {
  const { schemaRoot: present, owner } = getSchemaDefinitonByPropertyPath(state, propertyPath, itemId) ?? {};
  if (!present || !owner?.properties) return;
  const authored = authoredProperties.get(present) ?? present;
  const { qvEnum, ...others } = authored;
  const isListed = Array.isArray(qvEnum)
    ? offered.every(({ value }) => qvEnum.includes(value))
    : !Array.isArray(others.qvOptions);
  // The rows of a grid share their schema, and the host may offer each row something else.
  const earlier = propertyPath.includes(".") && present !== authored ? (ownOptions(present) ?? []) : [];
  const qvOptions = [
    ...offered,
    ...earlier.filter(({ value }) => !offered.some((option) => option.value === value)),
  ];
  const next = isListed && earlier.length === 0 ? authored : { ...others, qvOptions };
  if (isEqualObjects(next, present)) return;
  if (next !== authored) authoredProperties.set(next, authored);
  owner.properties[lastSegment(propertyPath)] = next;
  schemaChanged(state, itemId);
}

/**
 * The options of a grid column, the same for all its rows; absent for a column of free values.
 * @param values Those of the rows. One that the schema doesn't list may be an option of the host.
 */
export async function getColumnOptions(
  state: FormState,
  column: Address,
  property: JsonSchema | undefined,
  values: readonly unknown[],
  request: RuntimeRequest,
): Promise<Option[] | undefined> {
  const { itemId, propertyPath } = column;
  const { event } = request.data;
  if (getExternalReferenceByPropertyPath(state, propertyPath, itemId))
    return getOptionsFromReference(state, column, event, "");
  const listed = ownOptions(property) ?? enumOptions(property);
  if (!listed) return isRelation(state, column) ? openDropRelationship(state, column) : undefined;
  const isListed = (value: unknown) => value === "" || listed.some((option) => option.value === value);
  if (!state.beforeOpenDropdownInterceptor || values.every(isListed)) return listed;
  const options = await openDrop(state, { ...request, propertyPath, data: { propertyPath, event } }, itemId);
  return options.filter((option) => option.class !== EMPTY_OPTION_CLASS);
}

/** Gives the display text of a value; one that no option has stands for itself. Users and groups go by `id`. */
export function createOptionTextLookup(options: readonly Option[]): (value: unknown) => unknown {
  const texts = new Map<string, unknown>();
  for (const option of options) {
    const key = String(option.value ?? option.id);
    if (option.class !== EMPTY_OPTION_CLASS && !texts.has(key))
      texts.set(key, option.text ?? (option.name || option.email));
  }
  return (value) => texts.get(String(value ?? "")) ?? value;
}

export function isPropertyDictionary(state: FormState, path: string, itemId: string): boolean {
  const reference = getExternalReferenceByPropertyPath(state, path, itemId);
  return Boolean(getNestedProperty(reference, "target.dictionaryId"));
}

async function openDropRelationship(state: FormState, address: Address): Promise<Option[]> {
  const keys = await state.getModelKeysForReference(address);
  const options = keys.map((key) => ({ text: key.primaryKey, value: key.id, ...key.additionalProperties }));
  return withEmptyOption(state, address, options);
}

async function getOptionsFromReference(
  state: FormState,
  { itemId, propertyPath }: Address,
  event: string | undefined,
  query: string,
): Promise<Option[] | undefined> {
  const reference = getExternalReferenceByPropertyPath(state, propertyPath, itemId);
  if (!reference) return undefined;
  const schema = getSchemaDefinitonByPropertyPath(state, propertyPath, itemId)?.schema;
  const options = await state.fetchFromExternalReference(reference, propertyPath, schema, event, query);
  return Array.isArray(options) ? options : undefined;
}

/** Puts the empty option first where no value is a choice. A listed empty value only lends it its text. */
function withEmptyOption(state: FormState, address: Address, options: Option[]): Option[] {
  const { owner, schemaRoot: property } =
    getSchemaDefinitonByPropertyPath(state, address.propertyPath, address.itemId) ?? {};
  const presentation = property?.qvFormat?.presentationType;
  if (property?.type !== "string" || presentation === "user" || presentation === "radiogroup") return options;
  if (property.qvMinLength && isRequired(owner, lastSegment(address.propertyPath))) return options;
  const text = options.findLast((option) => option.value === "" && readText(option.text).trim())?.text;
  return [
    { text: text ?? "&nbsp;", value: "", class: EMPTY_OPTION_CLASS },
    ...options.filter((option) => option.value !== ""),
  ];
}

const isRelation = (state: FormState, { propertyPath, itemId }: Address): boolean =>
  findReferenceInformationByPropertyPath(state, propertyPath, itemId) !== undefined;

const enumOptions = (property: JsonSchema | undefined): Option[] | undefined =>
  Array.isArray(property?.qvEnum)
    ? property.qvEnum.map((value) => ({ text: String(value), value }))
    : undefined;

/** Copies, since controls sort and mark the options that they get. */
const ownOptions = (property: JsonSchema | undefined): Option[] | undefined =>
  Array.isArray(property?.qvOptions)
    ? property.qvOptions.map((option) => ({ ...option }) as Option)
    : undefined;

/** Properties that refer to other models: their candidates, and keeping their controls current. */
import { type JsonRecord, readList } from "#base/json";
import { getSchemaProperties, isNonEmptyString } from "#forms/definition";
import { joinPath, lastSegment, MISSING_ITEM, ROW_ID } from "#forms/protocol";
import { rebind } from "../commands.ts";
import type { FormState } from "../form-state.ts";
import type { Address, ItemModel, ModelKey } from "../records.ts";
import {
  getRelations,
  getSchemaDefinitonByPropertyPath,
  getSchemaWithId,
  holdsRows,
  type Relation,
} from "../schemas/schemas.ts";
import { rowIdOf } from "../values/paths.ts";
import { getValue, readValue } from "../values/values.ts";

export function findReferenceInformationByPropertyPath(
  state: FormState,
  path: string,
  itemId: string,
): Relation | undefined {
  const name = lastSegment(path);
  const owner = getSchemaDefinitonByPropertyPath(state, path, itemId)?.owner;
  return getRelations(owner).find((relation) => relation.propertyPath === name);
}

export function findToManyRelation(state: FormState, path: string, itemId: string): Relation | undefined {
  const relation = findReferenceInformationByPropertyPath(state, path, itemId);
  return relation?.cardinality === "toMany" ? relation : undefined;
}

/** The candidates of a relation: the other known models of its target schema. */
export async function getModelsForReference(
  state: FormState,
  { itemId, propertyPath }: Address,
): Promise<{ content: ItemModel }[]> {
  const schemaId = findReferenceInformationByPropertyPath(state, propertyPath, itemId)?.target?.schemaId;
  return Object.values(state.models)
    .filter((model) => schemaId && model.schemaId === schemaId && model.id !== itemId)
    .map((content) => ({ content }));
}

export async function getModelKeysForReference(state: FormState, address: Address): Promise<ModelKey[]> {
  return (await state.getModelsForReference(address)).map(({ content: { id, data } }) => {
    // The option's own `text` and `value` must not be replaced by the model's.
    const { text, value: _value, ...additionalProperties } = data;
    const primaryKey = [text, data.name, data.title, data.label].find(isNonEmptyString) ?? id;
    return { id, primaryKey, additionalProperties };
  });
}

/** The value to show; for a reference to a model that doesn't exist, the marker `MISSING_ITEM`. */
export async function getProp(state: FormState, address: Address): Promise<unknown> {
  const { itemId, propertyPath } = address;
  const read = () => getValue(state, propertyPath, address, itemId);
  const value = read();
  const isUnknownId = isNonEmptyString(value) && !state.models[value];
  if (!isUnknownId || !findReferenceInformationByPropertyPath(state, propertyPath, itemId)) return value;
  const candidates = await state.getModelKeysForReference(address);
  if (read() !== value) return getProp(state, address);
  return candidates.some(({ id }) => id === value) ? value : MISSING_ITEM;
}

/** One row for each model of a to-many relation. The models become items, so that the rows' controls can edit them. */
export async function getRelatedRows(state: FormState, address: Address): Promise<JsonRecord[]> {
  const { itemId, propertyPath } = address;
  const relation = findReferenceInformationByPropertyPath(state, propertyPath, itemId);
  const schema = getSchemaWithId(state, relation?.target?.schemaId);
  for (const { content } of await state.getModelsForReference(address)) {
    if (content.id === itemId) continue;
    state.models[content.id] = content;
    state.rules[content.id] ??= [];
    if (schema) state.rootSchemas[content.id] ??= schema;
  }
  return readList(readValue(state, address)).flatMap((id) => {
    const model = state.models[String(id)];
    return model ? [{ ...model.data, [ROW_ID]: model.id }] : [];
  });
}

/** Rebinds the relations of the primary model, and of its grid rows, that may show the changed model. */
export async function rebindRelatedReferences(
  state: FormState,
  modelId: string,
  schemaId?: string,
): Promise<void> {
  const itemId = state.primaryItemId;
  const schema = state.rootSchemas[itemId];
  const rebindIfAffected = async (relation: Relation, gridPath?: string, rowIndex?: string) => {
    const propertyPath = joinPath(gridPath, relation.propertyPath);
    const ids = [getValue(state, propertyPath, { rowIndex }, itemId)].flat();
    // Any model of the target schema is a candidate, so its change alters the options.
    if (ids.includes(modelId) || (schemaId && relation.target?.schemaId === schemaId))
      await rebind(state, { itemId, propertyPath, rowIndex });
  };
  for (const relation of getRelations(schema)) await rebindIfAffected(relation);
  for (const [name, property] of getSchemaProperties(schema)) {
    if (!holdsRows(property)) continue;
    for (const relation of getRelations(getSchemaWithId(state, property.items?.$ref))) {
      for (const row of readList(getValue(state, name, {}, itemId)))
        await rebindIfAffected(relation, name, rowIdOf(row));
    }
  }
}

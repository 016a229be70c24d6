/** Properties that refer to other models: their candidates, and keeping their controls current. */
import { type JsonRecord, readList } from "#base/json";
import { getSchemaProperties, isNonEmptyString } from "#forms/definition";
import { joinPath, lastSegment, MISSING_ITEM, ROW_ID } from "#forms/protocol";
import { rebind } from "./commands.ts";
import type { ItemManager } from "./item-manager.ts";
import { rowIdOf } from "./paths.ts";
import type { Address, ItemModel } from "./records.ts";
import {
  getRelations,
  getSchemaDefinitonByPropertyPath,
  getSchemaWithId,
  holdsRows,
  type Relation,
} from "./schemas.ts";
import { getValue, readValue } from "./values.ts";

/** A candidate of a relation, as a drop-down lists it. */
interface ModelKey {
  id: string;
  /** The display text. */
  primaryKey: string;
  additionalProperties?: JsonRecord;
}

export function findReferenceInformationByPropertyPath(
  manager: ItemManager,
  path: string,
  itemId: string,
): Relation | undefined {
  const name = lastSegment(path);
  const owner = getSchemaDefinitonByPropertyPath(manager, path, itemId)?.owner;
  return getRelations(owner).find((relation) => relation.propertyPath === name);
}

export function findToManyRelation(manager: ItemManager, path: string, itemId: string): Relation | undefined {
  const relation = findReferenceInformationByPropertyPath(manager, path, itemId);
  return relation?.cardinality === "toMany" ? relation : undefined;
}

/** The candidates of a relation: the other known models of its target schema. */
export async function getModelsForReference(
  manager: ItemManager,
  { itemId, propertyPath }: Address,
): Promise<{ content: ItemModel }[]> {
  const schemaId = findReferenceInformationByPropertyPath(manager, propertyPath, itemId)?.target?.schemaId;
  return Object.values(manager.models)
    .filter((model) => schemaId && model.schemaId === schemaId && model.id !== itemId)
    .map((content) => ({ content }));
}

export async function getModelKeysForReference(manager: ItemManager, address: Address): Promise<ModelKey[]> {
  return (await manager.getModelsForReference(address)).map(({ content: { id, data } }) => {
    // The option's own `text` and `value` must not be replaced by the model's.
    const { text, value: _value, ...additionalProperties } = data;
    const primaryKey = [text, data.name, data.title, data.label].find(isNonEmptyString) ?? id;
    return { id, primaryKey, additionalProperties };
  });
}

/** The value to show; for a reference to a model that doesn't exist, the marker `MISSING_ITEM`. */
export async function getProp(manager: ItemManager, address: Address): Promise<unknown> {
  const { itemId, propertyPath } = address;
  const read = () => getValue(manager, propertyPath, address, itemId);
  const value = read();
  const isUnknownId = isNonEmptyString(value) && !manager.models[value];
  if (!isUnknownId || !findReferenceInformationByPropertyPath(manager, propertyPath, itemId)) return value;
  const candidates = await manager.getModelKeysForReference(address);
  if (read() !== value) return getProp(manager, address);
  return candidates.some(({ id }) => id === value) ? value : MISSING_ITEM;
}

/** One row for each model of a to-many relation. The models become items, so that the rows' controls can edit them. */
export async function getRelatedRows(manager: ItemManager, address: Address): Promise<JsonRecord[]> {
  const { itemId, propertyPath } = address;
  const relation = findReferenceInformationByPropertyPath(manager, propertyPath, itemId);
  const schema = getSchemaWithId(manager, relation?.target?.schemaId);
  for (const { content } of await manager.getModelsForReference(address)) {
    if (content.id === itemId) continue;
    manager.models[content.id] = content;
    manager.rules[content.id] ??= [];
    if (schema) manager.rootSchemas[content.id] ??= schema;
  }
  return readList(readValue(manager, address)).flatMap((id) => {
    const model = manager.models[String(id)];
    return model ? [{ ...model.data, [ROW_ID]: model.id }] : [];
  });
}

/** Rebinds the relations of the primary model, and of its grid rows, that may show the changed model. */
export async function rebindReferences(
  manager: ItemManager,
  modelId: string,
  schemaId?: string,
): Promise<void> {
  const itemId = manager.primaryItemId;
  const schema = manager.rootSchemas[itemId];
  const rebindIfAffected = async (relation: Relation, gridPath?: string, rowIndex?: string) => {
    const propertyPath = joinPath(gridPath, relation.propertyPath);
    const ids = [getValue(manager, propertyPath, { rowIndex }, itemId)].flat();
    // Any model of the target schema is a candidate, so its change alters the options.
    if (ids.includes(modelId) || (schemaId && relation.target?.schemaId === schemaId))
      await rebind(manager, { itemId, propertyPath, rowIndex });
  };
  for (const relation of getRelations(schema)) await rebindIfAffected(relation);
  for (const [name, property] of getSchemaProperties(schema)) {
    if (!holdsRows(property)) continue;
    for (const relation of getRelations(getSchemaWithId(manager, property.items?.$ref))) {
      for (const row of readList(getValue(manager, name, {}, itemId)))
        await rebindIfAffected(relation, name, rowIdOf(row));
    }
  }
}

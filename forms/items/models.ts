/** Registering and replacing the models of items. */
import { deepCopy, isValidPropertyName, type JsonSchema } from "#forms/definition";
import { rebind } from "./commands.ts";
import { updateRootSchemaProperties } from "./conditional-schemas.ts";
import type { ItemManager } from "./item-manager.ts";
import type { ItemModel, RuleDefinition } from "./records.ts";

export function initModelAndSchemas(
  manager: ItemManager,
  itemId: string,
  model: ItemModel,
  schema: JsonSchema,
  additionalSchemas: readonly JsonSchema[] = [],
  rules: RuleDefinition[] = [],
): void {
  // Conditional clauses replace properties of the root schema, and hosts give one schema to many items.
  const hasClauses = schema.if || schema.allOf;
  manager.rootSchemas[itemId] = hasClauses ? deepCopy(schema) : schema;
  manager.unmodifiedRootSchemas[itemId] = deepCopy(schema);
  for (const additional of additionalSchemas) {
    if (isValidPropertyName(additional.$id)) manager.schemaCache[additional.$id] = additional;
  }
  manager.rules[itemId] = rules;
  updateModel(manager, itemId, model);
}

export function updateModel(manager: ItemManager, itemId: string, model: ItemModel): void {
  manager.models[itemId] = model;
  manager.revision++;
  manager.errors = manager.errors.filter((error) => error.itemId !== itemId);
  updateRootSchemaProperties(manager, itemId);
}

/** Replaces a model and makes all its controls read their values and rules again. */
export function rebindModelData(manager: ItemManager, model: ItemModel): Promise<void> {
  updateModel(manager, model.id, { schemaId: manager.models[model.id]?.schemaId, ...model });
  return rebind(manager, { itemId: model.id, propertyPath: "*" });
}

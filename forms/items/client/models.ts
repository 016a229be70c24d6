/** Registering and replacing the models of items. */
import { deepCopy, isValidPropertyName, type JsonSchema } from "#forms/definition";
import { rebind } from "../commands.ts";
import type { FormState } from "../form-state.ts";
import type { ItemModel, RuleDefinition } from "../records.ts";
import { updateRootSchemaProperties } from "../validation/conditional-schemas.ts";

export function initModelAndSchemas(
  state: FormState,
  itemId: string,
  model: ItemModel,
  schema: JsonSchema,
  additionalSchemas: readonly JsonSchema[] = [],
  rules: RuleDefinition[] = [],
): void {
  // Conditional clauses and the host's options replace properties, and hosts give one schema to many items.
  state.rootSchemas[itemId] = deepCopy(schema);
  state.unmodifiedRootSchemas[itemId] = deepCopy(schema);
  for (const additional of additionalSchemas) {
    if (isValidPropertyName(additional.$id)) state.schemaCache[additional.$id] = deepCopy(additional);
  }
  state.rules[itemId] = rules;
  updateModel(state, itemId, model);
}

export function updateModel(state: FormState, itemId: string, model: ItemModel): void {
  state.models[itemId] = model;
  state.revision++;
  state.errors = state.errors.filter((error) => error.itemId !== itemId);
  updateRootSchemaProperties(state, itemId);
}

/** Replaces a model and makes all its controls read their values and rules again. */
export function rebindModelData(state: FormState, model: ItemModel): Promise<void> {
  updateModel(state, model.id, { schemaId: state.models[model.id]?.schemaId, ...model });
  return rebind(state, { itemId: model.id, propertyPath: "*" });
}

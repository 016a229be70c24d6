/** Keeps an item's root schema in step with its `if`/`then`/`else` clauses, so that controls see what holds now. */
import {
  createFormsValidator,
  deepCopy,
  type FormsValidator,
  getSchemaProperty,
  type JsonSchema,
} from "#forms/definition";
import { getErrors } from "./errors.ts";
import { getClauses, getSchemaIndex, namesIn, schemaChanged } from "./indexes.ts";
import type { ItemManager } from "./item-manager.ts";
import type { RuleTrigger } from "./records.ts";
import { validateValue } from "./validation.ts";

const conditionValidators = new WeakMap<JsonSchema, FormsValidator>();

/** Re-evaluates the clauses after a change, if a condition reads the changed property. */
export async function updateSchema(
  manager: ItemManager,
  request: RuleTrigger,
  itemId: string,
): Promise<void> {
  const clauses = getSchemaIndex(manager, itemId).clauses.get(request.data.propertyPath.split(".")[0]);
  if (!clauses) return;
  updateRootSchemaProperties(manager, itemId);
  for (const propertyPath of new Set(clauses.flatMap(namesInBranches))) {
    const address = { itemId, propertyPath };
    if (getErrors(manager, address).length > 0) await validateValue(manager, address);
  }
}

/** Resets all clauses before it applies any, since several may speak of the same property. */
export function updateRootSchemaProperties(manager: ItemManager, itemId: string): void {
  const schema = manager.rootSchemas[itemId];
  if (!schema || !manager.unmodifiedRootSchemas[itemId]) return;
  const clauses = getClauses(schema);
  for (const clause of clauses) {
    resetSchemaProperties(manager, schema, clause.then, itemId);
    resetSchemaProperties(manager, schema, clause.else, itemId);
  }
  for (const clause of clauses) {
    const branch = matches(clause.if ?? {}, manager.models[itemId]?.data) ? clause.then : clause.else;
    if (branch) updateConditionalProperties(schema, branch);
  }
  schemaChanged(manager, itemId);
}

/** Restores the properties that `branch` names, and the whole `required` list. */
export function resetSchemaProperties(
  manager: ItemManager,
  target: JsonSchema,
  branch: JsonSchema | undefined,
  itemId: string,
): void {
  const untouched = manager.unmodifiedRootSchemas[itemId];
  if (!untouched || !(branch?.properties || branch?.required)) return;
  for (const name of Object.keys(branch.properties ?? {})) {
    const original = getSchemaProperty(untouched, name);
    if (original && target.properties && getSchemaProperty(target, name))
      target.properties[name] = deepCopy(original);
  }
  target.required = [...(untouched.required ?? [])];
}

const namesInBranches = (clause: JsonSchema): string[] => [clause.then, clause.else].flatMap(namesIn);

function updateConditionalProperties(target: JsonSchema, branch: JsonSchema): void {
  for (const [name, changes] of Object.entries(branch.properties ?? {})) {
    const property = getSchemaProperty(target, name);
    if (!property || !target.properties) continue;
    const qvFormat = changes.qvFormat && { qvFormat: { ...property.qvFormat, ...changes.qvFormat } };
    target.properties[name] = { ...property, ...deepCopy(changes), ...qvFormat };
  }
  if (branch.required) target.required = [...new Set([...(target.required ?? []), ...branch.required])];
}

/** Asks whether the opposite fails, since the validator leaves some problems of emptied fields unreported. */
function matches(condition: JsonSchema, value: unknown): boolean {
  const validator = conditionValidators.get(condition) ?? createFormsValidator({ not: condition });
  conditionValidators.set(condition, validator);
  return validator.validate(value).length > 0;
}

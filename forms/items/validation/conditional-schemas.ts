/** Keeps an item's root schema in step with its `if`/`then`/`else` clauses, so that controls see what holds now. */
import {
  createFormsValidator,
  deepCopy,
  type FormsValidator,
  getSchemaProperty,
  isEqualObjects,
  type JsonSchema,
} from "#forms/definition";
import { isWithin, joinPath, lastSegment, parentPath } from "#forms/protocol";
import { rebind } from "../commands.ts";
import type { FormState } from "../form-state.ts";
import type { Address, RuleTrigger } from "../records.ts";
import { getClauses, getSchemaIndex, namesIn, schemaChanged } from "../schemas/indexes.ts";
import { getPropertySchema, getSchemaDefinitonByPropertyPath } from "../schemas/schemas.ts";
import { isEmptyValue } from "../values/formats.ts";
import { readValue } from "../values/values.ts";
import { valueKey } from "./errors.ts";
import { validate, validatesChanges } from "./validation.ts";

const conditionValidators = new WeakMap<JsonSchema, FormsValidator>();

/** After a change: re-evaluates the clauses whose condition reads the property, and refreshes what they concern. */
export async function updateSchema(
  state: FormState,
  { data: { propertyPath, rowIndex } }: RuleTrigger,
  itemId: string,
): Promise<void> {
  const name = lastSegment(propertyPath);
  const clauses = getSchemaIndex(state, itemId).clauses.get(propertyPath.split(".")[0]);
  if (clauses) await applyRootClauses(state, clauses, itemId);
  if (name === propertyPath) return;
  // The clauses of a row's schema hold row by row, so only the validator applies them.
  const owner = getSchemaDefinitonByPropertyPath(state, propertyPath, itemId)?.owner ?? {};
  for (const sibling of namesInBranches(
    getClauses(owner).filter((clause) => namesIn(clause.if).includes(name)),
  ))
    await recheck(state, { itemId, propertyPath: joinPath(parentPath(propertyPath), sibling), rowIndex });
}

/** Resets all clauses before it applies any, since several may speak of the same property. */
export function updateRootSchemaProperties(state: FormState, itemId: string): void {
  const schema = state.rootSchemas[itemId];
  if (!schema || !state.unmodifiedRootSchemas[itemId]) return;
  const clauses = getClauses(schema);
  for (const clause of clauses) {
    resetSchemaProperties(state, schema, clause.then, itemId);
    resetSchemaProperties(state, schema, clause.else, itemId);
  }
  for (const clause of clauses) {
    const branch = matches(clause.if ?? {}, state.models[itemId]?.data) ? clause.then : clause.else;
    if (branch) updateConditionalProperties(schema, branch);
  }
  schemaChanged(state, itemId);
}

/** Restores the properties that `branch` names, and the whole `required` list. */
export function resetSchemaProperties(
  state: FormState,
  target: JsonSchema,
  branch: JsonSchema | undefined,
  itemId: string,
): void {
  const untouched = state.unmodifiedRootSchemas[itemId];
  if (!untouched || !(branch?.properties || branch?.required)) return;
  for (const name of Object.keys(branch.properties ?? {})) {
    const original = getSchemaProperty(untouched, name);
    if (original && target.properties && getSchemaProperty(target, name))
      target.properties[name] = deepCopy(original);
  }
  target.required = [...(untouched.required ?? [])];
}

async function applyRootClauses(state: FormState, clauses: JsonSchema[], itemId: string): Promise<void> {
  const schemaOf = (name: string) => getPropertySchema(state, name, itemId);
  const before = new Map([...namesInBranches(clauses)].map((name) => [name, schemaOf(name)]));
  updateRootSchemaProperties(state, itemId);
  for (const [propertyPath, oldSchema] of before) {
    const address = { itemId, propertyPath };
    // Radio groups and lists have loaded their options together with their value.
    if (!isEqualObjects(oldSchema, schemaOf(propertyPath))) await rebind(state, address);
    await recheck(state, address);
  }
}

/** Validates the value, and those below it that have errors. An empty field that has just become required waits. */
async function recheck(state: FormState, address: Address): Promise<void> {
  if (!validatesChanges(state)) return;
  const { itemId, propertyPath, rowIndex } = address;
  const inError = state.errors.filter(
    (error) =>
      error.itemId === itemId &&
      isWithin(error.propertyPath, propertyPath) &&
      (!rowIndex || isWithin(error.rowIndex, rowIndex)),
  );
  const places = [...inError, ...(isEmptyValue(readValue(state, address)) ? [] : [address])];
  for (const place of new Map(places.map((place) => [valueKey(place), place])).values())
    await validate(state, { itemId, propertyPath: place.propertyPath, rowIndex: place.rowIndex });
}

const namesInBranches = (clauses: JsonSchema[]): Set<string> =>
  new Set(clauses.flatMap((clause) => [clause.then, clause.else]).flatMap(namesIn));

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

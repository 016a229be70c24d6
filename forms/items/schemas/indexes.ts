/** Lookup tables that keep the cost of a commit independent of the size of the form. */

import { readList } from "#base/json";
import {
  getMember,
  getReferencedSchemaId,
  getSchemaProperties,
  isNonEmptyString,
  isValidObject,
  type JsonSchema,
} from "#forms/definition";
import { joinPath } from "#forms/protocol";
import type { FormState } from "../form-state.ts";
import type { RuleDefinition } from "../records.ts";
import { getSchemaWithId, type SchemaTables } from "./schemas.ts";

type Index<T> = Map<string | undefined, T[]>;

interface RuleIndex {
  count: number;
  bySource: Index<RuleDefinition>;
  byTarget: Index<RuleDefinition>;
}

interface SchemaIndex {
  schemaCache: object;
  /** Property path to the paths of the properties whose constraints read it. */
  dependents: Index<string>;
  /** Property name to the conditional clauses whose condition reads it. */
  clauses: Index<JsonSchema>;
}

const ruleIndexes = new WeakMap<RuleDefinition[], RuleIndex>();
const schemaIndexes = new WeakMap<JsonSchema, SchemaIndex>();

/** Rebuilt when the item's list is replaced or changes its length. */
export function getRuleIndex(state: Pick<FormState, "rules">, itemId: string): RuleIndex {
  const rules = state.rules[itemId] ?? [];
  const known = ruleIndexes.get(rules);
  if (known?.count === rules.length) return known;
  const index: RuleIndex = { count: rules.length, bySource: new Map(), byTarget: new Map() };
  for (const rule of rules) {
    append(index.bySource, rule.propertyPath, rule);
    append(index.byTarget, rule.targetPropertyPath, rule);
  }
  ruleIndexes.set(rules, index);
  return index;
}

/** Rebuilt when the root schema or the schema cache is replaced, and after `schemaChanged`. */
export function getSchemaIndex(state: SchemaTables, itemId: string): SchemaIndex {
  const schema = state.rootSchemas[itemId] ?? {};
  const known = schemaIndexes.get(schema);
  if (known?.schemaCache === state.schemaCache) return known;
  const index: SchemaIndex = { schemaCache: state.schemaCache, dependents: new Map(), clauses: new Map() };
  collectConstraintDependents(state, [schema], "", index.dependents);
  for (const clause of getClauses(schema)) {
    for (const name of new Set(namesIn(clause.if))) append(index.clauses, name, clause);
  }
  schemaIndexes.set(schema, index);
  return index;
}

/** To be called after constraints or conditional clauses of an item's schemas were changed in place. */
export function schemaChanged(state: Pick<FormState, "rootSchemas">, itemId: string): void {
  const schema = state.rootSchemas[itemId];
  if (schema) schemaIndexes.delete(schema);
}

export function getClauses(schema: JsonSchema): JsonSchema[] {
  return [schema, schema.allOf].flat().filter((clause): clause is JsonSchema => isValidObject(clause?.if));
}

/** The properties that a condition, or a branch of a clause, speaks of. */
export function namesIn(schema: JsonSchema | undefined): string[] {
  if (!schema) return [];
  const parts = [schema.allOf, schema.anyOf, schema.oneOf, schema.not].flat() as (JsonSchema | undefined)[];
  return [...Object.keys(schema.properties ?? {}), ...(schema.required ?? []), ...parts.flatMap(namesIn)];
}

/** `trail` holds the schemas entered so far, innermost first; a schema that contains itself is entered once. */
function collectConstraintDependents(
  state: SchemaTables,
  trail: JsonSchema[],
  prefix: string,
  dependents: Index<string>,
): void {
  for (const [name, property] of getSchemaProperties(trail[0])) {
    const path = joinPath(prefix, name);
    for (const source of getPathsReadBy(property)) append(dependents, source, path);
    const inner = getSchemaWithId(state, getReferencedSchemaId(property)) ?? property;
    if (!trail.includes(inner)) collectConstraintDependents(state, [inner, ...trail], path, dependents);
  }
}

/** The properties that its constraints name, and those that a limit or its options are taken from. */
function getPathsReadBy(property: JsonSchema): Set<string> {
  const operands = Object.values(property.qvExpressions?.constraints ?? {})
    .flatMap((constraint) => readList(getMember(constraint, "components")))
    .filter((component) => getMember(component, "type") === "property")
    .map((component) => getMember(component, "value"));
  const limits = Object.entries(property)
    .filter(([keyword]) => keyword.startsWith("qv"))
    .map(([, setting]) => getMember(setting, "propertyPath"));
  return new Set([...operands, ...limits].filter(isNonEmptyString));
}

function append<T>(index: Index<T>, key: string | undefined, value: T): void {
  const values = index.get(key);
  if (values) values.push(value);
  else index.set(key, [value]);
}

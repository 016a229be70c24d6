import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { createCmsDefinition, definitionPath, type SchemaKind } from "#content/definitions";
import { principalName, readPrincipal, sendChange } from "#content/objects";
import { notify } from "#shell/context";
import { expectJson, request, serviceRequest } from "#shell/net";
import { type AttributeRow, attributeDefinition, readAttributeRow } from "./attribute-row.ts";

export interface RequiredTrait {
  id: string;
  instance_name: string;
  display_name: string;
  trait_name: string;
}

export interface IndexDefinition {
  id: string;
  name: string;
  unique: boolean;
  columns: string[];
}

export const relationLabels = {
  rel_source_type: "Source type",
  rel_source_name: "Source name",
  rel_source_display_name: "Source display name",
  rel_target_type: "Target type",
  rel_target_name: "Target name",
  rel_target_display_name: "Target display name",
  rel_cardinality: "Cardinality",
  rel_direction: "Direction",
  rel_integrity_type: "Integrity",
};

export const traitFlagLabels = {
  active: "Active",
  include_on_copy: "Include on copy",
  include_on_version: "Include on version",
};

export type RelationField = keyof typeof relationLabels;
export type TraitFlag = keyof typeof traitFlagLabels;

export const relationFields = Object.keys(relationLabels) as RelationField[];
export const traitFlags = Object.keys(traitFlagLabels) as TraitFlag[];

/** A type or a trait, by the service's names. Texts that it lacks are "". */
export interface Definition extends Record<RelationField, string>, Record<TraitFlag, boolean> {
  kind: SchemaKind;
  system_name: string;
  name: string;
  display_name: string;
  description: string;
  namespace: string;
  category: string;
  parent: string;
  acl_id: string;
  /** A row of a list has none of these three. */
  attributes: AttributeRow[];
  required_traits: RequiredTrait[];
  indexes: IndexDefinition[];
  /** E-mail addresses, or "system". */
  created_by: string;
  owner: string;
  updated_by: string;
  create_time: string;
  update_time: string;
  /** As the service answered. */
  json: JsonRecord;
}

const mapKeys = <Key extends string, Value>(keys: readonly Key[], read: (key: Key) => Value) =>
  Object.fromEntries(keys.map((key) => [key, read(key)])) as Record<Key, Value>;

export function readDefinition(kind: SchemaKind, value: unknown): Definition {
  const json = readRecord(value);
  const names = ["system_name", "name", "display_name", "description", "namespace"] as const;
  const others = ["category", "parent", "acl_id", "create_time", "update_time"] as const;
  return {
    kind,
    json,
    ...mapKeys([...names, ...others, ...relationFields], (key) => readText(json[key])),
    ...mapKeys(traitFlags, (key) => json[key] !== false),
    ...mapKeys(["created_by", "owner", "updated_by"], (key) => principalName(readPrincipal(json[key]))),
    attributes: readList(json.attributes).map(readAttributeRow),
    required_traits: readList(json.required_traits).map(readRequiredTrait),
    indexes: readList(json.indexes).map(readIndex),
  };
}

export const readRequiredTrait = (value: unknown): RequiredTrait =>
  mapKeys(["id", "instance_name", "display_name", "trait_name"], (key) => readText(readRecord(value)[key]));

export function readIndex(value: unknown): IndexDefinition {
  const { id, name, unique, columns } = readRecord(value);
  return {
    id: readText(id),
    name: readText(name),
    unique: unique === true,
    columns: readList(columns).map(readText),
  };
}

export const requiredTraitBody = ({ instance_name, display_name, trait_name }: RequiredTrait) => ({
  instance_name,
  display_name: display_name || instance_name,
  trait_name,
});

export const indexBody = ({ name, unique, columns }: IndexDefinition) => ({ name, unique, columns });

export const pathOf = ({ kind, system_name }: Definition): string => definitionPath(kind, system_name);

const expectDefinition = (kind: SchemaKind) =>
  expectJson((body) => (readText(body.name) ? readDefinition(kind, body) : null));

/** Reads a definition with its attributes, required traits and indexes. The caller reports a failure. */
export const loadDefinition = (row: Definition, signal: AbortSignal) =>
  request(
    serviceRequest("get", `${pathOf(row)}?expandAll=true`, { signal, isAction: row.kind === "trait" }),
    expectDefinition(row.kind),
    { quiet: true },
  );

/** What both the creation and a change send. */
const generalMembers = (definition: Definition): JsonRecord => ({
  name: definition.name,
  display_name: definition.display_name || definition.name,
  ...(definition.description && { description: definition.description }),
  ...(definition.kind === "trait" && mapKeys(traitFlags, (key) => definition[key])),
  ...(definition.category === "relation" && mapKeys(relationFields, (key) => definition[key])),
});

export async function createDefinition(definition: Definition): Promise<boolean> {
  const { kind, name, category, namespace, parent, acl_id, attributes, required_traits, indexes } =
    definition;
  const objJson = {
    ...generalMembers(definition),
    namespace,
    attributes: attributes.map(attributeDefinition),
    ...(parent && { parent }),
    ...(required_traits.length > 0 && { required_traits: required_traits.map(requiredTraitBody) }),
    ...(indexes.length > 0 && { indexes: indexes.map(indexBody) }),
    ...(acl_id && { acl_id }),
  };
  const created = await createCmsDefinition({ objJson, objType: category }, kind, true);
  if (created) notify("success", `Created the ${kind} ${name}.`);
  return created;
}

/** Stores the names, the description, and a trait's flags or a relation type's settings. */
export async function changeDefinition(stored: Definition, changed: Definition): Promise<boolean> {
  // A description that is left out stays, so one that was emptied is sent as "".
  const data = { ...(stored.description && { description: "" }), ...generalMembers(changed) };
  const method = stored.kind === "type" ? "put" : "patch";
  const { ok } = await sendChange(method, pathOf(stored), data, expectDefinition(stored.kind));
  if (ok) notify("success", "Successfully updated");
  return ok;
}

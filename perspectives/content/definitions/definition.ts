import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import type { Result } from "#base/result";
import { createCmsDefinition, definitionPath, type SchemaKind } from "#content/definitions";
import { changeContent, contentChanged, principalName, readPrincipal } from "#content/objects";
import { notify } from "#shell/context";
import { type ApiRequest, expectJson, request, serviceRequest } from "#shell/net";
import { type FormFields, readStored, saveChanges } from "#shell/widgets";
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

const callFor = (definition: Definition, signal?: AbortSignal): ApiRequest =>
  serviceRequest("get", `${pathOf(definition)}?expandAll=true`, {
    signal,
    isAction: definition.kind === "trait",
  });

const expectDefinition = (kind: SchemaKind) =>
  expectJson((body) => (readText(body.name) ? readDefinition(kind, body) : null));

/** Reads a definition with its attributes, required traits and indexes. The caller reports a failure. */
export const loadDefinition = (row: Definition, signal: AbortSignal) =>
  request(callFor(row, signal), expectDefinition(row.kind), { quiet: true });

/** The same before a change is stored; null if the definition is gone. */
export const readStoredDefinition = (row: Definition): Promise<Result<Definition | null>> =>
  readStored(callFor(row), expectDefinition(row.kind));

/** What both the creation and a change send. */
const generalMembers = (definition: Definition): JsonRecord => ({
  name: definition.name,
  display_name: definition.display_name || definition.name,
  ...(definition.description && { description: definition.description }),
  ...(definition.kind === "trait" && mapKeys(traitFlags, (key) => definition[key])),
  ...(definition.category === "relation" && mapKeys(relationFields, (key) => definition[key])),
});

export async function createDefinition(definition: Definition, signal: AbortSignal): Promise<boolean> {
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
  const created = await createCmsDefinition({ objJson, objType: category }, kind, true, signal);
  if (created) notify("success", `Created the ${kind} ${name}.`);
  return created;
}

/**
 * Stores what differs from what the user `began` with: the names, the description, and a trait's flags or a relation
 * type's settings.
 */
export async function changeDefinition(
  began: Definition,
  changed: Definition,
  fields: FormFields<Definition>,
  signal: AbortSignal,
): Promise<boolean> {
  const saved = await saveChanges<Definition>({
    name: began.name,
    original: began,
    edited: changed,
    fields,
    read: () => readStoredDefinition(began),
    async write(definition) {
      // A description that is left out stays, so one that was emptied is sent as "".
      const data = { ...(began.description && { description: "" }), ...generalMembers(definition) };
      // Of a type, the service may answer with no more than the id.
      const expected = expectJson(({ id, name }) => readText(id) || readText(name) || null);
      return (await changeContent(began.kind === "type" ? "put" : "patch", pathOf(began), data, expected)).ok;
    },
    signal,
    onStale: contentChanged,
  });
  if (saved) notify("success", "Successfully updated");
  return saved;
}

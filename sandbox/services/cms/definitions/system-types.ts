/*
 * Builds the base type of each content category, with the attributes the service itself defines.
 * The Definitions constructor stores these types when a subscription has none yet, so later edits
 * here don't reach a subscription that already has types. Every base type extends cms_any, whose
 * null parent ends the walk up the lineage, and so inherits its attributes.
 */
import { systemAccount } from "#sandbox/tenant";
import { type Attribute, attribute } from "./attribute.ts";
import type { TypeDefinition } from "./definition.ts";

/** The content categories, each with its base type. */
export const categories = [
  { name: "any", base_type_system_name: "cms_any" },
  { name: "file", base_type_system_name: "cms_file" },
  { name: "folder", base_type_system_name: "cms_folder" },
  { name: "object", base_type_system_name: "cms_object" },
  { name: "relation", base_type_system_name: "cms_relation" },
  { name: "case", base_type_system_name: "cms_case" },
];

/**
 * Serves as both creation and update time, so the history of an untouched base type shows only its
 * creation.
 */
const START = "2021-03-01T08:00:00.000Z";
/**
 * Spread first in most entries, so that details after it can add to it. Attributes given only
 * system: true, such as name, description and owner, keep read_only at its default of false.
 */
const system = { system: true, read_only: true };
/**
 * Keyed by the system name of the base type. Categories without an entry, such as folder, get an
 * empty list and have only what they inherit.
 */
const own: Record<string, Attribute[]> = {
  cms_any: [
    attribute("id", "id", { ...system, display_name: "ID", sortable: false }),
    attribute("name", "string", { system: true, required: true }),
    attribute("description", "string", { system: true, size: 4000 }),
    attribute("category", "string", system),
    attribute("type", "string", { ...system, sortable: false }),
    attribute("latest", "boolean", system),
    attribute("parent_folder_id", "id", { ...system, internal: true }),
    attribute("content_size", "bigint", system),
    attribute("created_by", "user", system),
    attribute("create_time", "date", { ...system, display_name: "Created" }),
    attribute("owner", "user", { system: true }),
    attribute("updated_by", "user", system),
    attribute("update_time", "date", { ...system, display_name: "Updated" }),
    attribute("acl_id", "id", { ...system, internal: true }),
  ],
  cms_file: [
    attribute("version_no", "decimal", { ...system, precision: 10, scale: 1 }),
    attribute("version_label", "string", { ...system, repeating: true }),
    attribute("mime_type", "string", system),
    attribute("lock_time", "date", { ...system, display_name: "Locked" }),
    attribute("lock_owner", "user", { ...system, display_name: "Locked by" }),
  ],
  cms_relation: [attribute("source", "id", system), attribute("target", "id", system)],
};

/** The types that every subscription starts with. */
export const systemTypes: TypeDefinition[] = categories.map(({ name, base_type_system_name }) => ({
  id: base_type_system_name,
  system_name: base_type_system_name,
  name: base_type_system_name,
  display_name: name.charAt(0).toUpperCase() + name.slice(1),
  namespace: "cms",
  description: null,
  category: name,
  parent: name === "any" ? null : "cms_any",
  attributes: own[base_type_system_name] ?? [],
  indexes: [],
  required_traits: [],
  acl_id: null,
  created_by: systemAccount.id,
  create_time: START,
  owner: systemAccount.id,
  updated_by: systemAccount.id,
  update_time: START,
}));

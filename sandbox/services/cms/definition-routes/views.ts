/*
 * Shapes definitions and attributes for answers. User ids are replaced by what actor returns, and
 * attributes gain the search names derived from their owner. The short form leaves out attributes,
 * indexes and required traits.
 */
import { plainFields } from "#sandbox/services/filter";
import { type Attribute, searchName } from "../definitions/attribute.ts";
import type { Definition, TraitDefinition, TypeDefinition } from "../definitions/definition.ts";
import { actor } from "../principals.ts";

type Listed = Definition &
  Partial<Pick<TypeDefinition, "category" | "parent"> & Pick<TraitDefinition, "active">>;

export const definitionFields = plainFields<Listed>({
  id: "id",
  name: "string",
  display_name: "string",
  system_name: "string",
  category: "string",
  namespace: "string",
  parent: "string",
  description: "string",
  active: "boolean",
  create_time: "date",
  update_time: "date",
});

/** A type or trait as the service shows it: the parts only when a call asks for all of it. */
export function definitionView(definition: Definition, isWhole: boolean, owner = definition.system_name) {
  // The stored owner is a user id and is renamed, because the parameter owner is the prefix for
  // search names. Parts are taken out here so that the short form can't carry them; the whole form
  // puts them back with attributes converted.
  const { attributes, indexes, created_by, owner: ownerId, updated_by, ...shown } = definition;
  const { required_traits, ...short } = shown as typeof shown & { required_traits?: unknown };
  return {
    ...(isWhole ? shown : short),
    created_by: actor(created_by),
    owner: actor(ownerId),
    updated_by: actor(updated_by),
    ...(isWhole && { attributes: attributes.map((attribute) => attributeView(attribute, owner)), indexes }),
  };
}

export function attributeView(attribute: Attribute, owner: string) {
  return { ...attribute, search_name: searchName(attribute, owner) };
}

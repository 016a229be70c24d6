import type { Attribute } from "./attribute.ts";

/** What types and traits have in common. */
export interface Definition {
  /** The system name, which also stands in paths. */
  id: string;
  system_name: string;
  name: string;
  display_name: string;
  namespace: string;
  description: string | null;
  attributes: Attribute[];
  indexes: IndexDefinition[];
  acl_id: string | null;
  created_by: string;
  create_time: string;
  owner: string;
  updated_by: string;
  update_time: string;
}

export interface TypeDefinition extends Definition, Partial<RelationEnds> {
  category: string;
  /** System name of the type that it extends; a category's base type extends cms_any. */
  parent: string | null;
  required_traits: RequiredTrait[];
}

export interface TraitDefinition extends Definition {
  active: boolean;
  include_on_copy: boolean;
  include_on_version: boolean;
}

export interface IndexDefinition {
  id: string;
  name: string;
  unique: boolean;
  columns: string[];
}

export interface RequiredTrait {
  id: string;
  instance_name: string;
  display_name: string;
  /** System name of the trait definition. */
  trait_name: string;
}

export interface RelationEnds {
  rel_source_type: string;
  rel_source_name: string;
  rel_source_display_name: string;
  rel_target_type: string;
  rel_target_name: string;
  rel_target_display_name: string;
  rel_cardinality: string;
  rel_direction: string;
  rel_integrity_type: string;
}

export interface Namespace {
  name: string;
  display_name: string;
  /** Begins the system names of what is defined in the namespace. */
  prefix: string;
}

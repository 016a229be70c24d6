import type { Collection, Store } from "#sandbox/kernel";
import type { Attribute, RequiredTrait } from "#sandbox/services/cms";

export interface WorkspaceType {
  name: string;
  display_name: string;
  description: string | null;
  attributes: Attribute[];
  permission_templates: PermissionTemplate[];
  workspace_type_locations: Location[];
  templates: Template[];
}

/** A folder in which workspaces of a type are offered. */
export interface Location {
  id: string;
  include_subfolders: boolean;
}

export interface PermissionTemplate {
  name: string;
  permits: { identity: string; identity_type: string; permissions: string[] }[];
}

/** Says which folders a new workspace begins with. */
export interface Template {
  name: string;
  display_name: string;
  display_name_multilingual: Record<string, string>;
  description: string | null;
  permission_templates: PermissionTemplate[];
  required_traits: RequiredTrait[];
  case_model: CaseModel;
}

export interface CaseModel {
  strictness: string;
  on_touch_migration_enabled: boolean;
  unique_case_node_names_enabled: boolean;
  root_case_node: CaseNode;
}

export interface CaseNode {
  name: string;
  display_name?: string;
  /** Type of the object at this place; a folder when it is missing. */
  object_type?: string;
  permission_template_name?: string;
  child_nodes: CaseNode[];
}

export function typesIn(store: Store, contractId: string): Collection<WorkspaceType> {
  return store.collection(`workspaces/${contractId}/types`);
}

/** The content types that belong to a workspace type: of its cases, of their root folders and of its templates. */
export function systemNames(type: string) {
  return {
    case: `ws_${type}`,
    root: `ws_${type}_root`,
    template: (template: string) => `ws_${type}_${template}`,
  };
}

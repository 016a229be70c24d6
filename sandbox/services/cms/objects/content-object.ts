export type Values = Record<string, unknown>;

/** Trait definition, then instance, then attribute. */
export type Traits = Record<string, Record<string, Values>>;

/**
 * A content object as the service keeps it; each version of a file is one. People stand as their ids.
 * Names are those that callers see.
 */
export interface ContentObject {
  id: string;
  category: string;
  type: string;
  name: string;
  display_name?: string;
  description: string | null;
  parent_folder_id: string | null;
  linked_parent_folder_ids?: string[];
  latest: boolean;
  created_by: string;
  create_time: string;
  owner: string;
  updated_by: string;
  update_time: string;
  acl_id?: string;
  lock_time?: string;
  lock_owner?: string;
  properties: Values;
  traits?: Traits;
  policies?: AttachedPolicy[];
  /** Ids of holds. */
  holds?: string[];

  /** The id of a file's first version, on all later ones. */
  first_version_id?: string;
  version_no?: string;
  version_label?: string[];
  renditions?: Rendition[];

  source?: string;
  target?: string;

  case_instance?: CaseInstance;
  case_node?: { name: string };
  roles?: CaseRole[];
}

export interface Rendition {
  id: string;
  name: string;
  blob_id: string;
  mime_type: string;
  rendition_type: string;
  content_size: number;
  /** "FILE_ID" for content of the storage's newer generation. */
  source: "FILE_ID" | null;
  traits?: Traits;
}

export interface AttachedPolicy {
  id: string;
  approved_state: string;
  approved_date: string | null;
  approver: string | null;
}

export interface CaseRole {
  id: string;
  name: string;
  members: { identity: string; identity_type: string }[];
}

export interface CaseInstance {
  id: string;
  case_model_strictness: string;
  type: string;
}

export function primaryRendition({ renditions = [] }: ContentObject): Rendition | undefined {
  return renditions.find(({ rendition_type }) => rendition_type === "primary");
}

export function seriesOf({ id, first_version_id }: ContentObject): string {
  return first_version_id ?? id;
}

export function parentsOf({ parent_folder_id, linked_parent_folder_ids = [] }: ContentObject): string[] {
  return parent_folder_id ? [parent_folder_id, ...linked_parent_folder_ids] : linked_parent_folder_ids;
}

export interface Acl {
  id: string;
  name: string;
  description: string | null;
  /** False for one that was made for a single object or definition. */
  named: boolean;
  permits: Permit[];
}

export interface Permit {
  identity: string;
  identity_type: string;
  permissions: string[];
  email?: string;
  role_name?: string;
  group_name?: string;
}

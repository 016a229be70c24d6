import { readList, readRecord, readText } from "#base/json";
import type { Acl } from "#content/definitions";
import { readAllRows } from "#content/objects";

/** Who may do what. */
export interface Permit {
  /** Display name of the user, role or group. */
  name: string;
  /** user, role, tenant_group … */
  type: string;
  permissions: string[];
}

/** An access control list, as objects and definitions have one. */
export interface AccessList extends Acl {
  permits: Permit[];
  /** The ACL as the service returned it. */
  definition: unknown;
}

function readPermit(value: unknown): Permit {
  const { identity, identity_type, permissions, email, role_name, group_name } = readRecord(value);
  return {
    name: readText(email) || readText(role_name) || readText(group_name) || readText(identity),
    type: readText(identity_type),
    permissions: readList(permissions).map(readText),
  };
}

export function readAccessList(answer: unknown): AccessList | null {
  const { id, name, description, permits } = readRecord(answer);
  if (readText(id) === "") return null;
  return {
    id: readText(id),
    name: readText(name),
    description: readText(description),
    permits: readList(permits).map(readPermit),
    definition: answer,
  };
}

/** All access lists of the subscription. */
export const readAccessLists = (signal: AbortSignal) =>
  readAllRows("/cms/permissions?sortby=name asc", readAccessList, signal);

/*
 * Builds four access lists as ready-made data, each saying who holds which permissions. A local
 * helper turns an id, texts and permits into one list. The lists are created once, when the module
 * loads, so importers share the same array and objects.
 */
import type { Acl, Permit } from "#sandbox/services/cms";

/**
 * Permits with full rights hold this very array, not copies, so adding to it in place would change
 * all of them at once.
 */
const everything = ["browse", "read_content", "write", "delete", "change_permissions"];

/**
 * The helper can stand below this line because function declarations are hoisted, while the
 * constant above must come first.
 */
export const sampleAcls: Acl[] = [
  acl("acl-everyone", "Everyone reads", "For papers that the whole company may see", [
    { identity: "tenant_users", identity_type: "role_alias", permissions: ["browse", "read_content"] },
    { identity: "owner", identity_type: "role_alias", permissions: everything },
  ]),
  acl("acl-claims", "Claims department", "Clerks write, auditors read", [
    {
      identity: "nw-claims",
      identity_type: "tenant_group",
      permissions: ["browse", "read_content", "write"],
      group_name: "claims",
    },
    {
      identity: "nw-audit",
      identity_type: "tenant_group",
      permissions: ["browse", "read_content"],
      group_name: "audit",
    },
    {
      identity: "7101",
      identity_type: "subscription_group",
      permissions: ["browse", "read_content", "write"],
      group_name: "clerks",
    },
  ]),
  acl("acl-legal", "Legal only", null, [
    { identity: "nw-legal", identity_type: "tenant_group", permissions: everything, group_name: "legal" },
    { identity: "f.nilsen", identity_type: "user", permissions: everything, email: "f.nilsen@nw.example" },
  ]),
  acl("acl-admins", "Administrators", "Used by the workflow engine", [
    { identity: "cl-admin", identity_type: "role", permissions: everything, role_name: "application_admin" },
  ]),
];

function acl(id: string, name: string, description: string | null, permits: Permit[]): Acl {
  return { id, name, description, named: true, permits };
}

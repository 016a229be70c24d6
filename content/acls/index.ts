export { type AccessList, readAccessList, readAccessLists } from "./access-list.ts";
export { assignAcl, type Definition } from "./assign-acl.ts";
export { AclAssignDialog } from "./assign-acl-dialog.tsx";
export { findGroupsProblem, type Group, groupLabel, groupsPath, loadGroups } from "./groups.ts";
export { Permits } from "./permits.tsx";

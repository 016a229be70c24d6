export { countGrants, findAccessError, readLists } from "./access-lists.ts";
export { type AclModelerElement, defineAclModeler } from "./element.ts";

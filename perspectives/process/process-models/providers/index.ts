export { loadAclGroups } from "./acl-groups.ts";
export { loadFormContent, loadForms } from "./forms.ts";
export { modelRepository } from "./models.ts";
export { loadNamespaces } from "./namespaces.ts";

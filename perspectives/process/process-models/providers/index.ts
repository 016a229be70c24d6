export { loadAclGroups } from "./acl-groups.ts";
export { loadFormContent, loadForms } from "./forms.ts";
export { createModelRepository } from "./models.ts";

export { cmsCondition } from "./condition.ts";
export { type Acl, AclDeleteDialog, ImportDefinitionDialog } from "./definition-dialogs.tsx";
export { buildCmsFilterExpression } from "./filter-expression.ts";

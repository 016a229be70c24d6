export { cmsCondition, type LiteralKind } from "./condition.ts";
export { type Acl, AclDeleteDialog, ImportDefinitionDialog } from "./definition-dialogs.tsx";
export { createCmsDefinition, type DefinitionDocument, type DefinitionKind } from "./definitions.ts";
export { buildCmsFilterExpression } from "./filter-expression.ts";

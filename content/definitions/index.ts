export {
  CategoryChoice,
  DefinitionChoice,
  loadAttributes,
  loadNamespaces,
  NamespaceChoice,
} from "./choices.tsx";
export { type Acl, AclDeleteDialog, importAction } from "./definition-dialogs.tsx";
export { createCmsDefinition, definitionLists, definitionPath, type SchemaKind } from "./definitions.ts";

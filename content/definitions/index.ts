export { type Acl, AclDeleteDialog, ImportDefinitionDialog } from "./definition-dialogs.tsx";

export { openAddColumnsDialog } from "./add-columns-dialog.ts";
export {
  announceMisfits,
  openConstraintsDialog,
  resolveStaleConstraints,
  resolveTypeChange,
} from "./constraints-dialogs.ts";
export { openOptionsDialog } from "./options-dialog.ts";
export { deleteTemplate, registerTemplateCommands } from "./template-dialogs.ts";

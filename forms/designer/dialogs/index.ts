export { openAddColumnsDialog } from "./add-columns-dialog.ts";
export { openConstraintsDialog, resolveStaleConstraints, resolveTypeChange } from "./constraints-dialogs.ts";
export { openOptionsDialog } from "./options-dialog.ts";
export { registerTemplateCommands } from "./template-dialogs.ts";

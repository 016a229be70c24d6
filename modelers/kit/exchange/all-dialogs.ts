export { DmnExportDialog, DmnImportDialog, DmnValidationDialog } from "./dmn-dialogs.tsx";
export { ExportDialog } from "./export-dialog.tsx";
export { ImportDialog } from "./import-dialog.tsx";
export { IssuesDialog, ValidationDialog } from "./validation-dialog.tsx";

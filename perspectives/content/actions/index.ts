export { downloadAction } from "./download-action.ts";
export type { FolderAction, ObjectAction } from "./object-action.ts";
export { OpenDialog, openDialog } from "./open-dialog.tsx";
export { deleteAction } from "./removal-actions.tsx";

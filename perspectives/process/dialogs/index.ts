export { OpenDialog, openDialog } from "./open-dialog.tsx";

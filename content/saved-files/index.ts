export { LinkDialog } from "./link-dialog.tsx";
export { OpenSavedDialog } from "./open-dialog.tsx";
export { SaveDialog } from "./save-dialog.tsx";
export { downloadJson, readLatestVersion, type SavedKind, saveJson } from "./saved-file.ts";

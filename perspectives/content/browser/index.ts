export { FolderPicker } from "./folder-picker.tsx";
export { showObject } from "./show-object.ts";

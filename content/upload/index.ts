export { droppedFiles } from "./dropped-files.ts";
export { FileList } from "./file-list.tsx";
export { renditionsOf } from "./renditions.ts";
export { sendForm, storeContent } from "./storage.ts";
export type { StoredFiles } from "./uploads.ts";
export { useUploads } from "./use-uploads.ts";

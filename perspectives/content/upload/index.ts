export { FileList } from "./file-list.tsx";
export { renditionsOf } from "./renditions.ts";
export { type Failure, type StoredContent, storeContent } from "./storage.ts";
export { startUploads, type UploadPlan, type Uploads } from "./uploads.ts";

/*
 * Lists the upload control and its progress panel with their tags and types for registration, and
 * passes on the setter for the upload adapter.
 */
import type { ControlRegistration } from "../core/index.ts";
import { FileUpload } from "./file-upload.ts";
import { FileUploadProgressPanel, PANEL_TAG, PANEL_TYPE } from "./progress-panel.ts";

export { setUploadAdapter, type UploadAdapter } from "./upload-backend.ts";
export { FileUpload };

export const uploadControls: ControlRegistration[] = [
  { tag: "qz5mc-upload", element: FileUpload, type: "upload" },
  { tag: PANEL_TAG, element: FileUploadProgressPanel, type: PANEL_TYPE },
];

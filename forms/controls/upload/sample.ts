/*
 * Supplies a demonstration form with two upload controls, and an adapter that keeps the
 * transferred content in a map in memory. The form's `prepare` step registers the adapter for the
 * root element; from then on a finished transfer leaves its content in `sampleFileStore` under the
 * attachment id, until the file is removed.
 */
import { field, type SampleForm } from "../sample/sample-form.ts";
import { setUploadAdapter, type UploadAdapter } from "./upload-backend.ts";

/** The content of the transferred files, by attachment id. */
export const sampleFileStore = new Map<string, ArrayBuffer>();

/** Reads each file into the page's memory, where a real host would send it to its service. */
const memoryAdapter: UploadAdapter = {
  async upload(file, { attachmentId, signal }) {
    const content = await file.arrayBuffer();
    // Reading can't be interrupted, so the signal is checked afterwards. Otherwise a file
    // withdrawn in the meantime would be stored after its removal.
    if (!signal.aborted) sampleFileStore.set(attachmentId, content);
  },
  removed: (_propertyPath, attachmentId) => void sampleFileStore.delete(attachmentId),
};

const files = { type: "array", items: { type: "object" } } as const;

export const uploadSample: SampleForm = {
  schema: { type: "object", required: ["report"], properties: { photos: files, report: files } },
  invalidData: { photos: "none" },
  prepare: (root) => setUploadAdapter(root, memoryAdapter),
  controls: [
    field("upload", "photos", "Photos and receipts", {
      fileUpload: { maxFileCount: 3, maxFileSize: 5, supportedFileTypes: "jpg, jpeg, png, pdf, txt" },
    }),
    field("upload", "report", "Police report", {
      required: true,
      tooltip: "Needed for theft only",
      fileUpload: {
        maxFileSize: "500",
        maxFileSizeUnit: "KB",
        supportedFileTypes: "pdf",
        enableDragAndDrop: false,
        buttonText: "Choose the report",
      },
    }),
  ],
};

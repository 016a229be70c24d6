import { fileExtension } from "#base/file";
import type { ExportFormat } from "#content/publications";

/** What the app can make of an export, by the id of the layout's export action. */
export const exportActionLabels = {
  download: "Download",
  newRendition: "New rendition",
  newVersion: "New version",
  newFile: "New document",
};

export type ExportAction = keyof typeof exportActionLabels;

export const exportActions = Object.keys(exportActionLabels) as ExportAction[];

export const formatChoices: { val: ExportFormat; label: string }[] = [
  { val: "pdf", label: "PDF" },
  { val: "tif", label: "TIFF" },
];

/** The name of a document's export. A name without a dot stays as it is. */
export function exportedName(
  name: string,
  format: ExportFormat,
  action: ExportAction,
  now = Date.now(),
): string {
  const mark = action === "newFile" ? `_viewer_export_${now.toString(36)}_` : "";
  return name.includes(".") ? `${name.replace(fileExtension, "")}${mark}.${format}` : name;
}

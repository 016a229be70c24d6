/** What ends a file's name and tells its format. "Minutes 30.12.2026" and "Letter to Dr. Brown" have none. */
export const fileExtension = /\.\d*[a-z][a-z\d]*$/i;

const extensions: Record<string, string> = {
  "application/json": "json",
  "application/msword": "doc",
  "application/pdf": "pdf",
  "application/vnd.ms-excel": "xls",
  "application/vnd.ms-outlook": "msg",
  "application/vnd.ms-powerpoint": "ppt",
  "application/vnd.openxmlformats-officedocument.presentationml.presentation": "pptx",
  "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet": "xlsx",
  "application/vnd.openxmlformats-officedocument.wordprocessingml.document": "docx",
  "application/xml": "xml",
  "application/zip": "zip",
  "image/jpeg": "jpg",
  "image/svg+xml": "svg",
  "image/tiff": "tif",
  "message/rfc822": "eml",
  "text/csv": "csv",
  "text/html": "html",
  "text/plain": "txt",
};

/** The usual extension of a media type, without its dot; undefined if that isn't known. */
export const extensionOfType = (mediaType: string): string | undefined =>
  extensions[mediaType] ?? /^image\/(\w+)$/.exec(mediaType)?.[1];

/**
 * The name under which a file is saved, so that it opens in its program. Browsers complete a name only if it has no dot:
 * to them, "Minutes 30.12.2026" is a file of the kind "2026".
 */
export function savedName(name: string, mediaType: string): string {
  const extension = extensionOfType(mediaType.split(";")[0] ?? "");
  if (!extension || !name.includes(".") || fileExtension.test(name)) return name;
  return `${name.replace(/\.+$/, "")}.${extension}`;
}

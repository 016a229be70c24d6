import { savedName } from "./extension.ts";

/** Offers content to the user as a download. */
export function saveFile(name: string, content: BlobPart, mediaType: string): void {
  const link = document.createElement("a");
  link.href = URL.createObjectURL(new Blob([content], { type: mediaType }));
  link.download = savedName(name, mediaType);
  link.click();
  // The browser reads the content asynchronously.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}

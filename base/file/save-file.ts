/** Offers content to the user as a download. Its name ends in an extension. */
export function saveFile(name: string, content: BlobPart, mediaType: string): void {
  const link = document.createElement("a");
  link.href = URL.createObjectURL(new Blob([content], { type: mediaType }));
  link.download = name;
  link.click();
  // The browser reads the content asynchronously.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}

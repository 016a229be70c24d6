import { savedName } from "./extension.ts";
import { saveFile } from "./save-file.ts";

/** Offers a document to the user as a download, under whatever name people have given it. */
export const saveDocument = (name: string, content: BlobPart, mediaType: string): void =>
  saveFile(savedName(name, mediaType), content, mediaType);

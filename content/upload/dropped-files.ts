import { givenFiles } from "#base/file";
import { notify } from "#shell/context";

/** The files that were dropped. Browsers list a folder among them, as a file that can't be read. */
export function droppedFiles({ items, files }: DataTransfer): File[] {
  const isFolder = [...items]
    .filter(({ kind }) => kind === "file")
    .map((item) => item.webkitGetAsEntry()?.isDirectory);
  const folders = [...files].filter((_, index) => isFolder[index]);
  if (folders.length > 0) {
    const names = folders.map(({ name }) => name).join(", ");
    notify("error", `Folders can't be uploaded, only their files: ${names}`);
  }
  return givenFiles([...files].filter((_, index) => !isFolder[index]));
}

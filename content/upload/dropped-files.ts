import { givenFiles } from "#base/file";
import { notify } from "#shell/context";

/** The files that were dropped. Browsers hand over a folder as a file that can't be read. */
export function droppedFiles({ items, files }: DataTransfer): File[] {
  const entries = [...items].filter(({ kind }) => kind === "file").map((item) => item.webkitGetAsEntry());
  const isFolder = (_: File, index: number) => entries[index]?.isDirectory;
  const folders = [...files].filter(isFolder).map(({ name }) => name);
  if (folders.length > 0)
    notify("error", `Folders can't be uploaded, only their files: ${folders.join(", ")}`);
  return givenFiles([...files].filter((file, index) => !isFolder(file, index)));
}

import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { PageSource } from "./local-server.ts";
import { sendFile } from "./static-files.ts";

/** The built UI. Files are looked up in each folder in turn; the last one holds the index page. */
export function builtPages(folders: [...string[], string]): PageSource {
  const uiFolder = folders[folders.length - 1] as string;
  return {
    indexPage: () =>
      readFile(join(uiFolder, "index.html"), "utf8").catch((error: NodeJS.ErrnoException) => {
        if (error.code !== "ENOENT") throw error;
        throw new Error(`The app's pages are missing in ${uiFolder}. "npm run build" makes them.`);
      }),
    async sendFile(path, request, response) {
      for (const folder of folders) {
        if (await sendFile(folder, path, request, response)) return true;
      }
      return false;
    },
  };
}

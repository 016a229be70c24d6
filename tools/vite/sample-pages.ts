import { readFileSync } from "node:fs";
import { posix, resolve } from "node:path";
import { normalizePath, type Plugin } from "vite";
import type { Embeddable } from "./embeddables.ts";

/** Vite writes a page to the path that its source has, so each sample page is presented as `<name>.html` in the root. */
export const samplePageId = ({ name }: Embeddable): string => normalizePath(resolve(`${name}.html`));

export function samplePages(embeddables: Embeddable[]): Plugin {
  const folders = new Map(embeddables.map((entry) => [samplePageId(entry), `${entry.folder}/sample`]));
  return {
    name: "sample-pages",
    enforce: "pre",
    resolveId: (id) => (folders.has(id) ? id : undefined),
    load(id) {
      const folder = folders.get(id);
      if (!folder) return undefined;
      return readFileSync(`${folder}/index.html`, "utf8").replace(
        /\b(src|href)="(\.\.?\/[^"]*)"/g,
        (_match, attribute, path) => `${attribute}="/${posix.join(folder, path)}"`,
      );
    },
  };
}

import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join, sep } from "node:path";
import type { Plugin } from "vite";

const folder = "locales";

/** Publishes the string files as `locales/<name>.json` beside the pages: in a build, in dev mode and in tests. */
export const locales: Plugin = {
  name: "locales",
  generateBundle() {
    for (const name of stringFiles()) {
      this.emitFile({
        type: "asset",
        fileName: `${folder}/${name}`,
        source: readFileSync(join(folder, name)),
      });
    }
  },
  configureServer({ middlewares }) {
    // Unbuilt pages lie at any depth, so the folder is answered below every path.
    middlewares.use((request, response, next) => {
      const { pathname, searchParams } = new URL(request.url ?? "/", "http://localhost");
      const name = /\/locales\/(.+\.json)$/.exec(pathname)?.[1];
      const isModule = ["import", "raw", "url"].some((flag) => searchParams.has(flag));
      if (!name || isModule) return next();
      if (!stringFiles().includes(name)) return response.writeHead(404).end();
      response.writeHead(200, { "content-type": "application/json" }).end(readFileSync(join(folder, name)));
    });
  },
};

function stringFiles(): string[] {
  const names = existsSync(folder) ? readdirSync(folder, { recursive: true, encoding: "utf8" }) : [];
  return names.filter((name) => name.endsWith(".json")).map((name) => name.replaceAll(sep, "/"));
}

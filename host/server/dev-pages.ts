import { readFile } from "node:fs/promises";
import type { PageSource } from "./local-server.ts";
import { listenOnLoopback } from "./loopback.ts";

/** The UI straight from its sources. Changes show at once, through a connection of the development server's own. */
export async function developmentPages(): Promise<PageSource> {
  const { createServer } = await import("vite");
  const { port, close } = await listenOnLoopback(0, () => {});
  await close();
  const vite = await createServer({ appType: "custom", server: { middlewareMode: true, hmr: { port } } });
  return {
    indexPage: async () => vite.transformIndexHtml("/", await readFile("index.html", "utf8")),
    sendFile: (_path, request, response) =>
      new Promise((resolve, reject) => {
        response.on("finish", () => resolve(true));
        vite.middlewares(request, response, (error?: Error) => (error ? reject(error) : resolve(false)));
      }),
  };
}

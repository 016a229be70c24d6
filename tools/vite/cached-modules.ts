import { ServerResponse } from "node:http";
import type { Plugin } from "vite";

/**
 * Lets the browser keep the modules of a test run. Every test file loads hundreds of them, and asking
 * the one server each time whether they have changed takes longer than many of the tests.
 */
export const cachedModules: Plugin = {
  name: "cached-modules",
  configureServer(server) {
    // With a watcher they do change.
    if (server.config.server.watch) return;
    server.middlewares.use((request, response, next) => {
      if (request.headers["sec-fetch-dest"] === "script") {
        // Vitest has replaced setHeader by one that never lets packages be kept, in case a test mocks them.
        response.setHeader = (name, value) =>
          ServerResponse.prototype.setHeader.call(
            response,
            name,
            name === "Cache-Control" && value === "no-cache" ? "max-age=3600" : value,
          );
      }
      next();
    });
  },
};

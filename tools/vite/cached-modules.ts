import { ServerResponse } from "node:http";
import type { Plugin } from "vite";

/**
 * Makes the modules of a test run quick to load, as every test file loads hundreds of them. The browser keeps them:
 * asking the one server each time whether they have changed takes longer than many of the tests. And they come without
 * source maps, which are larger than the code itself. For stack traces, Vitest has them on the server.
 */
export const cachedModules: Plugin = {
  name: "cached-modules",
  configureServer(server) {
    // With a watcher they do change, and somebody may debug them.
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
    const { client } = server.environments;
    const { transformRequest } = client;
    client.transformRequest = async (...request) => {
      const module = await transformRequest.apply(client, request);
      return module && { ...module, map: { mappings: "" } };
    };
  },
};

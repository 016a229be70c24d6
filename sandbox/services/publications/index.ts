/*
 * Puts the routes for publications, pages, search, markups and the viewer's loader together into
 * one service, and passes on what other services need from them.
 */
import type { ServiceFactory } from "#sandbox/kernel";
import { markupRoutes } from "./markup-routes.ts";
import { pageRoutes } from "./page-routes.ts";
import { publicationRoutes } from "./publication-routes.ts";
import { Publisher } from "./publishing.ts";
import { searchRoute } from "./search.ts";
import { viewerLoaderRoute } from "./viewer-loader.ts";

export { markupsIn } from "./markup-routes.ts";
export { publicationsIn } from "./publication.ts";
export { viewerLoader } from "./viewer-loader.ts";

/** Publications of documents for viewing and export, the search in them, and the markups on them. */
export const publications: ServiceFactory = (store) => {
  // The routes and the start and stop hooks must share this one publisher.
  const publisher = new Publisher(store);
  return {
    name: "publications",
    routes: [
      ...publicationRoutes(store, publisher),
      ...pageRoutes(store),
      searchRoute(store),
      ...markupRoutes(store),
      viewerLoaderRoute,
    ],
    // Wrapped in a function so that the method keeps its publisher as "this".
    start: () => publisher.resume(),
    stop: () => publisher.stop(),
  };
};

import type { ServiceFactory } from "#sandbox/kernel";
import { markupRoutes } from "./markup-routes.ts";
import { publicationRoutes } from "./publication-routes.ts";

/** Publications of documents for viewing and export, and the markups on them. */
export const publications: ServiceFactory = (store) => ({
  name: "publications",
  routes: [...publicationRoutes(store), ...markupRoutes(store)],
});

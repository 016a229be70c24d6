import type { ServiceFactory } from "#sandbox/kernel";
import { designRoutes } from "./design-routes.ts";
import { editorRoutes } from "./editor-routes.ts";
import { orchestrationRoutes } from "./orchestration-routes.ts";

/** Letters: their design resources, their editor, and their generation from data. */
export const communications: ServiceFactory = (store) => ({
  name: "communications",
  routes: [...designRoutes(store), ...orchestrationRoutes(store), ...editorRoutes(store)],
});

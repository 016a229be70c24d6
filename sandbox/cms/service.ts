import type { Family } from "#sandbox/kernel";
import { readRoutes } from "./objects/read-routes.ts";
import { setupRoutes } from "./setup-routes.ts";
import { Subscriptions } from "./subscription.ts";

/** Content metadata: folders, files with their versions, relations, and the types that describe them. */
export const contentMetadata: Family = (store) => {
  const subscriptions = new Subscriptions(store);
  return {
    name: "cms",
    routes: [...setupRoutes(store), ...readRoutes(subscriptions)],
  };
};

import type { Family } from "#sandbox/kernel";
import { mainSubscription } from "#sandbox/seed";
import { Files } from "#sandbox/storage";
import { writeContent } from "../seed/content.ts";
import { readRoutes } from "./objects/read-routes.ts";
import { setupRoutes } from "./setup-routes.ts";
import { Subscriptions } from "./subscription.ts";

/** Content metadata: folders, files with their versions, relations, and the types that describe them. */
export const contentMetadata: Family = (store) => {
  const subscriptions = new Subscriptions(store);
  return {
    name: "cms",
    routes: [...setupRoutes(store), ...readRoutes(subscriptions)],
    seed: () => writeContent(subscriptions.of({ contractId: mainSubscription.id }), new Files(store)),
  };
};

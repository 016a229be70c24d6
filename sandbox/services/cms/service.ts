/*
 * Puts the content service together for one store. Nearly all route groups receive the same
 * `Subscriptions`, from which they get the data of the caller's contract; the setup routes work on
 * the store directly.
 */
import type { ServiceFactory } from "#sandbox/kernel";
import { Directory } from "#sandbox/services/admin";
import { aclRoutes } from "./acl-routes.ts";
import { namespaceRoutes } from "./definition-routes/namespace-routes.ts";
import { traitRoutes } from "./definition-routes/trait-routes.ts";
import { typeRoutes } from "./definition-routes/type-routes.ts";
import { attachmentRoutes } from "./objects/attachment-routes.ts";
import { binRoutes } from "./objects/bin-routes.ts";
import { contentRoutes } from "./objects/object-routes.ts";
import { searchRoutes } from "./search/search-routes.ts";
import { setupRoutes } from "./setup-routes.ts";
import { Subscriptions } from "./subscription.ts";

/** Content metadata: folders, files with their versions, relations, and the types that describe them. */
export const contentMetadata: ServiceFactory = (store) => {
  // `in` gives the instance that belongs to this store. Another service that asks with the same
  // store gets the same one, so both work on the same open data.
  const subscriptions = Subscriptions.in(store);
  return {
    name: "cms",
    routes: [
      ...setupRoutes(store),
      ...contentRoutes(subscriptions),
      ...attachmentRoutes(subscriptions),
      ...binRoutes(subscriptions),
      ...searchRoutes(subscriptions),
      ...typeRoutes(subscriptions),
      ...traitRoutes(subscriptions),
      ...namespaceRoutes(subscriptions),
      ...aclRoutes(subscriptions, new Directory(store)),
    ],
  };
};

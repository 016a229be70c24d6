import type { Call, ServiceFactory } from "#sandbox/kernel";
import { aclRoutes } from "./acls.ts";
import { definitionRoutes } from "./definitions.ts";
import { lookupRoutes } from "./lookups.ts";
import { formRecordsIn } from "./records.ts";

export { type Dictionary, type FormAcl, type FormVersion, formRecordsIn, type Theme } from "./records.ts";

/** Forms with their versions, ACLs and themes, and the sources of their options. */
export const forms: ServiceFactory = (store) => {
  const recordsOf = ({ caller }: Call) => formRecordsIn(store, caller.contractId);
  return {
    name: "forms",
    routes: [definitionRoutes, aclRoutes, lookupRoutes].flatMap((routes) => routes(recordsOf)),
  };
};

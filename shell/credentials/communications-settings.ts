import type { AppContext } from "#shell/context";
import { readServiceCredentials, type ServiceCredentials } from "./service-credentials.ts";

/** The communications service as its screens use it. Its editor and domain are settings of the perspective. */
export function readCommunicationsSettings(
  appCtx: Pick<AppContext, "config" | "isDemoEnv" | "demoAuthAccounts" | "secretKey">,
): ServiceCredentials {
  const { tovrelUrl, domain } = appCtx.config.communications;
  if (appCtx.isDemoEnv) {
    const account = appCtx.demoAuthAccounts?.Communications ?? {};
    return {
      url: account.Url || "",
      subscriptionId: account.SubscriptionId || "",
      tovrelUrl: account.TovrelUrl || account.Url || "",
      domain: account.Domain || domain || "",
      username: account.UserName || "",
    };
  }
  return {
    ...readServiceCredentials("communication", appCtx),
    tovrelUrl: tovrelUrl || "",
    domain: domain || "",
  };
}

import type { AppContext } from "#shell/context";
import { credentialsPlaces, readServiceCredentials, serviceUrl, tokenGrant } from "#shell/credentials";
import type { ApiCallRecord } from "#shell/net";
import { isBelow, isPlatformCall } from "./export-url.ts";

/** How another tool gets a token for a service, in the form of an HTTP task's authentication details. */
export interface ServiceAuthSettings {
  useCurrentAuthToken: false;
  useConnectionAuthToken: false;
  authenticationUrl: string | undefined;
  clientId: string | undefined;
  clientSecret: string;
  grantType: "client_credentials" | "password";
  contentType: string;
  username?: string;
  password?: string;
  scope?: string;
}

type Context = Pick<
  AppContext,
  "config" | "isDemoEnv" | "demoAuthAccounts" | "secretKey" | "baseUrl" | "tenantId"
>;

/** Services whose calls begin with another name than their credentials have. */
const credentialsNames: Record<string, string> = {
  mra: "notification",
  design: "communication",
  orchestration: "communication",
  bireporting: "bir",
  api: "signature",
};

/** The service account whose token a call carried, or null. A foreign host has none, whatever its paths look like. */
export function accountOf(record: ApiCallRecord, appCtx: AppContext): string | null {
  const name = credentialsNames[record.service] ?? record.service;
  if (record.usesAppToken || !credentialsPlaces.some((place) => place.service === name)) return null;
  const address = serviceUrl(name, appCtx);
  const isServiceHost = URL.canParse(address) && isBelow(record.origUrl, new URL(address).origin);
  return isServiceHost || isPlatformCall(record, appCtx) ? name : null;
}

/** Whether a call went to a host that the developer never gave a token to, as those of an instance may. */
export const isForeignCall = (record: ApiCallRecord, appCtx: AppContext): boolean =>
  !record.usesAppToken && !isPlatformCall(record, appCtx) && accountOf(record, appCtx) === null;

/** Stored secrets never leave the app: whoever uses the export enters them in the other tool. */
export function buildServiceAuthSettings(service: string, appCtx: Context): ServiceAuthSettings {
  const name = credentialsNames[service] ?? service;
  const credentials = readServiceCredentials(name, appCtx);
  const { url, ...grant } = tokenGrant(name, credentials, appCtx);
  return {
    useCurrentAuthToken: false,
    useConnectionAuthToken: false,
    authenticationUrl: url,
    clientId: credentials.clientId,
    clientSecret: "<enter client secret>",
    ...grant,
    ...(grant.grantType === "password" && { username: credentials.username, password: "<enter password>" }),
  };
}

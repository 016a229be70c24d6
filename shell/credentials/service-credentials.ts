import type { AppConfig, PerspectiveKey } from "#shell/config";
import type { AppContext, DemoAccount, DemoAccounts } from "#shell/context";
import { regionOf } from "#shell/settings";
import { decryptText, encryptText } from "./salted-text.ts";

/** How to reach one document service, when not with the developer's own sign-in. */
export interface ServiceCredentials {
  /** Token endpoint of the service's own authorization server. */
  authUrl?: string;
  clientId?: string;
  clientSecret?: string;
  username?: string;
  password?: string;
  /** Base address of the service. */
  url?: string;
  tenant_id?: string;
  callbackUrl?: string;
  subscriptionId?: string;
  /** Address of the document editor of the communications service. */
  tovrelUrl?: string;
  domain?: string;
  /** Nothing is stored, so the service takes the app's own token. */
  mirn?: true;
}

/** Where the configuration stores a service's details, and which demo account replaces them. */
export interface CredentialsPlace {
  service: string;
  perspective: PerspectiveKey;
  key: "serverDetails" | "signatureDetails";
  account: keyof DemoAccounts;
}

export const credentialsPlaces: CredentialsPlace[] = [
  { service: "capture", perspective: "capture", key: "serverDetails", account: "Capture" },
  {
    service: "communication",
    perspective: "communications",
    key: "serverDetails",
    account: "Communications",
  },
  { service: "notification", perspective: "notification", key: "serverDetails", account: "Messaging" },
  { service: "signature", perspective: "signature", key: "signatureDetails", account: "Signature" },
  { service: "bir", perspective: "bir", key: "serverDetails", account: "Intelligence" },
];

/** The encrypted details that the configuration holds at a place, or "". */
export function storedDetails(config: AppConfig, { perspective, key }: CredentialsPlace): string {
  const text = (config[perspective] as unknown as Record<string, unknown>)[key];
  return typeof text === "string" ? text : "";
}

/** Throws when the text was not written with this pass phrase, or holds no details. */
export function decryptCredentials(stored: string, passPhrase: string): ServiceCredentials {
  const details: unknown = JSON.parse(decryptText(stored, passPhrase));
  if (typeof details !== "object" || details === null) throw new Error("The text holds no details.");
  return details;
}

export const encryptCredentials = (credentials: ServiceCredentials, passPhrase: string): string =>
  encryptText(JSON.stringify(credentials), passPhrase);

/** What is known of a service: its stored details or, in a demo, its account as the demo service gave it. */
export function readServiceCredentials(
  service: string,
  appCtx: Pick<AppContext, "config" | "isDemoEnv" | "demoAuthAccounts" | "secretKey">,
): ServiceCredentials & DemoAccount {
  const place = credentialsPlaces.find((entry) => entry.service === service);
  if (appCtx.isDemoEnv) return { ...(place && appCtx.demoAuthAccounts?.[place.account]) };
  const stored = place ? storedDetails(appCtx.config, place) : "";
  if (!stored) return service === "capture" ? { mirn: true } : {};
  try {
    return decryptCredentials(stored, appCtx.secretKey);
  } catch {
    console.error(`Something went wrong reading the stored encrypted data for ${service} service.`);
    return {};
  }
}

/** The base address of a service, without a slash at its end. Capture always lies on the platform's. */
export function serviceUrl(
  service: string,
  appCtx: Pick<AppContext, "config" | "isDemoEnv" | "demoAuthAccounts" | "secretKey" | "baseUrl">,
): string {
  const { url, Url } = readServiceCredentials(service, appCtx);
  const own = service === "capture" ? "" : url;
  const regional = service === "signature" ? regionOf(appCtx.baseUrl)?.sign_url : "";
  return (appCtx.isDemoEnv ? (Url ?? "") : own || regional || appCtx.baseUrl).replace(/\/+$/, "");
}

import { type Failure, failure, type Result, success } from "#base/result";
import { appContext, type DemoAccount } from "#shell/context";
import {
  credentialsPlaces,
  readServiceCredentials,
  type ServiceCredentials,
  serviceUrl,
  storedDetails,
} from "#shell/credentials";
import { hasCachedServiceToken, readCachedServiceToken, requestServiceToken } from "./service-tokens.ts";

/** What a call to a document service needs. */
export interface ServiceAccess {
  token: string;
  /** The service's base address, without a slash at its end. */
  url: string;
}

/** `reason` says that there is no token, `detail` why. Nothing is shown: that is up to the caller. */
export interface TokenFailure extends Failure {
  detail: string;
}

export type ServiceTokenGetter = () => Promise<{ ok: true; data: ServiceAccess } | TokenFailure>;

export const getCaptureToken = tokenGetter("capture", "Capture");
export const getSignatureToken = tokenGetter("signature", "Signature");
export const getMessagingToken = tokenGetter("notification", "Messaging");
export const getIntelligenceToken = tokenGetter("bir", "Intelligence");
export const getCommunicationsToken = tokenGetter("communication", "Communications");

/** Gives the app's own token while no credentials are stored, else a token of the stored or the demo's account. */
function tokenGetter(service: string, name: string): ServiceTokenGetter {
  const logName = name.toLowerCase();

  async function accountToken(credentials: ServiceCredentials & DemoAccount): Promise<Result<string>> {
    if (appContext().isDemoEnv) {
      return credentials.Token
        ? success(credentials.Token)
        : failure("The demo has no account for this service.");
    }
    if (hasCachedServiceToken(service, credentials)) {
      console.log(`Using existing ${logName} token`);
      return success(readCachedServiceToken(service, credentials));
    }
    console.log(`Getting new ${logName} token`);
    const token = await requestServiceToken(service, credentials);
    if (token.ok) console.log(`New ${logName} token`);
    else if (service !== "capture") console.log(`Error getting ${name} token`);
    return token;
  }

  return async () => {
    const { config, isDemoEnv, token: appToken } = appContext();
    const url = serviceUrl(service, appContext());
    const credentials = readServiceCredentials(service, appContext());
    // Stored details name a host of their own, which never gets the app's token, whatever else they hold.
    const isStored = credentialsPlaces.some(
      (place) => place.service === service && storedDetails(config, place),
    );
    if (!isStored && !isDemoEnv) {
      console.log("Using app token");
      return success({ token: appToken, url });
    }
    const token = await accountToken(credentials);
    if (token.ok) return success({ token: token.data, url });
    return { ...failure(`Error getting ${name} token`), detail: token.reason };
  };
}

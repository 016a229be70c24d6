import { appContext } from "#shell/context";
import { installationSetting, regionAddress, regionOf, regions } from "#shell/settings";
import type { SignInConfig } from "#shell/signin";
import { callbackAddress } from "./callback-server.ts";
import type { Organisation, SelectedOrganisation } from "./platform-organisation.ts";
import { forgetSelection, saveSelection } from "./saved-selection.ts";

const signIn = (endpoints: string, redirect: string) => ({
  authorizationEndpoint: `${endpoints}/oauth2/auth`,
  tokenEndpoint: `${endpoints}/oauth2/token`,
  logoutEndpoint: `${endpoints}/oauth2/logout`,
  redirectUri: callbackAddress(redirect),
  scope: "openid",
  state: "library_app_state",
  storage: "session" as const,
});

/** The directory, to which developers sign in before they choose an organization. */
export const directoryAddress = (baseUrl: string): string =>
  installationSetting("REACT_APP_QVCONNECT_URL") || baseUrl || (regions[0]?.base_url ?? "");

export const directorySignIn = (baseUrl: string): SignInConfig => ({
  ...signIn(directoryAddress(baseUrl), installationSetting("REACT_APP_QVCONNECT_REDIRECT")),
  clientId: installationSetting("REACT_APP_QVCONNECT_CLIENT"),
  preLogin: forgetSelection,
});

const noClient = "It has no public client. Its administrator can add one.";

/** How to sign in to an organization, or why nobody can from here: for the log, and in words for the developer. */
export function organisationSignIn(
  organisation: Organisation,
  token: string,
): { selected: SelectedOrganisation; config: SignInConfig } | { log: string; problem: string } {
  const { id, serviceClients, stackUrl = "" } = organisation;
  if (!serviceClients) return { log: "No service clients present!", problem: noClient };
  const clientId = serviceClients.find(({ confidential }) => !confidential)?.consumerKey;
  if (!clientId) return { log: "No Public client service client present!", problem: noClient };
  const region = regionOf(stackUrl)?.region;
  if (!region) {
    const log = `Could not calculate region from stackUrl: ${stackUrl}`;
    return { log, problem: `Its address names no known region: ${stackUrl || "none"}` };
  }

  const selected = { ...organisation, region };
  const endpoints = `${regionAddress(region)}/organizations/${id}`;
  return {
    selected,
    config: {
      ...signIn(endpoints, installationSetting("REACT_APP_ORGANIZATION_REDIRECT")),
      clientId,
      extraAuthParameters: { authhandler: "qvconnect" },
      preLogin: () => saveSelection(selected, token, directoryAddress(appContext().baseUrl)),
    },
  };
}

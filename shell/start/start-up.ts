import { appContext, notify } from "#shell/context";
import { type DeepLink, readPlace, useNavigation } from "#shell/perspective";
import { readSetting } from "#shell/settings";
import { chooseFirstPerspective } from "./first-perspective.ts";
import { announceVersion } from "./release-notes.ts";
import { checkCmsService, loadCmsUsers, loadTenantUsers } from "./service-check.ts";
import { useStart } from "./start-store.ts";
import { findSubscriptionConfig } from "./subscription-config.ts";

/** From the sign-in to the first screen. No call is sent before the host has said whether to use the proxy. */
export async function startUp(hostAnswered: Promise<void>): Promise<void> {
  await hostAnswered;
  void prepareServices();
  await findSubscriptionConfig();
  selectFirstPerspective();
  announceVersion();
}

/** After a failed first call, which left the app without the tenant's settings and most likely its configuration. */
export async function tryAgain(): Promise<void> {
  await prepareServices();
  if (useStart.getState().initialised) await findSubscriptionConfig();
}

/** What screens need to know of the tenant. */
async function prepareServices(): Promise<void> {
  await checkCmsService();
  if (!useStart.getState().initialised) return;
  void loadCmsUsers();
  void loadTenantUsers();
}

export function selectFirstPerspective(): void {
  console.log(`Stored perspective: ${localStorage.getItem("lib-perspective")}`);
  const query = new URLSearchParams(window.location.search);
  const link: DeepLink = {
    action: query.get("action") ?? "",
    id: query.get("id") ?? "",
    searchId: query.get("searchid") ?? "",
  };
  const { config, organizationId } = appContext();
  // Other windows share the stored perspective.
  const { perspective: last, tabs = {} } = readPlace();
  const { perspective, linkWaits, linkProblem } = chooseFirstPerspective({
    link,
    preferred: last || readSetting("REACT_APP_PERSPECTIVE", "lib-perspective", "library"),
    hasOrganization: organizationId !== "",
    config,
  });
  useNavigation.setState({
    current: perspective,
    started: true,
    tabs,
    deepLink: link,
    urlLoaded: !linkWaits,
  });
  if (linkProblem) notify("warning", linkProblem);
}

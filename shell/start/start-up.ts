import { usablePerspectives } from "#shell/config";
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
  prepareFirstPerspective();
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

/** The developer's last choice. Other windows share the stored one. */
const preferredPerspective = (): string =>
  readPlace().perspective || readSetting("REACT_APP_PERSPECTIVE", "lib-perspective", "library");

/** Has the screen that most likely comes first ask for its data. A link can lead to another one. */
function prepareFirstPerspective(): void {
  const { deepLink, perspectives } = useNavigation.getState();
  if (Object.values(deepLink).some(Boolean)) return;
  const preferred = preferredPerspective();
  const perspective = perspectives.find(({ id }) => id === preferred);
  if (perspective && usablePerspectives(appContext().config).includes(perspective.id))
    perspective.prepare?.();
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
  const { tabs = {} } = readPlace();
  const { perspective, linkWaits, linkProblem } = chooseFirstPerspective({
    link,
    preferred: preferredPerspective(),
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

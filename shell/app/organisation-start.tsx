import { OrganisationBrowser } from "#shell/organisations";
import { readHostSettings } from "#shell/start";
import { FloatingNotifications } from "./floating-notifications.tsx";

/** No call is sent before the host has said whether to use the proxy. */
await readHostSettings();

/** The window in which developers find the settings that the app's login needs. */
export default function OrganisationStart() {
  return (
    <>
      <OrganisationBrowser />
      <FloatingNotifications />
    </>
  );
}

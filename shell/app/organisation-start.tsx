import { OrganisationBrowser } from "#shell/organisations";
import { readHostSettings } from "#shell/start";
import { FloatingNotifications } from "./floating-notifications.tsx";

/** The host says how calls travel, so none goes out before. */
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

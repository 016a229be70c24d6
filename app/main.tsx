import "@fontsource/ibm-plex-sans/400.css";
import "@fontsource/ibm-plex-sans/500.css";
import "@fontsource/ibm-plex-sans/600.css";
import "@fontsource/ibm-plex-mono/400.css";
import "@fontsource/ibm-plex-mono/500.css";
import { adminPerspectives } from "#perspectives/admin";
import { contentPerspectives } from "#perspectives/content";
import { formsPerspectives } from "#perspectives/forms";
import { processPanels, processPerspectives } from "#perspectives/process";
import { servicePanels, servicePerspectives } from "#perspectives/services";
import { appConfigPanel, openPage } from "#shell/app";
import { registerScreens } from "#shell/perspective";

registerScreens(
  [
    ...contentPerspectives,
    ...processPerspectives,
    ...formsPerspectives,
    ...servicePerspectives,
    ...adminPerspectives,
  ],
  [appConfigPanel, ...processPanels, ...servicePanels],
);

const root = document.getElementById("root");
if (!root) throw new Error("The page has no element with the id root.");
openPage(root);

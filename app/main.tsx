import "@fontsource/ibm-plex-sans/400.css";
import "@fontsource/ibm-plex-sans/500.css";
import "@fontsource/ibm-plex-sans/600.css";
import "@fontsource/ibm-plex-mono/400.css";
import "@fontsource/ibm-plex-mono/500.css";
import { createRoot } from "react-dom/client";
import { contentPerspectives } from "#perspectives/content";
import { AppRoot } from "#shell/app";
import { registerScreens } from "#shell/perspective";

registerScreens([...contentPerspectives], []);

const root = document.getElementById("root");
if (!root) throw new Error("The page has no element with the id root.");
root.className = "app-body";
createRoot(root).render(<AppRoot />);

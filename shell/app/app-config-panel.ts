import type { Panel } from "#shell/perspective";

/** The configuration as a screen. The entry page lists it among the app's panels. */
export const appConfigPanel: Panel<"appConfig"> = {
  id: "appConfig",
  load: () => import("./app-config/app-config-screen.tsx"),
};

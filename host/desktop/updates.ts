import type { HostEnvironment, Log } from "#host/server";
import { appTitle } from "./app-title.ts";
import type { DesktopRuntime, UpdateEvent } from "./runtime.ts";

/** Logs an update event, and shows a notice if there is something to do. */
export function announceUpdate(
  event: UpdateEvent,
  runtime: DesktopRuntime,
  { updateUrl, pageSettings }: HostEnvironment,
  log: Log,
): void {
  const developerSite = pageSettings.REACT_APP_DEV_URL ?? "";
  const site = URL.canParse(developerSite) ? new URL(developerSite).host : "the download site";
  const { log: line, notice } = describeUpdate(event, runtime.platform, site);
  log[event.kind === "failed" ? "error" : "info"](line);
  if (!notice) return;
  const { title, body, action } = notice;
  runtime.frame?.showNotice({
    title,
    body,
    buttons: action ? [action.label, "Close"] : ["Close"],
    onBodyClick: () =>
      log.info(`Clicked ${event.kind === "available" ? "update available " : ""}notification body`),
    onButton(index) {
      log.info(`Clicked notification action ${index}`);
      if (index !== 0 || !action) return;
      if (action.effect === "install") return runtime.frame?.installUpdate();
      const installer = `${updateUrl}kzrlumetry-installer.dmg`;
      log.info(`Will fetch the file from: ${installer}`);
      runtime.openInSystemBrowser(installer);
    },
  });
}

interface UpdateDescription {
  log: string;
  notice?: {
    title: string;
    body: string;
    /** What the first button does; the other one only closes the notice. */
    action?: { label: string; effect: "fetch installer" | "install" };
  };
}

/**
 * The log line and notice for an update event. Updates install themselves, but on macOS the developer
 * fetches the installer from the given site.
 */
function describeUpdate(event: UpdateEvent, platform: NodeJS.Platform, site: string): UpdateDescription {
  const isMac = platform === "darwin";
  switch (event.kind) {
    case "checking":
      return { log: `${appTitle} - checking updates` };
    case "none":
      return { log: `${appTitle} - no update avaiable` };
    case "failed":
      return { log: `${appTitle} - update error: ${event.message}` };
    case "available":
      return {
        log: `${appTitle} - update avaiable (v. ${event.version})`,
        notice: {
          title: "Update available",
          body: `A new version (${event.version}) is available. ${
            isMac ? "Go to the download site and update the application." : "Downloading the update"
          } `,
          action: isMac ? { label: "Get the installer", effect: "fetch installer" } : undefined,
        },
      };
    case "downloaded":
      return {
        log: `${appTitle} - update downloaded (v. ${event.version})`,
        notice: {
          title: "Update downloaded",
          body: `A new version (${event.version}) is downloaded. ${
            isMac ? `Go to ${site} and update the application.` : "Restart the app to install."
          } `,
          action: isMac
            ? { label: "Go to download site", effect: "fetch installer" }
            : { label: "Restart now", effect: "install" },
        },
      };
  }
}

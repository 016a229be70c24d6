import updater from "electron-updater";
import type { Log } from "#host/server";
import type { UpdateEvent } from "../runtime.ts";
import type { ProxyLogin } from "./proxy-login.ts";

const { autoUpdater } = updater;

/** Looks for a new version at this address. It is downloaded at once, except on macOS. */
export function checkForUpdates(
  url: string,
  proxyLogin: ProxyLogin,
  log: Log,
  report: (event: UpdateEvent) => void,
): void {
  autoUpdater.logger = log;
  autoUpdater.autoDownload = process.platform !== "darwin";
  autoUpdater.on("login", (asking, answer) => {
    const { user = "", password = "" } = proxyLogin(asking, "updates");
    answer(user, password);
  });
  autoUpdater.on("checking-for-update", () => report({ kind: "checking" }));
  autoUpdater.on("update-not-available", () => report({ kind: "none" }));
  autoUpdater.on("error", ({ message }) => report({ kind: "failed", message }));
  autoUpdater.on("update-available", ({ version }) => report({ kind: "available", version }));
  autoUpdater.on("update-downloaded", ({ version }) => report({ kind: "downloaded", version }));
  autoUpdater.setFeedURL({ provider: "generic", url });
  // A failure arrives as an event, too.
  autoUpdater.checkForUpdates().catch(() => {});
}

export const installUpdate = (): void => autoUpdater.quitAndInstall();

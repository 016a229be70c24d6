import type { DesktopBridge, HostMessages } from "#shell/desktop";
import type { WindowOptions } from "../window-policy.ts";

export interface PageSetup {
  /** Where the app's own pages come from. */
  origin: string;
  /** The window rules in serializable form. */
  rules: { pattern: string; windowOptions?: WindowOptions }[];
}

/** What a page tells the host. */
export type PageMessage =
  | { kind: "invoke"; channel: string; data: unknown }
  | { kind: "windowRequested"; url: string }
  | { kind: "reload" };

declare global {
  interface Window {
    /** Calls the host. Every page starts with it, so the host checks who is calling. */
    lumetryHost(message: PageMessage): Promise<void>;
  }
}

/** Runs in every page before its own scripts. It is sent there as text, so it can use nothing from outside. */
export function setUpPage({ origin, rules }: PageSetup): void {
  const optionsOf = (url: string) =>
    rules.find(({ pattern }) => new RegExp(pattern).test(url))?.windowOptions;
  const callHost = window.lumetryHost;
  // The host's reply counts as a user gesture, with which a foreign page could pass the popup blocker.
  Reflect.deleteProperty(window, "lumetryHost");

  // Returns to the app from any page.
  window.addEventListener(
    "keydown",
    (event) => {
      if (event.code !== "KeyI" || !event.altKey || !(event.ctrlKey || event.metaKey)) return;
      event.preventDefault();
      void callHost({ kind: "reload" });
    },
    true,
  );

  // The page that tells why the app can't start. While the app runs, a data address holds somebody's file.
  const isHostPage = origin === "null" && window.location.protocol === "data:" && window.top === window;
  if (isHostPage || (window.top === window && optionsOf(window.location.href)?.hasBridge)) {
    const listen =
      <Channel extends keyof HostMessages>(channel: Channel) =>
      (listener: (event: unknown, value: HostMessages[Channel]) => void) =>
        window.addEventListener(`lumetry:${channel}`, (event) =>
          listener(event, (event as CustomEvent<HostMessages[Channel]>).detail),
        );
    const bridge = {
      getError: listen("appError"),
      getLogPath: listen("appLogs"),
      setCurResult: listen("curResult"),
      setTotalResult: listen("totalResult"),
      invoke: (channel: string, data: unknown) =>
        ["appMessage", "searchInPage"].includes(channel)
          ? callHost({ kind: "invoke", channel, data })
          : undefined,
    };
    window.DesktopBridge = bridge as DesktopBridge;
  }

  if (window.location.origin !== origin) return;

  const sameWindow = ["_self", "_parent", "_top"];
  const open = window.open.bind(window);
  window.open = (address, target, features) => {
    if (target && sameWindow.includes(target)) return open(address, target, features);
    const url = address ? new URL(address, document.baseURI).href : "about:blank";
    const windowOptions = optionsOf(url);
    void callHost({ kind: "windowRequested", url });
    if (!windowOptions) return null;
    const requested = (name: string) =>
      Number(new RegExp(`\\b${name}=(\\d+)`).exec(features ?? "")?.[1] ?? 600);
    const width = windowOptions.width ?? requested("width");
    const height = windowOptions.height ?? Math.max(requested("height"), windowOptions.minHeight ?? 0);
    // Of two features with the same name, the later one applies.
    return open(address, target, [features, `popup,width=${width},height=${height}`].filter(Boolean).join());
  };

  window.addEventListener("click", (event) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
    if (event.defaultPrevented || !link?.href || link.download) return;
    if (!link.target || sameWindow.includes(link.target)) return;
    event.preventDefault();
    window.open(link.href, link.target, link.relList.contains("opener") ? "" : "noopener");
  });
}

export function setPageTitle(title: string): void {
  document.title = title;
}

/** Delivers a message of the host to the bridge's listeners. */
export function dispatchInPage([channel, detail]: readonly [string, unknown]): void {
  window.dispatchEvent(new CustomEvent(`lumetry:${channel}`, { detail }));
}

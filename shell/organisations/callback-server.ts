import type { AppMessage, DesktopBridge } from "#shell/desktop";

/** This window has no bridge of its own to the host; the window that opened it does. */
function findBridge(): DesktopBridge | undefined {
  const opener = window.opener as Window | null;
  return window.DesktopBridge ?? opener?.DesktopBridge;
}

const send = async (message: AppMessage): Promise<void> => findBridge()?.invoke("appMessage", message);

/** The host receives the redirects that are registered with a fixed address, while it is asked to. */
export const startCallbackServer = (): Promise<void> => send("tempStart");
export const stopCallbackServer = (): Promise<void> => send("tempStop");

/** Where a sign-in comes back to this window. A plain browser has no such server, so the page receives it. */
export const callbackAddress = (registered: string): string =>
  `${findBridge() ? registered : `${window.location.origin}/`}?action=orgSelect`;

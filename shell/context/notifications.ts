import { create } from "zustand";
import { useAppContext } from "./app-context.ts";

export type Severity = "error" | "warning" | "success";

/** What a notification offers to do, such as to show what was made. */
export interface NotificationAction {
  label: string;
  run(): void;
}

export interface Notification {
  severity: Severity;
  /** A "|" separates the title from the detail lines. In a success, which may name what holds a "|", a line break does. */
  text: string;
  /** "signIn" stands for a new sign-in. */
  action?: NotificationAction | "signIn";
}

/** The one notification that the bar above the API Drawer shows, or none. */
export const useNotification = create<{ current: Notification | null }>(() => ({ current: null }));

/** Takes the place of the notification before. The offer to sign in stays until a success, since what failed needs it. */
export function notify(severity: Severity, text: string, action?: Notification["action"]): void {
  const isOffered = severity !== "success" && useNotification.getState().current?.action === "signIn";
  useNotification.setState({
    current: { severity, text, action: action ?? (isOffered ? "signIn" : undefined) },
  });
}

export const dismissNotification = (): void => useNotification.setState({ current: null });

useAppContext.subscribe(({ token }, before) => {
  const isSignedIn = token !== before.token && token !== "";
  if (isSignedIn && useNotification.getState().current?.action === "signIn") dismissNotification();
});

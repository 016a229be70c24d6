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

let inputs = 0;
for (const type of ["pointerdown", "keydown", "click"])
  globalThis.addEventListener?.(type, () => inputs++, { capture: true });

/** How often the user did something. */
export const countInputs = (): number => inputs;

/** The inputs before the notification on screen. */
let earlierInputs = 0;

/** A failure is on screen, and the user has done nothing since it came. */
export function isFailureUnread(): boolean {
  const { current } = useNotification.getState();
  return current !== null && current.severity !== "success" && inputs === earlierInputs;
}

/**
 * Takes the place of the notification before, but a success leaves a failure that the user hasn't reacted to: it is that of
 * something else, which was under way at the same time. The offer to sign in stays until a success, since what failed needs
 * it.
 */
export function notify(severity: Severity, text: string, action?: Notification["action"]): void {
  if (severity === "success" && isFailureUnread()) return;
  const { current } = useNotification.getState();
  earlierInputs = inputs;
  const isOffered = severity !== "success" && current?.action === "signIn";
  useNotification.setState({
    current: { severity, text, action: action ?? (isOffered ? "signIn" : undefined) },
  });
}

export const dismissNotification = (): void => useNotification.setState({ current: null });

useAppContext.subscribe(({ token }, before) => {
  const isSignedIn = token !== before.token && token !== "";
  if (isSignedIn && useNotification.getState().current?.action === "signIn") dismissNotification();
});

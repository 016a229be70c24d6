import { create } from "zustand";

export type Severity = "error" | "warning" | "success";

/** What a notification offers to do, such as to show what was made. */
export interface NotificationAction {
  label: string;
  run(): void;
}

export interface Notification {
  severity: Severity;
  /** A "|" separates the title from the detail lines. */
  text: string;
  /** "signIn" stands for a new sign-in. */
  action?: NotificationAction | "signIn";
}

/** The one notification that the bar above the API Drawer shows, or none. */
export const useNotification = create<{ current: Notification | null }>(() => ({ current: null }));

export const notify = (severity: Severity, text: string, action?: Notification["action"]): void =>
  useNotification.setState({ current: { severity, text, action } });

export const dismissNotification = (): void => useNotification.setState({ current: null });

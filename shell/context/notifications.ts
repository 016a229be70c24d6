import { create } from "zustand";

export type Severity = "error" | "warning" | "success";

export interface Notification {
  severity: Severity;
  /** A "|" separates the title from the detail lines. */
  text: string;
}

/** The one notification that the bar above the API Drawer shows, or none. */
export const useNotification = create<{ current: Notification | null }>(() => ({ current: null }));

export const notify = (severity: Severity, text: string): void =>
  useNotification.setState({ current: { severity, text } });

export const dismissNotification = (): void => useNotification.setState({ current: null });

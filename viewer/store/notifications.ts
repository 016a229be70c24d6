/*
 * Holds the messages that show in the viewer and the id of the one that is expanded. The action
 * that adds an entry carries its id, and the actions that clear, expand or change the entry find
 * it by that id, so a caller who wants to touch it later passes an id or reads it from the action.
 * Reducers put new objects in place of old ones. A reset and the closing of the document both
 * return to the empty state.
 */
import { newId } from "#base/id";
import { type Action, closeDocument, defineAction, defineSlice } from "./actions.ts";

export interface Notification {
  id: string;
  /** "success" and "info" go by themselves; "progress" shows a spinner. */
  status: "success" | "info" | "progress" | "warning" | "error";
  message: string;
  details?: string;
  /** A file that the notification offers. */
  contentObjectUrl?: string;
  /** Dispatched by the notification's Cancel button. */
  cancelOpAction?: Action;
  /** Seconds that are left to cancel. */
  cancelOpCountdown?: number;
}

interface NotificationState {
  notifications: Notification[];
  expandNotification: string | null;
}

type NotificationDetails = Partial<Omit<Notification, "status" | "message">> & {
  /** It isn't added while one with its message shows. */
  unique?: boolean;
};

const add = defineAction<Notification & NotificationDetails>("notifications/ADD");

/**
 * The order of the spread decides: an id in details replaces the generated one, while status and
 * message come last and win. Leave the id key out to get a generated one.
 */
export const addNotification = (
  status: Notification["status"],
  message: string,
  details: NotificationDetails = {},
): Action => add({ id: newId(), ...details, status, message });

export const resetNotifications = defineAction("notifications/RESET");
export const clearNotification = defineAction<{ id: string }>("notifications/CLEAR");
export const expandNotification = defineAction<{ id: string }>("notifications/EXPAND");
export const collapseNotification = defineAction("notifications/COLLAPSE");
export const updateNotificationMessage = defineAction<{ id: string; message: string }>(
  "notifications/UPDATE_MESSAGE",
);
export const updateCancelOpCountdown = defineAction<{ id: string; cancelOpCountdown: number }>(
  "notifications/UPDATE_CANCEL_OP_COUNTDOWN",
);

const initial: NotificationState = { notifications: [], expandNotification: null };

/**
 * An id that isn't in the list changes no entry, so a late update doesn't bring back a cleared
 * notification.
 */
const change = (state: NotificationState, id: string, changes: Partial<Notification>) => ({
  ...state,
  notifications: state.notifications.map((shown) => (shown.id === id ? { ...shown, ...changes } : shown)),
});

export const notification = defineSlice("notification", initial, (on) => {
  on(add, (state, action) => {
    // The fields are picked by name so that unique and the action's type stay out of the state.
    const { id, status, message, details, contentObjectUrl, cancelOpAction, cancelOpCountdown } = action;
    // Only the message is compared, not the status, and only the new action's flag counts. Without
    // the flag, a second entry with the same message is added.
    if (action.unique && state.notifications.some((shown) => shown.message === message)) return state;
    const added = { id, status, message, details, contentObjectUrl, cancelOpAction, cancelOpCountdown };
    return { ...state, notifications: [...state.notifications, added] };
  });
  // Clearing the expanded entry also collapses it, or expandNotification would keep the id of an
  // entry that is gone.
  on(clearNotification, (state, { id }) => ({
    ...state,
    notifications: state.notifications.filter((shown) => shown.id !== id),
    expandNotification: state.expandNotification === id ? null : state.expandNotification,
  }));
  on(expandNotification, (state, { id }) => ({ ...state, expandNotification: id }));
  on(collapseNotification, (state) => ({ ...state, expandNotification: null }));
  on(updateNotificationMessage, (state, { id, message }) => change(state, id, { message }));
  on(updateCancelOpCountdown, (state, { id, cancelOpCountdown }) => change(state, id, { cancelOpCountdown }));
  on(resetNotifications, () => initial);
  on(closeDocument, () => initial);
});

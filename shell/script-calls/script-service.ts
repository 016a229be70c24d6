import type { AppConfig } from "#shell/config";

/** A component that the app drives by calling its operations by name, with its specific behavior. */
export interface ScriptService {
  key: "forms" | "viewer" | "capture";
  /** Begins the log line of a failed call. */
  logName: string;
  recordsCalls(config: AppConfig): boolean;
  recordsEvents(config: AppConfig): boolean;
  /** Content type of events whose detail is no object. */
  plainEvent: string;
  /** Lists count as JSON, as objects do. */
  listIsJson: boolean;
  /** The record of a call without arguments holds null in place of an empty list. */
  emptyIsNull: boolean;
  /** A result whose member `success` is false is a failure. */
  resultTellsSuccess: boolean;
  /** Asynchronous failures also show in the notification bar. */
  notifies: boolean;
}

// A switch that is missing from a configuration counts as on.
export const scriptServices: Record<ScriptService["key"], ScriptService> = {
  forms: {
    key: "forms",
    logName: "formJSError",
    recordsCalls: ({ forms }) => forms.save_function_api !== false,
    recordsEvents: () => false,
    plainEvent: "text/plain",
    listIsJson: true,
    emptyIsNull: true,
    resultTellsSuccess: false,
    notifies: true,
  },
  viewer: {
    key: "viewer",
    logName: "viewerJSError",
    recordsCalls: ({ view }) => view.viewer_save_function_api !== false,
    recordsEvents: ({ view }) => view.viewer_save_event_api !== false,
    plainEvent: "text/html",
    listIsJson: false,
    emptyIsNull: false,
    resultTellsSuccess: true,
    notifies: false,
  },
  capture: {
    key: "capture",
    logName: "captureJSError",
    recordsCalls: ({ capture }) => capture.capture_save_function_api !== false,
    recordsEvents: ({ capture }) => capture.capture_save_event_api !== false,
    plainEvent: "text/plain",
    listIsJson: false,
    emptyIsNull: false,
    resultTellsSuccess: false,
    notifies: false,
  },
};

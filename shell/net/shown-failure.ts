import { countInputs, dismissNotification, type Notification, useNotification } from "#shell/context";
import type { ApiRequest } from "./api-request.ts";

/*
 * A failure stays in the notification bar until the user has closed it, or has tried the same again with success. Not
 * every success has a message of its own that would take its place.
 */

/** Milliseconds within which a failure is shown, since its reason may have to be read first. */
const reportTime = 100;

/** The call whose failure is being dealt with: what is shown now tells of it. */
let failing = "";
let end: ReturnType<typeof setTimeout> | undefined;

/** The failure on screen, and the call that it tells of. What a running task goes on to do without an input is no new try. */
let shown: { notification: Notification; call: string; inputs: number } | null = null;

useNotification.subscribe(({ current }) => {
  const isFailure = current?.severity === "error" && failing !== "";
  shown = isFailure ? { notification: current, call: failing, inputs: countInputs() } : null;
});

const callOf = ({ method, url }: ApiRequest): string => `${method} ${url}`;

/** What is shown next tells of the failure of this request. */
export function tellsOf(request: ApiRequest): void {
  failing = callOf(request);
  clearTimeout(end);
  end = setTimeout(() => {
    failing = "";
  }, reportTime);
}

/** Called when a request begins. If it is the user's next try, the returned function ends the message of the last one. */
export function retry(request: ApiRequest): () => void {
  const last = shown?.call === callOf(request) && countInputs() > shown.inputs ? shown.notification : null;
  return () => {
    if (last && useNotification.getState().current === last) dismissNotification();
  };
}

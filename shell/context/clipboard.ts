import { notify } from "./notifications.ts";

/** Puts a text on the clipboard. A refusal shows in the notification bar. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    notify("error", "Nothing was copied, since the browser doesn't let this page use the clipboard.");
    return false;
  }
}

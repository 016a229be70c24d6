import { withStorage } from "#base/storage";
import { useStart } from "./start-store.ts";

const seenVersion = "lib-version";

export const showReleaseNotes = (releaseNotesOpen: boolean): void => useStart.setState({ releaseNotesOpen });

/** Shows the notes at the first start of a new version, which the host names in the address. */
export function announceVersion(): void {
  const version = new URLSearchParams(window.location.search).get("version");
  const seen = localStorage.getItem(seenVersion);
  if (!version || version === seen) return;
  withStorage((storage) => storage.setItem(seenVersion, version));
  if (seen !== null) showReleaseNotes(true);
}

export { startDemo } from "./demo.ts";
export { readHostSettings } from "./host-settings.ts";
export { readIdentity } from "./identity.ts";
export { showReleaseNotes } from "./release-notes.ts";
export { useStart } from "./start-store.ts";
export { startUp, tryAgain } from "./start-up.ts";
export { saveSessionConfig } from "./subscription-config.ts";
export { deleteSubscriptionConfig, saveSubscriptionConfig } from "./subscription-file.ts";
export type { TokenEntry } from "./token-entries.ts";

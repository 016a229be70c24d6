import { create } from "zustand";
import type { AppConfig } from "#shell/config";
import { installationSetting } from "#shell/settings";
import type { TokenEntry } from "./token-entries.ts";

export type ConfigSource = "defaults" | "installation" | "browser" | "subscription";

interface Start {
  /** The installation says that the subscription's configuration file doesn't count. */
  ignoreSubConfig: boolean;
  /** Where the running configuration comes from. */
  configSource: ConfigSource;
  /** Id of the subscription's configuration file; "" without one. */
  subscriptionFileId: string;
  /** What this page has read in that file or stored there. */
  subscriptionConfig: AppConfig | null;
  /** The text of this browser's configuration as this page has read or stored it; null without one. */
  browserConfig: string | null;
  /** The content service has answered and its settings are known. */
  initialised: boolean;
  /** The first call that the content service failed, as its path and the reason. */
  serviceProblem: string | null;
  /** It doesn't accept the token, although that hasn't expired. */
  tokenRefused: boolean;
  groups: TokenEntry[];
  roles: TokenEntry[];
  releaseNotesOpen: boolean;
}

export const useStart = create<Start>(() => ({
  ignoreSubConfig: installationSetting("REACT_APP_IGNORE_SUB_CONFIG") === "true",
  configSource: "defaults",
  subscriptionFileId: "",
  subscriptionConfig: null,
  browserConfig: null,
  initialised: false,
  serviceProblem: null,
  tokenRefused: false,
  groups: [],
  roles: [],
  releaseNotesOpen: false,
}));

import type { IconName } from "../icons.ts";

/** The groups of the palette, in the order of the set. */
export const groups = {
  containers: "Containers",
  activities: "Activities",
  listeners: "Event Listeners",
  sentries: "Sentries",
  connections: "Connecting Objects",
  artifacts: "Artifacts",
};

export const cmmnGroupIcons: Record<string, IconName> = {
  [groups.containers]: "stage",
  [groups.activities]: "activities",
  [groups.listeners]: "eventlistener",
  [groups.sentries]: "entry",
  [groups.connections]: "connector",
  [groups.artifacts]: "artifact",
};

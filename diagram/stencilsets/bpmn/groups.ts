/*
 * Names the sections of the palette and gives each one an icon, with the stencils and the icon
 * table drawing on the same names.
 */
import type { IconName } from "../icons.ts";

/** The groups of the palette, in the order of the set. */
export const groups = {
  start: "Start Events",
  activities: "Activities",
  structural: "Structural",
  gateways: "Gateways",
  boundary: "Boundary Events",
  catching: "Intermediate Catching Events",
  throwing: "Intermediate Throwing Events",
  end: "End Events",
  swimlanes: "Swimlanes",
  artifacts: "Artifacts",
  connections: "Connecting Objects",
};

/**
 * Keyed by the displayed names, not the short keys. The type accepts any string, so the compiler
 * won't report a group that has no icon here.
 */
export const bpmnGroupIcons: Record<string, IconName> = {
  [groups.start]: "start_events",
  [groups.activities]: "activities",
  [groups.structural]: "structural",
  [groups.gateways]: "gateways",
  [groups.boundary]: "boundary_events",
  [groups.catching]: "intermediate_events",
  [groups.throwing]: "throwing_events",
  [groups.end]: "endevents",
  [groups.swimlanes]: "swimlanes",
  [groups.artifacts]: "artifact",
  [groups.connections]: "connector",
};

import type { Panel, Perspective } from "#shell/perspective";

/** The perspectives of the document services, in the order of the rail. */
export const servicePerspectives: Perspective[] = [];

/** Their screens that open over the library for one of its objects. */
export const servicePanels: Panel[] = [];

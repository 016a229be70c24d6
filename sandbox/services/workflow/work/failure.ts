import type { ServiceCall } from "#sandbox/models/engine";

/** Why something that a step ordered wasn't done. */
export class WorkFailure extends Error {
  constructor(
    message: string,
    /** By which events on the border of the step know it. */
    readonly code = "",
    readonly calls: ServiceCall[] = [],
  ) {
    super(message);
  }
}

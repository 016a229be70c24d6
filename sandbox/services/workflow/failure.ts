import type { ServiceCall } from "#sandbox/models/engine";

/** Why a job failed. */
export class WorkFailure extends Error {
  constructor(
    message: string,
    /** The code by which boundary error events match it. */
    readonly code = "",
    readonly calls: ServiceCall[] = [],
  ) {
    super(message);
  }
}

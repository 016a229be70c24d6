import { readList, readRecord } from "#base/json";
import type { Failure } from "#base/result";

/** The problems that a service lists when it refuses a model. */
export const validationErrorsOf = ({ data }: Failure & { data?: unknown }): object[] =>
  readList(readRecord(data).validationErrors).map(readRecord);

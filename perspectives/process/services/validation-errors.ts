import { readList, readRecord } from "#base/json";
import type { ApiFailure } from "#shell/net";

/** The problems that a service lists when it refuses a model. */
export const validationErrorsOf = ({ data }: ApiFailure): object[] =>
  readList(readRecord(data).validationErrors).map(readRecord);

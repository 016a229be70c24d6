import { readList, readRecord } from "#base/json";

/** The problems of a model that an answer lists. Some services send them bare, others as a part of their refusal. */
export function validationErrorsOf(answer: object): object[] {
  const { data } = readRecord(answer);
  return readList(Array.isArray(data) ? data : readRecord(data).validationErrors).map(readRecord);
}

import { readList, readRecord } from "#base/json";
import { type ApiResult, failureReason } from "#shell/net";

/** What came of a piece of work, or why nothing did. The caller tells the developer. */
export type Outcome<Value> = { value: Value; problem?: undefined } | Problem;

export interface Problem {
  problem: string;
  /** What is wrong with a model that was refused, in the form in which its editor shows it. */
  issues?: object[];
}

/** Why a call failed, in one line. Services tend to say the same twice. */
export const reasonOf = (answer: ApiResult): string =>
  [...new Set(failureReason(answer).split("|"))].join(" ");

export const problemOf = (answer: ApiResult): Problem => ({
  problem: reasonOf(answer),
  issues: readList(readRecord(answer.data).validationErrors).map(readRecord),
});

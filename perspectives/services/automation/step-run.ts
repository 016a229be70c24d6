import type { JsonRecord } from "#base/json";
import { type Failure, failure, type Success } from "#base/result";
import type { ContentObject } from "#content/objects";
import { type ApiRequest, type Expected, type Method, request, serviceRequest } from "#shell/net";
import type { AutomationStep, RunState, Steps } from "./steps.ts";

export type TransferKind = "upload" | "download";

/** One step while it runs: what its readers and its action need. */
export interface StepRun {
  step: AutomationStep;
  /** All steps, with the results so far. */
  steps: Steps;
  /** The library's current object. */
  object?: ContentObject;
  /** Name of the automation's file; undefined until it is saved. */
  automationName?: string;
  position: number;
  signal: AbortSignal;
  /** Shows changes of the step before it ends. */
  update(changes: Partial<RunState>): void;
  /** Request options that show the progress of a transfer. */
  progress(kind: TransferKind): { progressKind: TransferKind; onProgress(percent: number): void };
}

/** `reason` becomes the `error` of the step's result, and `details` its other members. */
export interface StepFailure extends Failure {
  details?: JsonRecord;
}

export type StepResult<Data> = Success<Data> | StepFailure;

/** What a step leaves when it succeeds. */
export type StepOutcome = StepResult<Pick<RunState, "result" | "fileName"> & Partial<RunState>>;

/** A step's failure that keeps, as its `detail`, what the failed request said. */
export const failedBecause = (reason: string, cause: Failure, details?: JsonRecord): StepFailure => ({
  ...failure(reason),
  details: { detail: "detail" in cause ? cause.detail : cause.reason, ...details },
});

/** A user action with the app's token that ends with the run. The step shows its failure. */
export const stepRequest = <Data>(
  { signal }: StepRun,
  method: Method,
  path: string,
  expected: Expected<Data>,
  options: Partial<ApiRequest> = {},
  progress?: ReturnType<StepRun["progress"]>,
) =>
  request(
    serviceRequest(method, path, { ...options, exactNumbers: true, isAction: true, signal }),
    expected,
    {
      ...progress,
      quiet: true,
    },
  );

type Eventually<Value> = Value | Promise<Value>;

/** Goes on with the data of a success; a failure passes through. */
export async function andThen<Data, Next>(
  result: Eventually<StepResult<Data>>,
  next: (data: Data) => Eventually<StepResult<Next>>,
): Promise<StepResult<Next>> {
  const settled = await result;
  return settled.ok ? next(settled.data) : settled;
}

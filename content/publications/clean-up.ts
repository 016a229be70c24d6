import { type ApiFailure, expectAnything, type Method, request, serviceRequest } from "#shell/net";

/** A prepared call that cleans up after a publication. */
export interface ApiCallStep {
  method: string;
  url: string;
  payload?: unknown;
  /** None before it ran. */
  status?: "done" | "error";
  /** The answer of a call that failed. */
  err?: ApiFailure;
}

/** Sends the call of a step and returns the step with its status. */
export async function runCleanUpStep(step: ApiCallStep): Promise<ApiCallStep> {
  const method = step.method.toLowerCase() as Method;
  const data = method === "post" ? step.payload : undefined;
  const result = await request(serviceRequest(method, step.url, { data, isAction: true }), expectAnything);
  return result.ok ? { ...step, status: "done" } : { ...step, status: "error", err: result };
}

/*
 * Orders an HTTP request made from the step's properties and, when the result arrives, stores
 * status and body as variables before the step goes on. An error status can leave through a
 * boundary error event instead, and then no variable is set.
 */
import { Problem } from "#sandbox/models/expressions";
import { raiseError } from "../execution/errors.ts";
import type { StepContext } from "../execution/step-context.ts";
import { isRecord } from "../model/properties.ts";
import type { HttpRequest } from "../state/work.ts";
import { authenticationOf } from "./authentication.ts";
import type { Behavior } from "./behavior.ts";

const usualTimeout = 30_000;
const maxTimeout = 600_000;

export const httpTask: Behavior = {
  enter(visit) {
    visit.order({ type: "http", request: requestOf(visit), authentication: authenticationOf(visit) });
  },
  resume(visit, { value }) {
    const { statusCode, body } = isRecord(value) ? value : {};
    // A result without a status gives NaN, which is not >= 400, so it goes on as a normal
    // response.
    if (Number(statusCode) >= 400 && isErrorCaught(visit, String(statusCode))) return;
    const prefix = visit.text("httptaskresultvariableprefix") || "response";
    const isTransient = visit.isOn("httptasksaveresponseparameterstransient");
    visit.set(`${prefix}StatusCode`, statusCode);
    visit.set(`${prefix}Body`, body);
    if (isTransient)
      for (const part of ["StatusCode", "Body"]) visit.run.forget(visit.execution, prefix + part);
    visit.keep(body);
    visit.done();
  },
};

function requestOf(visit: StepContext): HttpRequest {
  const url = visit.filled("httptaskrequesturl");
  if (!url) throw new Problem("The step has no URL to call");
  // Only the first colon of a line splits it: "X-Time: 10:30" gives X-Time and "10:30". Lines
  // without a colon are dropped, and a name given twice in the same spelling keeps its last value.
  const lines = visit
    .filled("httptaskrequestheaders")
    .split("\n")
    .filter((line) => line.includes(":"));
  return {
    method: visit.filled("httptaskrequestmethod").toUpperCase() || "GET",
    url,
    headers: Object.fromEntries(
      lines.map((line) => [
        line.slice(0, line.indexOf(":")).trim(),
        line.slice(line.indexOf(":") + 1).trim(),
      ]),
    ),
    body: visit.filled("httptaskrequestbody"),
    timeout: timeoutOf(visit.filled("httptaskrequesttimeout")),
    reads: visit.isOn("httptasksaveresponseasbase64encoded")
      ? "base64"
      : visit.isOn("httptasksaveresponseasjson")
        ? "json"
        : "text",
  };
}

/**
 * Empty, zero, negative or non-numeric text gives 30,000, and "900000" is cut to 600,000.
 */
const timeoutOf = (text: string): number =>
  Number(text) > 0 ? Math.min(Number(text), maxTimeout) : usualTimeout;

/** An error status counts as a normal response, unless the task has a boundary error event. */
function isErrorCaught({ run, execution, element }: StepContext, status: string): boolean {
  // The event must sit on this very step. A handler further out alone doesn't divert the status. A
  // 404 is raised as the code HTTP404.
  const isExpected = element.boundaryEvents.some(({ kind }) => kind === "BoundaryErrorEvent");
  return isExpected && raiseError(run, execution, { code: `HTTP${status}`, message: `Status ${status}` });
}

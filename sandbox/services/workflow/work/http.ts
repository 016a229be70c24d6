/*
 * Makes the HTTP request of a step, once authorize has settled its header, and gives the body in
 * the form that the request asks for. An error status isn't turned into a failure here, but handed
 * on as statusCode along with the body.
 */
import type { Authentication, HttpRequest, WorkResult } from "#sandbox/models/engine";
import { authorize } from "./authentication.ts";
import { absoluteUrl, type JobContext } from "./job-context.ts";
import { ServiceCalls } from "./service-calls.ts";

export async function callHttp(
  { reads, url, ...request }: HttpRequest,
  authentication: Authentication,
  context: JobContext,
): Promise<WorkResult> {
  const calls = new ServiceCalls(context.signal, await authorize(authentication, context));
  const { status, content } = await calls.send({ ...request, url: absoluteUrl(url, context) });
  return { value: { statusCode: status, body: read[reads](content) }, calls: calls.list };
}

const read: Record<HttpRequest["reads"], (content: Buffer) => unknown> = {
  text: (content) => content.toString(),
  base64: (content) => content.toString("base64"),
  // A body that isn't JSON, such as an empty one or a page of HTML, is given as text instead of
  // failing the step.
  json(content) {
    try {
      return JSON.parse(content.toString());
    } catch {
      return content.toString();
    }
  },
};

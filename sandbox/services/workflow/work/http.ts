import type { Authentication, HttpRequest, WorkResult } from "#sandbox/models/engine";
import type { Assignment } from "./assignment.ts";
import { authorize } from "./authentication.ts";
import { ServiceCalls } from "./service-calls.ts";

export async function callHttp(
  { reads, url, ...request }: HttpRequest,
  authentication: Authentication,
  assignment: Assignment,
): Promise<WorkResult> {
  const calls = new ServiceCalls(assignment.signal, await authorize(authentication, assignment));
  // A path alone means the platform itself, wherever that runs.
  const target = url.startsWith("/") ? assignment.address + url : url;
  const { status, content } = await calls.send({ ...request, url: target });
  return { value: { statusCode: status, body: read[reads](content) }, calls: calls.list };
}

const read: Record<HttpRequest["reads"], (content: Buffer) => unknown> = {
  text: (content) => content.toString(),
  base64: (content) => content.toString("base64"),
  json(content) {
    try {
      return JSON.parse(content.toString());
    } catch {
      return content.toString();
    }
  },
};

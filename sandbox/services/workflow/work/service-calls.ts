/*
 * Sends requests with the step's authorization and keeps a record of each, whether it was answered
 * or not. `send` passes the call to `callLoopback`, and `#note` adds the entry with credentials
 * masked. The same list goes into a `WorkFailure`, so a failed step can still show its calls.
 */
import type { ServiceCall } from "#sandbox/models/engine";
import { WorkFailure } from "../failure.ts";
import { callLoopback, type OutgoingCall, type Reply } from "./loopback-call.ts";

type Request = Pick<OutgoingCall, "method" | "url"> & Partial<OutgoingCall>;

/** Makes a step's service calls and records them, so that a developer can repeat them. */
export class ServiceCalls {
  readonly list: ServiceCall[] = [];

  constructor(
    readonly signal: AbortSignal,
    readonly authorization: string | undefined,
  ) {}

  async send({ headers = {}, body = "", timeout = 30_000, ...request }: Request): Promise<Reply> {
    // Spread last, so the step's authorization replaces an `Authorization` header of the caller.
    // Without one, nothing is added.
    const sent = { ...headers, ...(this.authorization && { Authorization: this.authorization }) };
    try {
      const reply = await callLoopback({ ...request, headers: sent, body, timeout, signal: this.signal });
      this.#note(request, sent, body, reply.status, asData(reply.content));
      return reply;
    } catch (error) {
      if (!(error instanceof WorkFailure)) throw error;
      // Status 0 stands for a call without an answer, and is recorded as "ERROR".
      this.#note(request, sent, body, 0, error.message);
      throw new WorkFailure(error.message, error.code, this.list);
    }
  }

  #note({ method, url }: Request, headers: object, body: string | Buffer, status: number, response: unknown) {
    this.list.push({
      url,
      method,
      headers: Object.entries(headers)
        .map(([name, value]) => `${name}: ${/^authorization$/i.test(name) ? "Bearer ***" : value}`)
        .join("\n"),
      data: typeof body === "string" ? asData(body.replace(passwords, '$1"***"')) : null,
      status: status >= 200 && status < 400 ? "SUCCESS" : "ERROR",
      statusCode: status,
      response,
    });
  }
}

/**
 * Escaped characters count as part of the value, so a password that contains \" is masked to its
 * real end.
 */
const passwords = /("password"\s*:\s*)"(?:[^"\\]|\\.)+"/g;

const maxKept = 100_000;

/** Parses JSON, keeps text, and omits binary bodies. */
export function asData(content: string | Buffer): unknown {
  if (content.length === 0 || content.length > maxKept) return null;
  const text = content.toString();
  // The replacement character shows that the bytes weren't valid UTF-8.
  if (text.includes("\uFFFD")) return null;
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

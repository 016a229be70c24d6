/*
 * Sends one HTTP request to a loopback address and gathers the whole answer in memory.
 * `callLoopback` checks the address, lets `send` do the transfer, and calls itself again for a
 * redirect, so each new target passes the same check. An answer with an error status is still a
 * `Reply`; a call that brings no complete answer ends in a `WorkFailure`.
 */
import { once } from "node:events";
import { type IncomingHttpHeaders, type IncomingMessage, request as requestHttp } from "node:http";
import { request as requestHttps } from "node:https";
import type { LookupFunction } from "node:net";
import { isLoopbackAddress } from "#sandbox/kernel";
import { WorkFailure } from "../failure.ts";

export interface OutgoingCall {
  method: string;
  url: string;
  headers: Record<string, string>;
  body: string | Buffer;
  signal: AbortSignal;
  timeout: number;
}

export interface Reply {
  status: number;
  headers: IncomingHttpHeaders;
  content: Buffer;
}

/**
 * 20 MiB, which is 20,971,520 bytes.
 */
const maxBytes = 20 * 2 ** 20;
const maxRedirects = 5;

/** Calls a server of this machine. No model can reach another one. */
export async function callLoopback(call: OutgoingCall, redirects = 0): Promise<Reply> {
  if (!isLoopbackAddress(call.url)) {
    throw new WorkFailure(`The sandbox calls only this machine, not ${call.url || "nothing"}`);
  }
  const reply = await send(call);
  const { location } = reply.headers;
  if (!location || ![301, 302, 303, 307, 308].includes(reply.status)) return reply;
  // The count starts at 0, so five redirects are followed and the sixth in a row fails.
  if (redirects === maxRedirects) throw new WorkFailure(`${call.url} leads on and on`);
  // A relative location keeps the host and port of the current call: "/b" after "/a?x=1" becomes
  // "/b" on the same server.
  const url = new URL(location, call.url).href;
  // 307 and 308 repeat the method and body. After 301, 302 or 303, a POST goes on as a GET without
  // a body.
  const isKept = reply.status >= 307 || call.method === "GET" || call.method === "HEAD";
  return callLoopback(isKept ? { ...call, url } : { ...call, url, method: "GET", body: "" }, redirects + 1);
}

/** Names below localhost mean this machine, though not every system looks them up so. */
const lookup: LookupFunction = (_, { all }, done) => {
  const addresses = [
    { address: "127.0.0.1", family: 4 },
    { address: "::1", family: 6 },
  ];
  // Node asks for either a list or a single address, and the callback has a different shape for
  // each.
  if (all) done(null, addresses);
  else done(null, "127.0.0.1", 4);
};

async function send({ method, url, headers, body, signal, timeout }: OutgoingCall): Promise<Reply> {
  const request = url.startsWith("https:") ? requestHttps : requestHttp;
  // Kept apart from the caller's signal, so that the catch block can tell a timeout from a stop.
  const late = AbortSignal.timeout(timeout);
  try {
    const outgoing = request(url, { method, headers, lookup, signal: AbortSignal.any([signal, late]) });
    // Once the response has begun, it reports errors itself.
    outgoing.on("error", () => {});
    // Node doesn't announce the body of a DELETE or GET by itself.
    if (body.length > 0 && !outgoing.hasHeader("transfer-encoding"))
      outgoing.setHeader("content-length", Buffer.byteLength(body));
    outgoing.end(body);
    const [reply] = (await once(outgoing, "response")) as [IncomingMessage];
    const chunks: Buffer[] = [];
    let size = 0;
    for await (const chunk of reply) {
      // Counted before the chunk is kept. Throwing here leaves the loop, which also destroys the
      // stream.
      size += chunk.length;
      if (size > maxBytes) throw new Error("the answer is too large for a process");
      chunks.push(chunk);
    }
    return { status: reply.statusCode ?? 0, headers: reply.headers, content: Buffer.concat(chunks) };
  } catch (error) {
    const { message, code } = error as NodeJS.ErrnoException;
    // When several addresses refuse, Node's error has an empty message, and only its code tells
    // the reason.
    const reason = late.aborted ? `no answer in ${timeout} ms` : message || code;
    throw new WorkFailure(`${url} can't be called: ${reason}`);
  }
}

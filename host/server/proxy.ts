import http, {
  type ClientRequest,
  type IncomingHttpHeaders,
  type OutgoingHttpHeaders,
  type RequestListener,
} from "node:http";
import https from "node:https";
import { sendProblem } from "./answer.ts";
import type { Log } from "./log.ts";
import { lookupLocal } from "./loopback.ts";

const connectTimeout = 30_000;

/** Headers that speak of one connection, not of the message. */
const connectionHeaders = new Set([
  "connection",
  "keep-alive",
  "proxy-connection",
  "te",
  "upgrade",
  "expect",
]);

/** The page's own origin, cookies and markers are no business of the platform. */
const pageHeaders = new Set([
  "qvproxyurl",
  "qvcookies",
  "cookie",
  "x-xsrf-token",
  "referer",
  "sec-fetch-dest",
  "sec-fetch-mode",
  "sec-fetch-site",
  "origin",
]);

/**
 * Forwards calls to the address in their header qvProxyUrl, else to `baseUrl`. Bodies stream both ways.
 * Redirects go back to the page as they are. The answer's header qvFinalUrl names the address that gave it.
 */
export function createProxy(baseUrl: string, log: Log): RequestListener {
  const agentOptions = {
    keepAlive: true,
    lookup: lookupLocal,
    // Idle connections go before the usual server drops them, so that no call is sent into a closing one.
    timeout: 4_000,
    // The default, a quarter of a second, gives up on distant hosts that have several addresses.
    autoSelectFamilyAttemptTimeout: 2_000,
  };
  const agents = { "http:": new http.Agent(agentOptions), "https:": new https.Agent(agentOptions) };

  return (request, response) => {
    const given = request.headers.qvproxyurl;
    if (!given) log.info("No qvProxyUrl header found, defaulting to base URL");
    const address = String(given || baseUrl);
    const target = targetOf(address, request.url ?? "");
    if (!target) {
      const problem = address
        ? `"${address}" is not a web address.`
        : "The call names no address, and no platform address is set (REACT_APP_BASE_URL).";
      return sendProblem(response, 400, problem);
    }

    const secure = target.protocol === "https:";
    const forwarded = (secure ? https : http).request(target, {
      method: request.method,
      headers: headersToTarget(request.headers, target),
      agent: agents[secure ? "https:" : "http:"],
      maxHeaderSize: 256 * 1024,
    });
    limitConnecting(forwarded);

    forwarded.on("response", (answer) => {
      log.debug(`Proxy: ${request.method} ${target.origin}${target.pathname} ${answer.statusCode}`);
      response.writeHead(
        answer.statusCode ?? 502,
        answer.statusMessage,
        headersToPage(answer.headers, target),
      );
      answer.pipe(response);
      // An answer that breaks off must not look complete.
      answer.on("error", () => response.destroy());
    });
    forwarded.on("error", (error: NodeJS.ErrnoException) => {
      if (response.destroyed) return;
      if (response.headersSent) return response.destroy();
      const problem = describeFailure(error, target);
      log.info(`Proxy: ${problem}`);
      sendProblem(response, error.code === "ETIMEDOUT" ? 504 : 502, problem);
    });
    response.on("close", () => {
      if (!response.writableFinished || !forwarded.writableFinished) forwarded.destroy();
      // A target may answer before it has read all. The rest still has to leave the page's connection, or the page
      // never gets to the answer.
      request.unpipe(forwarded).resume();
    });
    request.pipe(forwarded);
  };
}

/** The address, with what follows "/proxy" in the request's own address appended to its path and its query. */
function targetOf(address: string, requestUrl: string): URL | undefined {
  if (!/^https?:\/\//i.test(address) || !URL.canParse(address)) return undefined;
  const target = new URL(address);
  const [, path = "", query = ""] = /^\/proxy([^?]*)\??(.*)$/.exec(requestUrl) ?? [];
  if (path) target.pathname = target.pathname.replace(/\/$/, "") + path;
  if (query) target.search = target.search ? `${target.search}&${query}` : query;
  return target;
}

function headersToTarget(headers: IncomingHttpHeaders, target: URL): OutgoingHttpHeaders {
  const result: OutgoingHttpHeaders = {};
  for (const [name, value] of Object.entries(headers)) {
    if (!pageHeaders.has(name) && !connectionHeaders.has(name)) result[name] = value;
  }
  result.host = target.host;
  if (headers.qvcookies) result.cookie = headers.qvcookies;
  return result;
}

function headersToPage(headers: IncomingHttpHeaders, target: URL): OutgoingHttpHeaders {
  const result: OutgoingHttpHeaders = {};
  for (const [name, value] of Object.entries(headers)) {
    // Which origins may read an answer of this server is not for the platform to say.
    const isForeign = name.startsWith("access-control-") || name === "transfer-encoding";
    if (!isForeign && !connectionHeaders.has(name)) result[name] = value;
  }
  result.qvfinalurl = target.href;
  return result;
}

function limitConnecting(request: ClientRequest): void {
  request.on("socket", (socket) => {
    if (!socket.connecting) return;
    const timer = setTimeout(() => {
      request.destroy(Object.assign(new Error("No connection in time"), { code: "ETIMEDOUT" }));
    }, connectTimeout);
    socket.once("connect", () => clearTimeout(timer));
    socket.once("close", () => clearTimeout(timer));
  });
}

function describeFailure(error: NodeJS.ErrnoException, { host }: URL): string {
  switch (error.code) {
    case "ECONNREFUSED":
      return `${host} refuses connections. Check the address, and that the service is running.`;
    case "ENOTFOUND":
    case "EAI_AGAIN":
      return `The host ${host} can't be found. Check the address and your network connection.`;
    case "ETIMEDOUT":
      return `${host} doesn't answer. Check the address and your network connection.`;
    case "ECONNRESET":
    case "EPIPE":
      return `${host} closed the connection without an answer.`;
    default:
      return `${host} can't be reached: ${error.message || error.code}`;
  }
}

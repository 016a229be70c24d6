import type { ClientRequest, RequestListener } from "node:http";
import { sendProblem } from "./answer.ts";
import type { Log } from "./log.ts";
import { ownHosts } from "./loopback.ts";
import type { StartCall } from "./outgoing-calls.ts";
import { headersToPage, headersToTarget } from "./proxy-headers.ts";
import { targetOf } from "./proxy-target.ts";

/**
 * Forwards calls to the address in their header qvProxyUrl, else to `baseUrl`. Bodies stream both ways. The answer's
 * header qvFinalUrl names the address that gave it. What can't be forwarded gets an error answer with a reason.
 */
export function createProxy(baseUrl: string, startCall: StartCall, log: Log): RequestListener {
  return (request, response) => {
    const given = request.headers.qvproxyurl;
    if (!given) log.info("No qvProxyUrl header found, defaulting to base URL");
    const target = targetOf(String(given || baseUrl), request.url ?? "");
    if ("problem" in target) return sendProblem(response, 400, target.problem);
    const { url } = target;
    // The app's page holds its settings, which must not be recorded as a service's answer.
    if (ownHosts(request.socket.localPort ?? 0).includes(url.host))
      return sendProblem(response, 502, `The call leads to ${url.host}, which is this app, not a service.`);

    function fail(status: number, problem: string): void {
      if (response.writableEnded) return;
      if (response.headersSent || response.destroyed) return void response.destroy();
      log.info(`Proxy: ${problem}`);
      sendProblem(response, status, problem);
    }

    let forwarded: ClientRequest;
    try {
      forwarded = startCall(url, {
        method: request.method,
        headers: headersToTarget(request.headers, target),
        maxHeaderSize: 256 * 1024,
      });
    } catch (error) {
      return fail(400, `The call to ${url.host} can't be sent: ${(error as Error).message}`);
    }

    forwarded.on("response", (answer) => {
      const status = answer.statusCode ?? 0;
      log.debug(`Proxy: ${request.method} ${url.origin}${url.pathname} ${status}`);
      try {
        if (status < 200) throw new Error(`${status} is not a final status`);
        response.writeHead(status, headersToPage(status, answer.headers, target));
      } catch (error) {
        answer.destroy();
        return fail(502, `${url.host} sent an invalid answer: ${(error as Error).message}`);
      }
      answer.pipe(response);
      // An answer that breaks off must not look complete.
      answer.on("error", () => response.destroy());
    });
    forwarded.on("upgrade", (_answer, socket) => {
      socket.destroy();
      fail(502, `${url.host} sent an invalid answer: it switches the protocol`);
    });
    forwarded.on("error", (error: NodeJS.ErrnoException) =>
      fail(error.code === "ETIMEDOUT" ? 504 : 502, describeFailure(error, url)),
    );
    response.on("close", () => {
      if (!response.writableFinished || !forwarded.writableFinished) forwarded.destroy();
      // A target may answer before it has read the body. Unless the rest is drained, the page never gets the answer.
      request.unpipe(forwarded).resume();
    });
    request.pipe(forwarded);
  };
}

const connectionAdvice =
  "Check the address and your network connection. In a company's network, HTTPS_PROXY may have to name its proxy.";

function describeFailure(error: NodeJS.ErrnoException, { host }: URL): string {
  switch (error.code) {
    case "ECONNREFUSED":
      return `${host} refuses connections. Check the address, and that the service is running.`;
    case "ENOTFOUND":
    case "EAI_AGAIN":
      return `The host ${host} can't be found. ${connectionAdvice}`;
    case "ETIMEDOUT":
      return `${host} doesn't answer. ${connectionAdvice}`;
    case "ECONNRESET":
    case "EPIPE":
      return `${host} closed the connection without an answer.`;
    case "UNABLE_TO_VERIFY_LEAF_SIGNATURE":
    case "UNABLE_TO_GET_ISSUER_CERT_LOCALLY":
    case "SELF_SIGNED_CERT_IN_CHAIN":
    case "DEPTH_ZERO_SELF_SIGNED_CERT":
      return `The certificate of ${host} isn't trusted (${error.code}). If your company inspects encrypted calls, name the file with its certificate authority in NODE_EXTRA_CA_CERTS, and start again.`;
    default:
      return `${host} can't be reached: ${error.message || error.code}`;
  }
}

import http, { type ClientRequest, type RequestOptions } from "node:http";
import https from "node:https";
import { networkInterfaces } from "node:os";
import tls from "node:tls";
import { type CompanyNetwork, type CompanyProxy, proxyFor } from "./company-proxy.ts";
import type { Log } from "./log.ts";
import { lookupLocal } from "./loopback.ts";

/** Milliseconds. */
const connectTimeout = 30_000;

const agentOptions = {
  keepAlive: true,
  lookup: lookupLocal,
  // Shorter than the usual server's idle timeout, so that no call is sent into a closing connection.
  timeout: 4_000,
  // The default, a quarter of a second, gives up on distant hosts that have several addresses.
  autoSelectFamilyAttemptTimeout: 2_000,
};

/** Starts a call. The options and the result are those of `http.request`. */
export type StartCall = (url: URL, options: RequestOptions) => ClientRequest;

/** All calls that leave this machine start here: directly, or through the company's proxy. */
export function createOutgoingCalls(network: CompanyNetwork, log: Log): StartCall {
  const httpAgent = new http.Agent(agentOptions);
  const httpsAgent = new https.Agent(agentOptions);
  const tunnelAgent = network.httpsProxy && new TunnelAgent(network.httpsProxy);
  let isSystemTrusted = false;

  function start(url: URL, options: RequestOptions): ClientRequest {
    const proxy = proxyFor(url, network);
    if (url.protocol === "https:") {
      if (!isSystemTrusted) trustSystem(log);
      isSystemTrusted = true;
      return https.request(url, { ...options, agent: proxy ? tunnelAgent : httpsAgent });
    }
    if (!proxy) return http.request(url, { ...options, agent: httpAgent });
    // A proxy takes an unencrypted call itself, with the whole address as its path.
    const path = url.origin + url.pathname + url.search;
    const headers = { ...options.headers, ...credentials(proxy) };
    const agent = isEncrypted(proxy) ? httpsAgent : httpAgent;
    return requestTo(proxy, { ...options, path, headers, agent });
  }

  return (url, options) => {
    const request = start(url, options);
    limitConnecting(request);
    endWithNetwork(request);
    return request;
  };
}

const isEncrypted = ({ address }: CompanyProxy): boolean => address.startsWith("https:");

const requestTo = (proxy: CompanyProxy, options: RequestOptions): ClientRequest =>
  (isEncrypted(proxy) ? https : http).request(proxy.address, options);

const credentials = ({ user, password }: CompanyProxy): Record<string, string> =>
  user || password
    ? { "proxy-authorization": `Basic ${Buffer.from(`${user}:${password}`).toString("base64")}` }
    : {};

/**
 * Encrypted connections through a proxy, which only passes them on. Node's own option `proxyEnv` needs 22.21 or 24.5, and
 * with packages such as https-proxy-agent some new connections break off on Node 26.
 */
class TunnelAgent extends https.Agent {
  readonly #proxy: CompanyProxy;

  constructor(proxy: CompanyProxy) {
    super(agentOptions);
    this.#proxy = proxy;
  }

  override createConnection(...[options, done = () => {}]: Parameters<https.Agent["createConnection"]>) {
    const { host } = new URL(this.#proxy.address);
    const fail = (reason: string) => done(new Error(`The proxy ${host} ${reason}`), undefined as never);
    const path = `${options.host}:${options.port}`;
    const headers = { host: path, ...credentials(this.#proxy) };
    const request = requestTo(this.#proxy, {
      method: "CONNECT",
      path,
      headers,
      agent: false,
      timeout: connectTimeout,
    });
    request.on("connect", ({ statusCode, statusMessage }, socket) => {
      if (statusCode === 200) {
        const secured = super.createConnection({ ...options, socket } as https.RequestOptions);
        // Node refuses a connection that has unread data, such as those of the handshake.
        secured
          ?.once("secureConnect", () => done(null, secured))
          .once("error", (error) => done(error, secured));
        return;
      }
      socket.destroy();
      if (statusCode === 407) fail("asks for a user and a password. Check them in HTTPS_PROXY.");
      else fail(`answers ${statusCode} ${statusMessage}`);
    });
    request.on("timeout", () => request.destroy(new Error("no answer in time")));
    request.on("error", ({ message }) => fail(`can't be used: ${message}. Check HTTPS_PROXY.`));
    request.end();
    return undefined;
  }
}

/** Companies that inspect encrypted calls put their own authority into the system's list. */
function trustSystem(log: Log): void {
  // Node has these since 22.19 and 24.5.
  const { getCACertificates, setDefaultCACertificates } = tls as {
    getCACertificates?(type: "default" | "system"): string[];
    setDefaultCACertificates?(certificates: string[]): void;
  };
  if (!getCACertificates || !setDefaultCACertificates) return;
  try {
    setDefaultCACertificates([...new Set([...getCACertificates("default"), ...getCACertificates("system")])]);
  } catch (error) {
    log.warn(`The system's certificates can't be used: ${(error as Error).message}`);
  }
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

/** Milliseconds between two looks at this machine's addresses. */
const addressInterval = 5_000;

/** After a sleep or a new start of the VPN, the system can keep a connection for minutes whose own address is gone. */
function endWithNetwork(request: ClientRequest): void {
  request.on("socket", (socket) => {
    const timer = setInterval(() => {
      const address = socket.localAddress?.replace(/^::ffff:(?=\d+\.)/, "");
      const own = Object.values(networkInterfaces()).flatMap((entries) => entries ?? []);
      if (!address || own.some((entry) => entry.address === address.replace(/%.*/, ""))) return;
      request.destroy(Object.assign(new Error("The network has changed"), { code: "ECONNRESET" }));
    }, addressInterval);
    request.once("close", () => clearInterval(timer));
  });
}

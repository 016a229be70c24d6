import { lookup } from "node:dns";
import { createServer, type IncomingMessage, type RequestListener, type Server } from "node:http";
import type { LookupFunction } from "node:net";

/** Resolves names below "localhost" to this machine, as browsers do and most systems don't. */
export const lookupLocal: LookupFunction = (hostname, options, callback) =>
  lookup(hostname.endsWith(".localhost") ? "localhost" : hostname, options, callback);

export interface LoopbackServer {
  port: number;
  /** The servers behind the port: one for each address family that this machine has. */
  servers: Server[];
  close(): Promise<void>;
}

/**
 * Listens on 127.0.0.1 and, where the machine has it, on ::1: browsers try both for "localhost", and on the
 * one left free another program could answer in our place. Port 0 takes any free port.
 */
export async function listenOnLoopback(port: number, handler: RequestListener): Promise<LoopbackServer> {
  const first = await listen(port, "127.0.0.1", handler);
  const address = first.address();
  const taken = typeof address === "object" && address ? address.port : port;
  const servers = [first];
  try {
    servers.push(await listen(taken, "::1", handler));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "EADDRINUSE") {
      first.close();
      if (port === 0) return listenOnLoopback(port, handler);
      throw error;
    }
  }
  return {
    port: taken,
    servers,
    close: async () => {
      await Promise.all(servers.map(close));
    },
  };
}

function listen(port: number, host: string, handler: RequestListener): Promise<Server> {
  const server = createServer(
    {
      // Uploads may take hours, and addresses with filters travel in headers beside long tokens.
      requestTimeout: 0,
      maxHeaderSize: 256 * 1024,
      // Browsers reuse connections for longer than the five seconds that are usual here.
      keepAliveTimeout: 120_000,
    },
    handler,
  );
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, host, () => {
      server.off("error", reject);
      resolve(server);
    });
  });
}

function close(server: Server): Promise<void> {
  return new Promise((resolve) => {
    server.close(() => resolve());
    server.closeAllConnections();
  });
}

/**
 * Whether a request is meant for this server and comes from its own pages or from no page at all. A foreign
 * site could otherwise reach it by a host name that points here, or simply send requests to it.
 */
export function isOwnCaller(request: IncomingMessage, port: number): boolean {
  const { origin } = request.headers;
  const site = request.headers["sec-fetch-site"];
  return (
    isOwnHost(request, port) &&
    (origin === undefined || ownHosts(port).some((host) => origin === `http://${host}`)) &&
    (site === undefined || site === "same-origin" || site === "none")
  );
}

export const isOwnHost = (request: IncomingMessage, port: number): boolean =>
  ownHosts(port).includes(request.headers.host ?? "");

/** The values of the Host header under which a server on this port answers. */
export const ownHosts = (port: number): string[] =>
  ["localhost", "127.0.0.1", "[::1]"].map((name) => (port === 80 ? name : `${name}:${port}`));

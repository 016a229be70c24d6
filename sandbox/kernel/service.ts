import type { IncomingHttpHeaders, IncomingMessage } from "node:http";
import type { Tokens } from "./tokens.ts";

/** What the platform's services know of the developer who calls, read from a checked access token. */
export interface Caller {
  userId: string;
  email: string;
  tenantId: string;
  /** The subscription. All content belongs to one. */
  contractId: string;
  roles: string[];
}

export interface Call {
  method: string;
  path: string;
  /** Values of the ":name" segments of the route's path, decoded. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  caller: Caller;
  /** Address under which this request reached the sandbox, such as http://eu-1.api.localhost:5100. */
  origin: string;
  /** The parsed body: JSON, the fields of a form, {} when it is empty. Any other text stays text. */
  body<T = unknown>(): Promise<T>;
  /** The unread request, for bodies that travel as streams. */
  request: IncomingMessage;
}

export interface Answer {
  status: number;
  headers?: Record<string, string>;
  /** Objects and arrays are sent as JSON; text, buffers and streams unchanged. */
  body?: unknown;
}

export interface Route {
  /** GET also answers HEAD where no route of its own does. */
  method: "GET" | "HEAD" | "POST" | "PUT" | "PATCH" | "DELETE";
  /**
   * Segments, of which those written ":name" match anything but a slash. A literal segment wins over a
   * named one, whatever the order of the routes. A slash at the end of a request's path doesn't matter.
   */
  path: string;
  /** Answers without an access token. */
  open?: boolean;
  /** Also accepts organization tokens, which have no subscription. */
  unsubscribed?: boolean;
  answer(call: Call): Answer | Promise<Answer>;
}

/** A REST service. `main.ts` lists them all; none knows another's routes. */
export interface Service {
  name: string;
  routes: Route[];
  /**
   * Writes the initial data, once for each new data folder. An interrupted start seeds again, so records need
   * fixed ids.
   */
  seed?(): void | Promise<void>;
  /** Begins background work, such as timers. Runs after all services have their data. */
  start?(): void;
  /** Stops its background work. */
  stop?(): void;
}

/**
 * Creates a service on a store; called again after a reset. `tokens` also serves to sign links, and `address`
 * to call other services.
 */
export type ServiceFactory = (store: Store, tokens: Tokens, address: string) => Service;

/** Thrown to answer with an error status. The body has the format of the real services. */
export class HttpError extends Error {
  readonly status: number;
  readonly body: unknown;

  constructor(status: number, message: string, details: Record<string, unknown> = {}) {
    super(message);
    this.status = status;
    this.body = { status, message, ...details };
  }
}

/**
 * Records of one kind, kept in memory and written to disk before the next answer. A record is plain JSON. To
 * change one, put a new one: what is changed in place is lost with the next start.
 */
export interface Collection<T> {
  get(id: string): T | undefined;
  values(): IterableIterator<T>;
  readonly size: number;
  put(id: string, record: T): void;
  delete(id: string): boolean;
}

/** All data of the sandbox. It survives a restart; `reset` brings the sample tenant back. */
export interface Store {
  collection<T>(name: string): Collection<T>;
  /** Folder for file content, one file a blob. */
  readonly blobFolder: string;
}

/*
 * Plays the imaging service for tests over real HTTP. Each request is recorded, perhaps refused,
 * and then answered from public fields, which a test sets beforehand or inspects afterwards.
 * Creating a session sets the one id that later operations must carry in their path. `start` has
 * to finish before `port` is read or a client from `networkOf` reaches the server.
 */
import { once } from "node:events";
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import { ErrorCode, type HttpClient } from "../index.ts";

/**
 * The fields of all operations together, each optional because an operation sends only its own.
 */
interface Body {
  ScannerName?: string;
  Kind?: string;
  SettingString?: string;
  Value?: object;
}

/** A stand-in for the imaging service of one host. It listens on a free port of 127.0.0.1. */
export class ImagingService {
  version = "2.1.0.40";
  /** Whether each device is connected, by scanner name. */
  scanners: Record<string, boolean> = { Desk: true };
  /** Choices by tag. */
  tags: Record<number, object | null> = {};
  /**
   * The last value posted for each tag.
   */
  tagValues: Record<number, object | undefined> = {};
  /** How many session requests are still refused with 401. */
  refusals = 0;
  /**
   * Only one session exists at a time: creating another makes the former id invalid.
   */
  session = "";
  loaded = "";
  settings = "";
  /** What the user types into the driver's dialog. */
  dialogInput = "";
  /**
   * The kind and text length of each settings request, in order, such as "Begin 0".
   */
  pieces: string[] = [];
  requests: URL[] = [];
  readonly #server = createServer(async (request, response) => {
    const url = new URL(request.url ?? "", "http://127.0.0.1");
    this.requests.push(url);
    // The count falls only for session requests, as `&&` skips it for others. With 2, the first
    // two get 401 and the third is answered. Refused ones are in `requests` too.
    if (url.pathname.endsWith("createsession") && this.refusals-- > 0) return response.writeHead(401).end();
    // The default comes first, so that a `Status` in the answer replaces it.
    const json = JSON.stringify({ Status: 0, ...(await this.#answer(url, request)) });
    const callback = url.searchParams.get("callback");
    // With a `callback` parameter the JSON is wrapped in a call of that function, as JSONP
    // expects.
    return response.end(callback ? `${callback}(${json});` : json);
  });

  get port(): number {
    return (this.#server.address() as AddressInfo).port;
  }

  async start(): Promise<this> {
    // Port 0 lets the system pick a free one.
    await once(this.#server.listen(0, "127.0.0.1"), "listening");
    return this;
  }

  stop(): void {
    // `close` alone would wait for connections that clients keep alive.
    this.#server.close().closeAllConnections();
  }

  async #answer({ pathname }: URL, request: IncomingMessage): Promise<object> {
    const path = pathname.replace("/scanservice/v2/", "");
    if (path === "getstatus") return { StatusCode: 0 };
    if (path.endsWith("createsession")) {
      // The request count grows with each call, so a new id differs from all earlier ones.
      this.session = `s${this.requests.length}`;
      return { SessionID: this.session, Version: this.version };
    }
    // "s3/tags/7" gives the session "s3", the operation "tags" and the tag "7".
    const [session, operation, tag] = path.split("/");
    if (session !== this.session) return { Status: ErrorCode.SessionNotFound, StatusMessage: "No session" };
    const body: Body = JSON.parse((await text(request)) || "{}");
    return this.#operate(`${request.method} ${operation}`, body, Number(tag)) ?? {};
  }

  #operate(operation: string, body: Body, tag: number): object | undefined {
    const { ScannerName = "", Kind, SettingString = "", Value } = body;
    switch (operation) {
      case "GET scanners":
        return {
          Scanners: Object.entries(this.scanners).map(([ScannerName, Connected]) => ({
            ScannerName,
            Connected,
          })),
        };
      case "POST loadscanner":
        // A scanner that is listed but not connected fails like an unknown one.
        if (!this.scanners[ScannerName])
          return { Status: ErrorCode.ScannerNotFound, StatusMessage: "No device", StatusCode: 7 };
        this.loaded = ScannerName;
        return { DeviceConnectionName: "USB", ScannerModel: `${ScannerName} 100` };
      case "GET settings":
        return { SettingString: this.settings };
      case "GET tags":
        // A tag set to null exists without choices; one that was never set is not found.
        return tag in this.tags ? { TagID: tag, Choices: this.tags[tag] } : { Status: ErrorCode.TagNotFound };
      case "POST tags":
        this.tagValues[tag] = Value;
        return;
      case "POST settings":
        this.pieces.push(`${Kind} ${SettingString.length}`);
        // "Begin" empties the settings and drops its own text; the pieces after it are appended.
        this.settings = Kind === "Begin" ? "" : this.settings + SettingString;
        return;
      case "POST showscannerui":
        this.settings += this.dialogInput;
        return;
      case "POST unloadscanner":
        this.loaded = "";
        return;
      case "POST endsession":
        this.session = this.loaded = "";
        return;
      case "GET pulse":
        return;
      default:
        return { Status: ErrorCode.Failed, StatusMessage: `Unknown operation ${operation}` };
    }
  }
}

/**
 * An HTTP client that reaches each stand-in under its "host:port", and nothing else. The service's own ports are
 * fixed, so tests that run side by side couldn't share them.
 */
export function networkOf(services: Record<string, ImagingService>, tried: string[] = []): HttpClient {
  return async (address, init) => {
    const url = new URL(address);
    // Noted before the lookup, so that refused hosts are recorded as well.
    tried.push(url.host);
    const service = services[url.host];
    // `fetch` also throws a `TypeError` when it can't connect.
    if (!service) throw new TypeError("Connection refused");
    return fetch(`http://127.0.0.1:${service.port}${url.pathname}${url.search}`, init);
  };
}

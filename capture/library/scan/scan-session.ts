/*
 * Finds the imaging service on a host and keeps a single session with it, for a subclass to build
 * operations on. Requests pass through #exchange, which sends them, reads the answer and turns
 * failures into VDRErrors. Once a service is found, #request wraps it and drops the session when a
 * fatal error comes back. createSession must succeed before call is used; it runs the discovery
 * itself while no service is known. The service address and the session are held as two small
 * objects that are replaced whole, with empty strings for none.
 */
import { storedValue } from "#base/json";
import { serviceInjector } from "../base/config.ts";
import { CultureResolver } from "../base/culture-resolver.ts";
import { exchange, type HttpClient } from "../base/http-client.ts";
import { LogService } from "../base/log-service.ts";
import { Stream, type Subscribable } from "../base/stream.ts";
import type { ZRModel } from "../batch/model.ts";
import { ErrorCode, RequestMethod, ResponseType, ScanServiceResponse, ScanServiceType } from "./protocol.ts";
import { VDRError } from "./vdr-error.ts";

export const localHost = "127.0.0.1";

/**
 * Discovery tries these from left to right, so the order decides which service wins when several
 * answer.
 */
const portsByScheme = { http: [49732, 49733, 49734], https: [49735, 49736, 49737] };
const statusMethod = "v2/getstatus";
const defaultHeaders = { "Content-Type": "application/json; charset=utf-8", Accept: "application/json" };
const jsonpCallback = "scanServiceCallback";
/**
 * Captures what stands between the callback's parentheses: scanServiceCallback({"Status":0});
 * gives {"Status":0}. The s flag lets the JSON run over several lines.
 */
const jsonpAnswer = new RegExp(`^\\s*${jsonpCallback}\\((.*)\\);?\\s*$`, "s");
const supportedLanguages = ["en", "de", "es", "fr", "it", "ja", "ko", "pt", "ru", "zh"];

/** All in milliseconds. */
const discoveryTimeout = 3000;
const requestTimeout = 60_000;
const pulseTimeout = 60_000;
/**
 * How often the pulse timer looks whether the idle minute has passed; most ticks send nothing.
 */
const statusQueryInterval = 500;

export interface SessionParams {
  app: string;
  closeExisting?: boolean;
  locale?: string;
  timeout?: number;
  warnDisableOption?: number;
}

interface RequestOptions {
  method?: RequestMethod;
  query?: Record<string, string | number | boolean>;
  body?: object;
  /** In milliseconds; 0 waits without end. */
  timeout?: number;
}

/** Finds the imaging service on a host, and keeps one session with it. Every failure is a `VDRError`. */
export class ScanSession {
  /** Whether a session is kept alive by a request after each idle minute. */
  usePulse = false;
  protected readonly log = serviceInjector.get(LogService);
  readonly #http: HttpClient;
  readonly #model: ZRModel;
  readonly #fatalErrors = new Stream<VDRError>();
  #service = { host: "", serviceUrl: "" };
  #session = { sessionId: "", version: "" };
  #pulse: ReturnType<typeof setInterval> | undefined;
  /**
   * Set by #exchange for each request, the pulse included, so any traffic puts off the next pulse.
   */
  #lastRequestTime = 0;

  constructor(
    httpClient: HttpClient,
    model: ZRModel,
    readonly serviceType: ScanServiceType,
  ) {
    this.#http = httpClient;
    this.#model = model;
  }

  get host(): string {
    return this.#service.host;
  }

  get serviceUrl(): string {
    return this.#service.serviceUrl;
  }

  get sessionId(): string {
    return this.#session.sessionId;
  }

  get version(): string {
    return this.#session.version;
  }

  get connected(): boolean {
    return this.sessionId !== "";
  }

  /** The session is gone after each of these. */
  get fatalError(): Subscribable<VDRError> {
    return this.#fatalErrors;
  }

  /** Tries the service's ports in order, and throws the last one's failure. An https page may only call https. */
  async discoverService(host = localHost): Promise<ScanServiceResponse<"TaskStatus">> {
    const scheme = CultureResolver.browserUrl.startsWith("https") ? "https" : "http";
    let failure: unknown;
    // Each port has its own timeout of 3 seconds, so a host that stays silent on all three takes
    // about 9 seconds to fail.
    for (const port of portsByScheme[scheme]) {
      const serviceUrl = `${scheme}://${host}:${port}/scanservice/`;
      try {
        const options = { timeout: discoveryTimeout };
        const answer = await this.#exchange(serviceUrl + statusMethod, ResponseType.TaskStatus, options);
        // Stored only after an answer, so failed attempts leave the known service as it was.
        this.#service = { host, serviceUrl };
        this.log.trace(`Found service at ${serviceUrl}`, "ScanService.discoverService");
        return answer;
      } catch (error) {
        failure = error;
      }
    }
    throw failure;
  }

  /** `host` counts only while no service is known. */
  async createSession(params: SessionParams, host?: string): Promise<ScanServiceResponse<"Common">> {
    if (!params.app) throw new VDRError("app is invalid");
    // The timer of an earlier session must not send pulses while a new session is being opened.
    clearInterval(this.#pulse);
    // With a known service a failure goes straight to the caller. The path below forgets the
    // service it has just found, so the next attempt searches again.
    if (this.serviceUrl) return this.#openSession(params);
    try {
      await this.discoverService(host);
      return await this.#openSession(params);
    } catch (error) {
      this.#clearSession();
      throw error;
    }
  }

  /** Forgets the session and the service at once, and then tells the service. Never rejects. */
  async endSession(): Promise<void> {
    // Copied first, because #clearSession empties all three.
    const { connected, serviceUrl, sessionId } = this;
    this.#clearSession();
    if (!connected) return;
    // Calls #exchange directly: call would refuse now that no session is open, and a failure here
    // should be logged, not announced as fatal.
    await this.#exchange(`${serviceUrl}v2/${sessionId}/endsession`, ResponseType.Common, { body: {} }).catch(
      (error) =>
        this.log.warn(`Error ending the session at ${serviceUrl}: ${error}`, "ScanService.endSession"),
    );
  }

  /**
   * Being async, it turns the missing session into a rejection instead of a synchronous throw.
   */
  protected async call<Type extends ResponseType>(operation: string, type: Type, options?: RequestOptions) {
    if (!this.connected) throw new VDRError("no session is open");
    return this.#request(`v2/${this.sessionId}/${operation}`, type, options);
  }

  async #openSession(params: SessionParams): Promise<ScanServiceResponse<"Common">> {
    const { app, closeExisting = true, locale, timeout = 0, warnDisableOption = 1 } = params;
    const query = {
      app,
      closeexisting: closeExisting,
      locale: supportedLocale(locale),
      timeout,
      warndisableoption: warnDisableOption,
    };
    // Stricter than #exchange, which lets positive statuses pass: a session counts as open only
    // with status 0 and an id.
    const ask = async (path: string, method: RequestMethod) => {
      const answer = await this.#request(path, ResponseType.Common, { method, query });
      if (answer.status !== 0 || !answer.sessionId) throw new VDRError(answer);
      return answer;
    };
    // Either form of refusal, HTTP status 401 or the service's own code, leads to one second
    // attempt by JSONP, whose request carries credentials. Another refusal goes to the caller.
    const answer = await ask("v2/createsession", RequestMethod.Get).catch((error: VDRError) => {
      if (error.status !== 401 && error.status !== ErrorCode.AuthenticationRequired) throw error;
      this.log.trace(`Authentication required for ${this.serviceUrl}`, "ScanService.createSession");
      return ask("v2/auth/createsession", RequestMethod.JsonP);
    });
    // usePulse is read at this point, so setting it later has no effect on the open session.
    if (this.usePulse) this.#startPulse();
    this.#setSession(answer.sessionId, answer.version);
    return answer;
  }

  #startPulse(): void {
    clearInterval(this.#pulse);
    this.#pulse = setInterval(() => {
      // After 60 idle seconds a tick sends the pulse, which renews the time of the last request.
      // The ticks that follow return here until another minute has passed.
      if (Date.now() - this.#lastRequestTime < pulseTimeout) return;
      this.call("pulse", ResponseType.Common).catch((error) =>
        this.log.warn(`${error}`, "ScanService.pulse"),
      );
    }, statusQueryInterval);
  }

  #clearSession(): void {
    clearInterval(this.#pulse);
    this.#service = { host: "", serviceUrl: "" };
    this.#setSession("", "");
  }

  #setSession(sessionId: string, version: string): void {
    this.#session = { sessionId, version };
    // Only the local session is mirrored into the model. Clearing comes through here too, so the
    // model's id is emptied with it.
    if (this.serviceType === ScanServiceType.Local)
      this.#model.activeSession.glimraLocalSessionId = sessionId;
  }

  async #request<Type extends ResponseType>(path: string, type: Type, options?: RequestOptions) {
    // Taken before the wait, to be compared with the session that is open when a failure arrives.
    const { sessionId } = this;
    try {
      return await this.#exchange(this.serviceUrl + path, type, options);
    } catch (error) {
      // A late failure of an earlier session must not end the present one.
      if (error instanceof VDRError && error.isFatal && this.connected && this.sessionId === sessionId) {
        // Cleared before the announcement, so a listener already sees the session closed and may
        // open a new one. The caller still gets the same error.
        this.#clearSession();
        this.#fatalErrors.next(error);
      }
      throw error;
    }
  }

  /**
   * The method follows from the body unless the options name one. JSONP goes out as a GET with a
   * callback parameter, and its answer is unwrapped before it is read.
   */
  async #exchange<Type extends ResponseType>(address: string, type: Type, options: RequestOptions = {}) {
    const {
      body,
      method = body ? RequestMethod.Post : RequestMethod.Get,
      timeout = requestTimeout,
    } = options;
    const isJsonp = method === RequestMethod.JsonP;
    // Spreading false adds nothing, so other methods get no callback. Encoding each value keeps
    // "A&B" one parameter, as A%26B.
    const query = Object.entries({ ...options.query, ...(isJsonp && { callback: jsonpCallback }) })
      .map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
      .join("&");
    this.#lastRequestTime = Date.now();
    // Without a body JSON.stringify gives undefined, so a GET carries none. A timeout of 0 gives
    // no signal, and the request then waits as long as it takes.
    const json = await exchange(this.#http, encodeURI(address) + (query && `?${query}`), {
      method: method === RequestMethod.Post ? "POST" : "GET",
      headers: defaultHeaders,
      body: JSON.stringify(body),
      credentials: isJsonp ? "include" : "same-origin",
      signal: timeout ? AbortSignal.timeout(timeout) : null,
    }).catch((error: unknown) => {
      throw new VDRError(error instanceof Error ? error : String(error));
    });
    const answer = new ScanServiceResponse(isJsonp ? unwrapJsonp(json) : json, type);
    // A delivered answer can still report a failure. A body without a status counts as -1 and ends
    // here too.
    if (answer.status < 0) throw new VDRError(answer);
    return answer;
  }
}

/** Parses the argument of the callback. Nothing in the answer is run. */
const unwrapJsonp = (script: unknown) => storedValue(jsonpAnswer.exec(String(script))?.[1]);

/**
 * Only the language part counts, in any case: "de-CH" gives "de". A missing or unsupported culture
 * gives "en".
 */
function supportedLocale(culture = ""): string {
  const [language] = culture.toLowerCase().split("-");
  return supportedLanguages.find((supported) => supported === language) ?? "en";
}

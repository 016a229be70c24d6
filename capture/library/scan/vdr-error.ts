/*
 * Turns an error, a plain message or a response of the service into one error type, so that
 * callers can test `isFatal` or print it without knowing its source. The status fields are filled
 * only as far as that source has them.
 */
import { readNumber, readRecord } from "#base/json";
import { HttpErrorResponse } from "../base/http-client.ts";
import { ZRError } from "../base/zr-error.ts";
import { ErrorCode, ScanServiceResponse } from "./protocol.ts";

/** A failure of the imaging service or of its client. */
export class VDRError extends ZRError {
  readonly errorName: string;
  /** The HTTP status, or the service's own, which is negative for a failure. */
  readonly status?: number;
  readonly statusCode?: number;
  readonly statusText: string;
  readonly url?: string;
  readonly ok?: boolean;

  constructor(source: string | Error | ScanServiceResponse) {
    if (source instanceof Error) super(source, source.message, source.name);
    else if (typeof source === "string") super(source, "ScanService");
    else super(source.statusMessage, "VDRError");
    this.errorName = this.name;
    this.statusText = this.message;
    if (source instanceof HttpErrorResponse) {
      this.status = source.status;
      this.statusText = source.statusText;
      this.url = source.url;
      this.ok = source.ok;
    } else if (source instanceof ScanServiceResponse) {
      this.status = source.status;
      // Null becomes undefined, which `toString` leaves out.
      this.statusCode = readNumber(readRecord(source.content).statusCode) ?? undefined;
    }
  }

  /** The service no longer answers, or has lost the session. */
  get isFatal(): boolean {
    // `ok` is set only from an HTTP error, so a status of 0 in a response of the service doesn't
    // count as a lost connection.
    return this.status === ErrorCode.SessionNotFound || (this.ok === false && this.status === 0);
  }

  override toString(): string {
    const { errorName, message, status, statusCode } = this;
    if (errorName === "VDRError")
      return `VDRError - ${message} (status=${status}${statusCode === undefined ? "" : `, statusCode=${statusCode}`})`;
    // Other names are dropped from the text: one called "TypeError" prints as "VDRError - " and
    // its message.
    const isNamed = errorName === "HttpErrorResponse" || errorName === "ScanService";
    return `VDRError${isNamed ? ` ${errorName}` : ""} - ${message}`;
  }
}

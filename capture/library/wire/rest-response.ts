/** What the service says with every answer, and about itself. */
import { type JsonRecord, readRecord } from "#base/json";
import { asText, isJsonCapable, JsonObject, type JsonTarget } from "../base/json.ts";
import { readDateOrEpoch } from "./entity.ts";

export class ReturnStatus extends JsonObject {
  status = 200;
  code = "OK0000";
  message = "";
  server = "";

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  override toJson(target?: JsonTarget): JsonRecord {
    return { returnStatus: super.toJson(target) };
  }

  /** Reads a whole body, which may have a status and a message of its own in place of the block. */
  override fromJson(json: unknown, _target?: JsonTarget): this {
    const body = readRecord(json);
    const block = readRecord(body.returnStatus);
    this.status = Number(block.status ?? body.status ?? 200);
    this.code = asText(block.code);
    this.message = asText(block.message ?? body.message ?? body.statusText ?? body.error);
    this.server = asText(block.server);
    return this;
  }
}

/** An HTTP exchange with its parsed body. A failure has no status when no answer came. */
export type HttpExchange =
  | { ok: true; body: unknown }
  | { ok: false; status?: number; statusText?: string; message?: string; error?: unknown };

/** `ItemType` is the class of the entries of a `HalCollection` or a `ServiceResponse`. */
export type ContentType<Content, ItemType> = new (
  json: unknown,
  target?: JsonTarget,
  itemType?: ItemType,
) => Content;

/** The wrapper of every answer. It is empty after no exchange and after an empty body. */
export class RestResponse<Content = unknown, ItemType = never> extends JsonObject {
  returnStatus: ReturnStatus | undefined;
  content: Content | undefined;
  /** The body of a failed exchange. */
  error: unknown;
  readonly #readContent: (json: unknown, target?: JsonTarget) => Content | undefined;

  constructor(
    exchange?: HttpExchange,
    target?: JsonTarget,
    contentType?: ContentType<Content, ItemType>,
    itemType?: ItemType,
  ) {
    super();
    this.#readContent = (json, target) => contentType && new contentType(json, target, itemType);
    if (exchange?.ok === false) {
      const { status, statusText, message, error } = exchange;
      this.fromJson({ status: status || -1, statusText: statusText || message || error, error }, target);
      this.error = error;
    } else if (exchange?.body) {
      this.fromJson(exchange.body, target);
    }
  }

  override toJson(target?: JsonTarget): JsonRecord {
    const content = isJsonCapable(this.content) ? readRecord(this.content.toJson(target)) : {};
    return { ...this.returnStatus?.toJson(target), ...content };
  }

  /** The content stands at the top level of the body, beside the status block. */
  override fromJson(json: unknown, target?: JsonTarget): this {
    this.returnStatus = new ReturnStatus(json, target);
    this.content = this.#readContent(json, target);
    return this;
  }
}

export class ServiceInfo extends JsonObject {
  serviceName = "";
  productName = "";
  copyright = "";
  serviceVersion = "";
  buildVersion = "";
  productVersion = "";
  schemaVersion = "";
  designerVersion = "";
  serverDate = new Date();
  serverId = "";
  minDesignerVersion = "";

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  override fromJson(json: unknown, _target?: JsonTarget): this {
    const source = readRecord(json);
    const texts = Object.fromEntries(Object.keys(this).map((key) => [key, asText(source[key])]));
    return Object.assign(this, texts, { serverDate: readDateOrEpoch(source.serverDate) });
  }
}

/** The answer of a service call. */
import { type JsonRecord, readList, readNumber, readRecord } from "#base/json";
import { assignFromJson, asText, JsonObject, JsonTarget, type JsonType, toJsonValue } from "../base/json.ts";
import { CaptureFile } from "./capture-file.ts";
import { fromNameValues, toNameValues } from "./service-request.ts";

export class ResponseItem<Values extends object = JsonRecord> extends JsonObject {
  nodeId: number | undefined = 0;
  errorCode: string | undefined = "";
  errorMessage: string | undefined = "";
  /** Keyed by name, or an entity of the item type that is built from that; null when there are none. */
  values: Values | null = null;
  files: CaptureFile[] = [];
  readonly #itemType: JsonType<Values> | undefined;

  constructor(json?: unknown, target?: JsonTarget, itemType?: JsonType<Values>) {
    super();
    // Set before `fromJson`, which decides by it how to hold the values.
    this.#itemType = itemType;
    if (json) this.fromJson(json, target);
  }

  override toJson(target?: JsonTarget): JsonRecord {
    const json = super.toJson(target);
    // Without an item type the values are a plain record and go back to a list of pairs, as they
    // came. With one, the inherited `toJson` has already dealt with the entity.
    return this.values && !this.#itemType
      ? { ...json, values: toJsonValue(toNameValues(this.values), target) }
      : json;
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const source = readRecord(json);
    // Clears the defaults, so what the source lacks stays undefined and disappears from the JSON
    // text. The 0 and the empty texts remain just in an item made without JSON.
    this.nodeId = this.errorCode = this.errorMessage = undefined;
    assignFromJson(source, this, target, ["nodeId", "errorCode", "errorMessage"]);
    this.files = readList(source.files).map((file) => new CaptureFile(file, target));
    // An empty list counts as no values and gives null, not {}.
    const values = readList(source.values).length ? fromNameValues(source.values) : null;
    // The entity is built from the keyed record, so of two "TemplateId" entries it sees the later
    // one. Without values no entity is made.
    this.values = values && this.#itemType ? new this.#itemType(values, target) : (values as Values | null);
    return this;
  }
}

/** It reads its items from "resultItems", and writes them under their own name. */
export class ServiceResponse<Values extends object = JsonRecord> extends JsonObject {
  id = "";
  serviceName = "";
  executionMilliSeconds = 0;
  responseItems: ResponseItem<Values>[] = [];
  readonly #itemType: JsonType<Values> | undefined;

  constructor(json?: unknown, _target?: JsonTarget, itemType?: JsonType<Values>) {
    super();
    this.#itemType = itemType;
    if (json) this.fromJson(json);
  }

  /**
   * The status block at the top of the same body isn't read here; `RestResponse` takes it.
   */
  override fromJson(json: unknown, _target?: JsonTarget): this {
    const source = readRecord(json);
    this.id = asText(source.id);
    this.serviceName = asText(source.serviceName);
    this.executionMilliSeconds = readNumber(source.executionMilliSeconds) ?? 0;
    // Each item gets the item type, and is read as `RestService` JSON whatever target was passed.
    this.responseItems = readList(source.resultItems).map(
      (item) => new ResponseItem(item, JsonTarget.RestService, this.#itemType),
    );
    return this;
  }
}

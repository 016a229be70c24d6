/** The business entities that extraction found: address blocks and check boxes. */
import { readList, readRecord } from "#base/json";
import { asText, JsonObject, type JsonTarget } from "../base/json.ts";
import { PageRectangle } from "./page-rectangle.ts";

export class ExtractFieldDataInfo extends JsonObject {
  name = "";
  value: unknown = "";
  /** In page coordinates. */
  location = new PageRectangle();
  pageId = -1;
  /** The document's field that took this item. */
  fieldName = "";

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    this.fromJson(json, target);
    this.location ??= new PageRectangle();
  }
}

export class ExtractDataInfo extends JsonObject {
  subType = "";
  extractFieldDataInfo: ExtractFieldDataInfo[] = [];

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const { subType, extractFieldDataInfo } = readRecord(json);
    this.subType = asText(subType);
    this.extractFieldDataInfo = readList(extractFieldDataInfo).map(
      (item) => new ExtractFieldDataInfo(item, target),
    );
    return this;
  }
}

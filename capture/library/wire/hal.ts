/** The service's HAL resources. Links are carried, not followed. */
import { type JsonRecord, readList, readRecord } from "#base/json";
import { asText, copyToJson, isJsonCapable, JsonObject, JsonTarget, type JsonType } from "../base/json.ts";
import { readDateOrEpoch } from "./entity.ts";

/**
 * The HAL key wins over the plain one. The spread makes a shallow copy, so adding a link to the
 * resource doesn't change the JSON it was read from.
 */
const readLinks = (json: JsonRecord) => ({ ...readRecord(json._links ?? json.links) });

/**
 * `fromJson` reads just these as text, so a new text field has to be listed here to be filled.
 */
const textKeys = ["id", "title", "category", "description", "extraInfo", "packageName"] as const;

export class HalResource<Content = unknown> extends JsonObject {
  id = "";
  title = "";
  updated = new Date();
  env: unknown = null;
  category = "";
  description = "";
  extraInfo = "";
  packageName = "";
  features: unknown = null;
  links: JsonRecord = {};
  content: Content | undefined;
  /**
   * A private field isn't an enumerable key, so copying the object's keys can't bring it into the
   * JSON.
   */
  readonly #contentType: JsonType<Content> | undefined;

  constructor(json?: unknown, target?: JsonTarget, contentType?: JsonType<Content>) {
    super();
    // Must come before `fromJson`, which needs the type to build the content.
    this.#contentType = contentType;
    if (json) this.fromJson(json, target);
  }

  override toJson(target?: JsonTarget): JsonRecord {
    // `links` and `content` are left out of the copy because they are written separately below.
    // Content that can't write itself becomes {}.
    return {
      ...copyToJson(this, {}, target, undefined, ["links", "content"]),
      _links: { ...this.links },
      content: isJsonCapable(this.content) ? this.content.toJson(target) : {},
    };
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const source = readRecord(json);
    for (const key of textKeys) this[key] = asText(source[key]);
    // A missing time gives 1970, not the current time that the field starts with.
    this.updated = readDateOrEpoch(source.updated);
    this.env = source.env;
    this.features = source.features;
    this.links = readLinks(source);
    // With a type, missing content still gives an entity, built from {}. Without one, the content
    // in the JSON is dropped and the field stays undefined.
    if (this.#contentType) this.content = new this.#contentType(source.content ?? {}, target);
    return this;
  }
}

export class HalCollection<Content = unknown> extends JsonObject implements Iterable<HalResource<Content>> {
  id = "";
  title = "";
  updated = new Date();
  links: JsonRecord = {};
  items: HalResource<Content>[] = [];
  readonly #contentType: JsonType<Content> | undefined;

  constructor(json?: unknown, _target?: JsonTarget, contentType?: JsonType<Content>) {
    super();
    this.#contentType = contentType;
    if (json) this.fromJson(json);
  }

  [Symbol.iterator](): Iterator<HalResource<Content>> {
    return this.items.values();
  }

  override toJson(target?: JsonTarget): JsonRecord {
    return {
      ...copyToJson(this, {}, target, ["id", "title", "updated"]),
      _links: { ...this.links },
      _embedded: { collection: this.items.map((item) => item.toJson(target)) },
    };
  }

  /**
   * Accepts both the HAL form that `toJson` writes and plain `links` and `items`. The items are
   * read as `RestService` JSON whatever target the caller passed.
   */
  override fromJson(json: unknown, _target?: JsonTarget): this {
    const source = readRecord(json);
    this.id = asText(source.id);
    this.title = asText(source.title);
    this.updated = readDateOrEpoch(source.updated);
    this.links = readLinks(source);
    this.items = readList(readRecord(source._embedded).collection ?? source.items).map(
      (item) => new HalResource(item, JsonTarget.RestService, this.#contentType),
    );
    return this;
  }
}

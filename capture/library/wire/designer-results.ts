/** What the designer and ingestion services answer. */
import { type JsonRecord, readRecord } from "#base/json";
import { asText, enumOf, type JsonTarget } from "../base/json.ts";
import { entity, nullableTexts, readDate, readEntities, texts } from "./entity.ts";
import { fromNameValues } from "./service-request.ts";

/**
 * Any falsy value, so 0 and "" as well as a missing one, gives null. `readDate` alone would turn 0
 * into 1970 and a missing value into an invalid date. Unreadable text still gives an invalid date
 * here, not null.
 */
const readDateOrNull = (value: unknown) => (value ? readDate(value) : null);

/** The description of one stored configuration item. */
export class ProfileItemInfo extends entity(() => ({
  name: "",
  lastUpdate: new Date(),
  ...texts("checksum", "description", "validationStatus", "validationErrorMessage"),
  ...nullableTexts("profileImageChecksum"),
  profileImageLastUpdate: new Date(),
})) {
  /**
   * Replaces the inherited reading. The constructor has already assigned the defaults, so
   * `takeAll` finds the field names among the object's own keys.
   */
  override fromJson(json: unknown, _target?: JsonTarget): this {
    const source = readRecord(json);
    // The dates are assigned last because `takeAll` has just copied them in raw form.
    return Object.assign(takeAll(this, source), {
      lastUpdate: readDate(source.lastUpdate),
      profileImageLastUpdate: readDate(source.profileImageLastUpdate),
    });
  }
}

/**
 * The service's key is `ItemInfo`, but the field, and so the written JSON, says `itemInfo`.
 */
export class ProfileConfiguration extends entity(() => ({
  itemInfo: new ProfileItemInfo(),
  ConfigurationValues: null as JsonRecord | null,
})) {
  override fromJson(json: unknown, target?: JsonTarget): this {
    const { ItemInfo, ConfigurationValues } = readRecord(json);
    // Without `ItemInfo` the constructor skips `fromJson`, and the defaults stay.
    this.itemInfo = new ProfileItemInfo(ItemInfo, target);
    // A list such as [{ name: "port", value: 22 }] becomes { port: 22 }, and an empty list becomes
    // {}. Anything but a list gives null.
    this.ConfigurationValues = Array.isArray(ConfigurationValues)
      ? fromNameValues(ConfigurationValues)
      : null;
    return this;
  }
}

/** A reference from one configuration item to another. */
export class ItemReferenceResult extends entity(() => ({
  ...nullableTexts("id"),
  ...texts("category", "itemName", "referencedCategory", "referencedItemName", "status", "errorMessage"),
})) {}

export class CompareConfigItemResult extends entity(() => ({
  ...nullableTexts("id"),
  ...texts("category", "configName"),
  dataDiffers: false,
  lastWriteUtc1: null as Date | null,
  lastWriteUtc2: null as Date | null,
})) {
  override fromJson(json: unknown, target?: JsonTarget): this {
    const { lastWriteUtc1, lastWriteUtc2 } = readRecord(json);
    // Runs before the two assignments below, so the dates read there are what the fields end up
    // with.
    super.fromJson(json, target);
    this.lastWriteUtc1 = readDateOrNull(lastWriteUtc1);
    this.lastWriteUtc2 = readDateOrNull(lastWriteUtc2);
    return this;
  }
}

export class CompareCategoryResult extends entity(() => ({
  ...nullableTexts("id"),
  category: "",
  compareConfigItemsResults: [] as CompareConfigItemResult[],
})) {
  override fromJson(json: unknown, target?: JsonTarget): this {
    super.fromJson(json, target);
    const items = readRecord(json).compareConfigItemsResults;
    // Replaces what the inherited reading left in this field with real entities, whose own
    // `fromJson` turns the write times into dates.
    this.compareConfigItemsResults = readEntities(items, CompareConfigItemResult, target);
    return this;
  }
}

export class CompareConfigurationResults extends entity(() => ({
  CompareCategoryItemsResult: [] as CompareCategoryResult[],
})) {
  /**
   * The top of a tree of three levels: each level builds the entities of the next through
   * `readEntities` and hands `target` down.
   */
  override fromJson(json: unknown, target?: JsonTarget): this {
    const categories = readRecord(json).CompareCategoryItemsResult;
    this.CompareCategoryItemsResult = readEntities(categories, CompareCategoryResult, target);
    return this;
  }
}

/**
 * "Unknown" has to stay a member of this and the next enumeration, because `memberOrUnknown` falls
 * back to that literal.
 */
export const IngestionEngineState = enumOf("Unknown", "Running", "Stopped", "Error");
export type IngestionEngineState = keyof typeof IngestionEngineState;

export const IngestionJobStatus = enumOf("Unknown", "Created", "Ready", "Running", "Stopped", "Error");
export type IngestionJobStatus = keyof typeof IngestionJobStatus;

export class IngestionEngineStatus extends entity(() => ({
  state: IngestionEngineState.Unknown as IngestionEngineState,
  lastUpdate: null as Date | null,
  ...nullableTexts("errorMessage"),
})) {
  /**
   * The time goes out as epoch milliseconds, which `readDate` accepts as a number when the JSON is
   * read again.
   */
  override toJson(target?: JsonTarget): JsonRecord {
    return { ...super.toJson(target), lastUpdate: this.lastUpdate?.getTime() ?? null };
  }

  /**
   * Sets all three fields itself. An empty error message becomes null, the same as a missing one.
   */
  override fromJson(json: unknown, _target?: JsonTarget): this {
    const { state, lastUpdate, errorMessage } = readRecord(json);
    this.state = memberOrUnknown(IngestionEngineState, state);
    this.lastUpdate = readDateOrNull(lastUpdate);
    this.errorMessage = asText(errorMessage) || null;
    return this;
  }
}

export class IngestionStatusResult extends entity(() => ({
  status: IngestionJobStatus.Unknown as IngestionJobStatus,
  engines: [] as IngestionEngineStatus[],
})) {
  /**
   * Wraps the fields in the `Status` block that `fromJson` unwraps.
   */
  override toJson(target?: JsonTarget): JsonRecord {
    return { Status: super.toJson(target) };
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    // Without a `Status` block the status becomes "Unknown" and the engine list is empty.
    const { status, engines } = readRecord(readRecord(json).Status);
    const { Ready, Created } = IngestionJobStatus;
    // "Ready" is folded into "Created", so an object read from JSON doesn't hold "Ready": {
    // status: "Ready" } is written back as { status: "Created" }.
    this.status = status === Ready ? Created : memberOrUnknown(IngestionJobStatus, status);
    this.engines = readEntities(engines, IngestionEngineStatus, target);
    return this;
  }
}

/**
 * The comparison is strict and regards case, so "running" or "?" gives "Unknown".
 */
const memberOrUnknown = <Member>(members: Record<string, Member>, value: unknown) =>
  Object.values(members).find((member) => member === value) ?? "Unknown";

/** Takes every field from `source`; one that it lacks loses its default. */
const takeAll = <Target extends object>(target: Target, source: JsonRecord): Target =>
  Object.assign(target, Object.fromEntries(Object.keys(target).map((key) => [key, source[key]])));

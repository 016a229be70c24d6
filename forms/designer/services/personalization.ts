/*
 * Keeps the designer's layout settings as one JSON object under a single storage key. Reads parse
 * the whole object anew, and setting one property reads it, rebuilds it and saves it whole, so
 * nothing is cached between calls.
 */
import { type JsonRecord, readRecord } from "#base/json";
import { withStorage } from "#base/storage";
import {
  getNestedProperty,
  isValidObject,
  isValidPropertyName,
  parseJsonFromString,
} from "#forms/definition";

const storageKey = "KZRDDesignerPersonalization";

/** The user's layout, shared by all designers of an origin. Where a page has no storage, nothing is remembered. */
export class Personalization {
  getPersonalization(): JsonRecord {
    return readRecord(parseJsonFromString(withStorage((storage) => storage.getItem(storageKey))));
  }

  /** The value at a dotted path such as "designer.mainWindow.formLocale". */
  getPersonalizationProperty(path: string): unknown {
    return getNestedProperty(this.getPersonalization(), path);
  }

  setPersonalizationProperty(path: string, value: unknown): void {
    const names = path.split(".");
    // One invalid name in the path drops the whole change.
    if (!names.every(isValidPropertyName)) return;
    // Copies each level on the way down and keeps its other members: setting "a.b" to 2 in {a: {c:
    // 1}} gives {a: {c: 1, b: 2}}.
    const withValue = (holder: unknown, [name, ...rest]: string[]): unknown =>
      name === undefined
        ? value
        : { ...readRecord(holder), [name]: withValue(readRecord(holder)[name], rest) };
    this.save(readRecord(withValue(this.getPersonalization(), names)));
  }

  save(personalization: JsonRecord | string): void {
    const value =
      typeof personalization === "string" ? parseJsonFromString(personalization) : personalization;
    if (isValidObject(value)) withStorage((storage) => storage.setItem(storageKey, JSON.stringify(value)));
  }

  remove(): void {
    withStorage((storage) => storage.removeItem(storageKey));
  }
}

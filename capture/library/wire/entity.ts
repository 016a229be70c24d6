/** What the service's flat entities are made of. */
import { readList } from "#base/json";
import { asText, JsonObject, type JsonTarget, type JsonType, parseDate } from "../base/json.ts";

/**
 * A base class with the given fields, which are its JSON keys in this order. Its constructor calls the subclass's
 * `fromJson`, so a subclass declares no fields of its own.
 */
export function entity<Fields extends object>(defaults: () => Fields): JsonType<JsonObject & Fields> {
  class Entity extends JsonObject {
    constructor(json?: unknown, target?: JsonTarget) {
      super();
      Object.assign(this, defaults());
      if (json) this.fromJson(json, target);
    }
  }
  return Entity as JsonType<JsonObject & Fields>;
}

/** Text fields that start empty. */
export const texts = <const Name extends string>(...names: Name[]) => fieldsOf<Name, string>(names, "");

/** Text fields that start as null. */
export const nullableTexts = <const Name extends string>(...names: Name[]) =>
  fieldsOf<Name, string | null>(names, null);

const fieldsOf = <Name extends string, Value>(names: Name[], value: Value) =>
  Object.fromEntries(names.map((name) => [name, value])) as Record<Name, Value>;

/** Anything but a list gives no entities. */
export const readEntities = <Entity>(list: unknown, Type: JsonType<Entity>, target?: JsonTarget): Entity[] =>
  readList(list).map((entry) => new Type(entry, target));

/** A time without a zone is local time. What is missing or unreadable gives an invalid date, written as null. */
export const readDate = (value: unknown): Date =>
  typeof value === "number" ? new Date(value) : parseDate(asText(value));

export const readDateOrEpoch = (value: unknown): Date => readDate(value || 0);

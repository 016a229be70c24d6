/*
 * Turns the untyped fields of a request body into attributes, indexes and required traits,
 * throwing an HTTP error at the first value that doesn't fit. Attributes take the longest path:
 * name and data type are checked first, then flags and counts, and the default value last, because
 * it is checked against the finished attribute. Entries get a random id unless, for indexes and
 * required traits, the caller passes one to keep.
 */
import { randomUUID } from "node:crypto";
import { asFields, type Fields, HttpError, malformed, optionalList, requireText } from "#sandbox/kernel";
import { DATA_TYPES, type DataType } from "#sandbox/services/filter";
import { type Attribute, attribute } from "../definitions/attribute.ts";
import type { IndexDefinition, RequiredTrait } from "../definitions/definition.ts";
import type { Definitions } from "../definitions/definitions.ts";
import { checkValue } from "../values.ts";

const NAME = /^[A-Za-z][A-Za-z0-9_]*$/;
const FLAGS = [
  "repeating",
  "required",
  "unique",
  "read_only",
  "searchable",
  "sortable",
  "localizable",
] as const;
const COUNTS = ["size", "precision", "scale"] as const;

export function readName(given: Fields, field = "name"): string {
  const name = given[field];
  if (typeof name === "string" && NAME.test(name)) return name;
  throw malformed(
    `${field} "${name ?? ""}" must begin with a letter and hold only A to Z, digits and underscores`,
  );
}

/** A text, or the fallback if it is missing. */
export function readText(given: Fields, field: string, missing: string): string {
  // Null counts as missing here, just like an absent field. Any other value goes through
  // requireText.
  return given[field] === undefined || given[field] === null ? missing : requireText(given, field);
}

/** Reads an attribute as a caller defines it. */
export function readAttribute(given: Fields): Attribute {
  const name = readName(given);
  if (!DATA_TYPES.includes(given.data_type as DataType)) {
    throw malformed(`The data_type of ${name} must be one of ${DATA_TYPES.join(", ")}`);
  }
  const details: Partial<Attribute> = {
    id: randomUUID(),
    display_name: readText(given, "display_name", name),
  };
  for (const flag of FLAGS) {
    // An absent or null flag becomes false and is written into the details, so it overrides the
    // defaults of attribute(), where searchable, for example, is true.
    const value = given[flag] ?? false;
    if (typeof value !== "boolean") throw malformed(`${flag} of ${name} must be true or false`);
    details[flag] = value;
  }
  for (const count of COUNTS) {
    const value = given[count] ?? 0;
    // Refuses strings such as "10" as well as 1.5 and -1. An absent count is stored as 0, which
    // for size means no bound, even for a string.
    if (typeof value !== "number" || !Number.isInteger(value) || value < 0)
      throw malformed(`${count} of ${name} must be a whole number`);
    details[count] = value;
  }
  if (typeof given.description === "string") details.description = given.description;
  if (typeof given.currency_code === "string" && given.currency_code)
    details.currency_code = given.currency_code;
  if (Array.isArray(given.validators)) details.validators = given.validators;
  const read = attribute(name, given.data_type as DataType, details);
  // A repeating attribute stores its default as a list: 5 becomes [5], while [1, 2] stays [1, 2]
  // because flat() undoes the extra nesting. Null stays null and isn't wrapped.
  const preset = given.default_value ?? null;
  // The default of a repeating attribute may be a single value.
  const value = read.repeating && preset !== null ? [preset].flat() : preset;
  return { ...read, default_value: checkValue(read, value) };
}

export function readAttributes(given: Fields): Attribute[] {
  const attributes = optionalList(given, "attributes").map((one) =>
    readAttribute(asFields(one, "An attribute")),
  );
  refuseDuplicates(attributes.map(({ name }) => name));
  return attributes;
}

export function readIndex(attributes: string[], given: Fields, id: string = randomUUID()): IndexDefinition {
  const name = readName(given);
  const columns = optionalList(given, "columns");
  // Columns are compared with the attribute names exactly. The test against undefined below also
  // refuses a null or empty column, which a plain truth test would let through.
  const unknown = columns.find((column) => !attributes.includes(column as string));
  if (!columns.length || unknown !== undefined) {
    throw malformed(
      `The columns of the index ${name} must be attributes${unknown ? `; ${unknown} is none` : ""}`,
    );
  }
  return { id, name, unique: given.unique === true, columns: columns as string[] };
}

export function readRequiredTrait(
  definitions: Definitions,
  given: Fields,
  id: string = randomUUID(),
): RequiredTrait {
  const instance = requireText(given, "instance_name");
  const trait = definitions.trait(requireText(given, "trait_name"));
  return {
    id,
    instance_name: instance,
    display_name: readText(given, "display_name", instance),
    trait_name: trait.id,
  };
}

export function refuseDuplicates(names: string[]): void {
  // Finds the first name that stands earlier in the list too: in a, b, a the last has index 2 but
  // indexOf gives 0, so it is refused. Case matters, so Size and size can stand together.
  const duplicate = names.find((name, index) => names.indexOf(name) !== index);
  if (duplicate)
    throw new HttpError(409, `The name ${duplicate} is used twice`, { errorCode: "NAME_EXISTS" });
}

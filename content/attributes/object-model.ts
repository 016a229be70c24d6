import { memberOf, readRecord, toPresentForm } from "#base/json";
import type { Attribute } from "./attribute.ts";
import { type FieldValue, isEmptyField, toField, toStored } from "./field-value.ts";

/** A trait instance of an object. */
export interface TraitEntry {
  definition: string;
  /** Tells instances of the same trait apart. */
  name: string;
  /** The type requires it. */
  noDelete: boolean;
  /** The service doesn't know it yet. */
  isNew: boolean;
}

/** A value of an object that can be edited. */
export interface ModelField {
  attribute: Attribute;
  /** Where the value lives, such as ["properties", "net_amount"]. */
  path: readonly string[];
  isNew: boolean;
  /** It can't be edited, and so has nothing to correct. */
  readOnly: boolean;
}

/**
 * The fields of an object by flat keys, which join their paths with "__". Names may hold "__" too, so a key is never
 * taken apart: its field knows the path.
 */
export type ObjectModel = ReadonlyMap<string, ModelField>;

export type FieldValues = Record<string, FieldValue>;

interface ObjectParts {
  /** What an object has besides its attributes, such as its name. */
  own: readonly Attribute[];
  attributes: readonly Attribute[];
  traits: readonly TraitEntry[];
  attributesOfTrait(definition: string): readonly Attribute[];
  isNew: boolean;
}

export function buildModel({ own, attributes, traits, attributesOfTrait, isNew }: ObjectParts): ObjectModel {
  const model = new Map<string, ModelField>();
  const add = (parents: readonly string[], attribute: Attribute, isNewField: boolean) => {
    const path = [...parents, attribute.name];
    let key = path.join("__");
    // A new object can still get another type, where the same name may stand for values of another kind.
    if (isNewField && parents.length > 0) key += `__${attribute.type}${attribute.repeating ? "_list" : ""}`;
    // The instance "c" of "a__b" and the instance "b__c" of "a" would share one.
    while (model.has(key)) key += "_";
    model.set(key, { attribute, path, isNew: isNewField, readOnly: attribute.readOnly && !isNewField });
  };
  for (const attribute of own) add([], attribute, isNew);
  for (const attribute of attributes) add(["properties"], attribute, isNew);
  for (const trait of traits) {
    const parents = ["traits", trait.definition, trait.name];
    for (const attribute of attributesOfTrait(trait.definition)) add(parents, attribute, trait.isNew);
  }
  return model;
}

/** What the fields hold before anything is edited: the values of the object, and defaults where it is new. */
export const storedValues = (model: ObjectModel, object: object): FieldValues =>
  Object.fromEntries([...model].map(([key, field]) => [key, storedValue(field, object)]));

function storedValue({ attribute, path, isNew }: ModelField, object: object): FieldValue {
  const stored = path.reduce<unknown>(memberOf, object);
  const value = toField(attribute, stored === undefined && isNew ? attribute.defaultValue : stored);
  // A switch shows "unset" as off. A new one starts as false, so that searches find what people saw.
  return isNew && value === null ? false : value;
}

/** Members of an object in the form that a request carries. */
export interface ObjectMembers {
  properties?: Record<string, unknown>;
  /** Trait definition, then instance. An instance that is null goes. */
  traits?: Record<string, Record<string, Record<string, unknown> | null>>;
  [own: string]: unknown;
}

interface Edits {
  model: ObjectModel;
  values: FieldValues;
  /** Keys of the fields that differ from what is stored. */
  changed: readonly string[];
  traits: readonly TraitEntry[];
  removedTraits: readonly TraitEntry[];
}

/** The request body: all values of new parts, and the changed values of the rest. */
export function editedMembers({ model, values, changed, traits, removedTraits }: Edits): ObjectMembers {
  const members: ObjectMembers = {};
  for (const { definition, name } of removedTraits) put(members, ["traits", definition, name], null);
  for (const { definition, name, isNew } of traits) if (isNew) put(members, ["traits", definition, name], {});
  for (const [key, { attribute, path, isNew }] of model) {
    const value = values[key] ?? null;
    // The service applies the default to an omitted attribute.
    const isSent = isNew ? !isEmptyField(value) || attribute.defaultValue !== null : changed.includes(key);
    if (isSent) put(members, path, toStored(attribute, value));
  }
  return members;
}

/** The values that an object has for the fields of a model, as they are stored. */
export function storedMembers(model: ObjectModel, object: object): ObjectMembers {
  const members: ObjectMembers = {};
  for (const { attribute, path } of model.values()) {
    const value = path.reduce<unknown>(memberOf, object);
    if (value !== undefined) put(members, path, toPresentForm(value, attribute.repeating));
  }
  return members;
}

/** Applies edits to members, attribute by attribute. */
export function mergeMembers(members: ObjectMembers, edits: ObjectMembers): ObjectMembers {
  const merged = structuredClone(members);
  const { properties = {}, traits = {}, ...own } = edits;
  for (const [name, value] of Object.entries(properties)) put(merged, ["properties", name], value);
  for (const [definition, instances] of Object.entries(traits))
    for (const [name, values] of Object.entries(instances))
      put(
        merged,
        ["traits", definition, name],
        values && { ...members.traits?.[definition]?.[name], ...values },
      );
  return { ...merged, ...own };
}

function put(target: Record<string, unknown>, [name = "", ...rest]: readonly string[], value: unknown): void {
  if (rest.length === 0) {
    target[name] = value;
    return;
  }
  const inner = readRecord(memberOf(target, name));
  target[name] = inner;
  put(inner, rest, value);
}

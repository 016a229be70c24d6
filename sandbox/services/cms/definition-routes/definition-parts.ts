/*
 * Describes the lists kept inside a definition (attributes, required traits and indexes) as Part
 * objects, one per kind of list. A Part reads its list from a definition, writes a changed list
 * into a copy of it, and makes an entry from request fields, with the entry being replaced passed
 * as before. The two attribute parts also have removed, which strips the attribute's values from
 * stored objects so that they match the changed definition.
 */
import type { Fields } from "#sandbox/kernel";
import { HttpError } from "#sandbox/kernel";
import type { Attribute } from "../definitions/attribute.ts";
import type {
  Definition,
  IndexDefinition,
  RequiredTrait,
  TraitDefinition,
  TypeDefinition,
} from "../definitions/definition.ts";
import type { Definitions } from "../definitions/definitions.ts";
import type { Values } from "../objects/content-object.ts";
import type { Subscription } from "../subscription.ts";
import { exists } from "./new-definition.ts";
import type { Part } from "./part-routes.ts";
import { readAttribute, readIndex, readRequiredTrait } from "./reading.ts";
import { attributeView } from "./views.ts";

/**
 * True for both values of latest, so a listing with this filter takes in older versions of an
 * object as well.
 */
export const ALL_VERSIONS = "latest eq true or latest eq false";

const attributePart = {
  path: "attributes",
  read: ({ attributes }: Definition) => attributes,
  nameOf: ({ name }: Attribute) => name,
};

export const typeAttributes: Part<TypeDefinition, Attribute> = {
  ...attributePart,
  write: (type, attributes) => ({ ...type, attributes }),
  list: (_, { id, attributes }) => attributes.map((attribute) => attributeView(attribute, id)),
  make({ definitions }, type, given, before) {
    const made = changedAttribute(given, before);
    // The search starts at the parent, so a replaced attribute doesn't collide with its own
    // earlier self in type.
    refuseInherited(definitions, type.parent, [made]);
    return made;
  },
  removed({ library }, { id }, { name }) {
    for (const object of library.listType(id, ALL_VERSIONS)) {
      // Objects that hold no value under this name aren't written again.
      if (name in object.properties) library.put({ ...object, properties: without(object.properties, name) });
    }
  },
};

export const traitAttributes: Part<TraitDefinition, Attribute> = {
  ...attributePart,
  write: (trait, attributes) => ({ ...trait, attributes }),
  // A trait's attribute occurs once per instance name, so its view carries the placeholder
  // <instance> where an object would have a name such as day.
  list: (_, { id, attributes }) =>
    attributes.map((attribute) => attributeView(attribute, `${id}.<instance>`)),
  make: (_, _trait, given, before) => changedAttribute(given, before),
  removed({ library }, { id }, { name }) {
    // A trait isn't tied to one type, so the search goes over cms_any and skips objects without
    // this trait.
    for (const object of library.listType("cms_any", ALL_VERSIONS)) {
      const instances = object.traits?.[id];
      if (!instances) continue;
      // The instances themselves stay, even when nothing is left in them: removing count turns {
      // day: { count: 3 } } into { day: {} }.
      const kept = Object.entries(instances).map(([instance, values]) => [instance, without(values, name)]);
      library.put({ ...object, traits: { ...object.traits, [id]: Object.fromEntries(kept) } });
    }
  },
};

export const requiredTraits: Part<TypeDefinition, RequiredTrait> = {
  path: "required-traits",
  read: ({ required_traits }) => required_traits,
  write: (type, required_traits) => ({ ...type, required_traits }),
  list: ({ definitions }, { id }) => definitions.requiredTraitsOf(id),
  make: ({ definitions }, _, given, before) => readRequiredTrait(definitions, given, before?.id),
  // The instance name is part of the name, so one trait can be told apart in two roles: hb_crew /
  // day and hb_crew / night.
  nameOf: ({ trait_name, instance_name }) => `${trait_name} / ${instance_name}`,
};

/**
 * Types and traits share this Part; the caller supplies columnsOf because the columns an index may
 * use depend on the kind of definition.
 */
export function indexes<D extends Definition>(
  columnsOf: (subscription: Subscription, definition: D) => string[],
): Part<D, IndexDefinition> {
  return {
    path: "index-definitions",
    read: ({ indexes }) => indexes,
    write: (definition, parts) => ({ ...definition, indexes: parts }),
    list: (_, { indexes }) => indexes,
    make: (subscription, definition, given, before) =>
      readIndex(columnsOf(subscription, definition), given, before?.id),
    nameOf: ({ name }) => name,
  };
}

/** An object has one value for each name. */
export function refuseInherited(
  definitions: Definitions,
  parent: string | null,
  attributes: readonly Attribute[],
): void {
  const names = attributes.map(({ name }) => name);
  // Without a parent nothing is inherited, so the check passes.
  const inherited = parent ? definitions.attributesOf(parent) : [];
  const duplicate = inherited.find(({ attribute }) => names.includes(attribute.name));
  if (duplicate) throw exists(`${duplicate.owner}.${duplicate.attribute.name}`);
}

/** An attribute's name and data type can't change, because stored values depend on them. */
function changedAttribute(given: Fields, before?: Attribute): Attribute {
  const made = readAttribute(given);
  if (!before) return made;
  if (made.name !== before.name || made.data_type !== before.data_type) {
    throw new HttpError(409, `The name and the data type of ${before.name} can't be changed`, {
      errorCode: "ATTRIBUTE_IN_USE",
    });
  }
  // Keeping the old id means that the attribute is still found at the address it had before the
  // change.
  return { ...made, id: before.id };
}

function without(values: Values, name: string): Values {
  // The rest pattern builds a new object, so values itself is untouched; a name that isn't in it
  // just gives a copy.
  const { [name]: _, ...others } = values;
  return others;
}

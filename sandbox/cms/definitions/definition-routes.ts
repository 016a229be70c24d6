/*
 * Answers the requests that list, create, change and delete the types and traits of a
 * subscription, together with their attributes, indexes and required traits. A route looks up the
 * caller's subscription, builds a new definition object, usually from the stored one and the body,
 * and puts it under its id; stored definitions aren't changed in place. Parts of a definition go
 * through `partRoutes`, which gets a shelf (how to find and store the definition) and a part (how
 * to read, make and replace its entries). Refusals are thrown, so in the routes written out here
 * the checks stand before the first write.
 */
import { type Answer, type Call, Refusal, type Route } from "#sandbox/kernel";
import { plainFields } from "../filter/index.ts";
import { jsonBody } from "../json-body.ts";
import { json, listAnswer } from "../list.ts";
import { isRecord, malformed } from "../objects/attributes.ts";
import type { Values } from "../objects/content-object.ts";
import { removeObjects } from "../objects/removal.ts";
import type { Subscription, Subscriptions } from "../subscription.ts";
import type { Attribute } from "./attribute.ts";
import type {
  Definition,
  IndexDefinition,
  RelationEnds,
  RequiredTrait,
  TraitDefinition,
  TypeDefinition,
} from "./definition.ts";
import { type Part, partRoutes, type Shelf } from "./parts.ts";
import {
  readAttribute,
  readAttributes,
  readIndex,
  readList,
  readName,
  readRequiredTrait,
  readText,
} from "./reading.ts";
import { attributeView, definitionView } from "./views.ts";

const TYPES = "/cms/type-definitions";
const TRAITS = "/cms/trait-definitions";
/**
 * The filter holds whichever value `latest` has, so it takes in older versions too. Removing an
 * attribute and deleting a type both have to reach those.
 */
const ALL_VERSIONS = "latest eq true or latest eq false";

const fields = plainFields<TypeDefinition & TraitDefinition>({
  id: "id",
  name: "string",
  display_name: "string",
  system_name: "string",
  category: "string",
  namespace: "string",
  parent: "string",
  description: "string",
  active: "boolean",
  create_time: "date",
  update_time: "date",
});

/**
 * Only these fields are taken over from the body of a relation type; see `relationEnds`.
 */
const RELATION_FIELDS: (keyof RelationEnds)[] = [
  "rel_source_type",
  "rel_source_name",
  "rel_source_display_name",
  "rel_target_type",
  "rel_target_name",
  "rel_target_display_name",
  "rel_cardinality",
  "rel_direction",
  "rel_integrity_type",
];

/**
 * Changes that go through this shelf are refused for the platform's own types, and they stamp the
 * user and the time of the update. Code that writes to `definitions.types` directly gets neither.
 */
const typeShelf: Shelf<TypeDefinition> = {
  path: TYPES,
  find: ({ definitions }, name) => definitions.type(name),
  put(subscription, type, userId) {
    if (type.namespace === "cms") {
      throw new Refusal(409, `${type.id} belongs to the platform and can't be changed`, {
        errorCode: "SYSTEM_TYPE",
      });
    }
    subscription.definitions.types.put(type.id, touched(type, userId));
  },
};

const traitShelf: Shelf<TraitDefinition> = {
  path: TRAITS,
  find: ({ definitions }, name) => definitions.trait(name),
  put: ({ definitions }, trait, userId) => definitions.traits.put(trait.id, touched(trait, userId)),
};

/** Types and traits: what objects can be and which attributes they have. */
export function definitionRoutes(subscriptions: Subscriptions): Route[] {
  return [
    {
      method: "GET",
      path: TYPES,
      answer(call) {
        const { query } = call;
        const [category, namespace] = [query.get("category"), query.get("namespace")];
        const types = [...subscriptions.of(call.caller).definitions.types.values()].filter(
          (type) => (!category || type.category === category) && (!namespace || type.namespace === namespace),
        );
        // One table of fields serves types and traits alike, which is why it is cast here and in
        // the list of traits.
        return listAnswer(call, types, fields as never, (type) => definitionView(type, isWhole(call)));
      },
    },
    {
      method: "POST",
      path: `${TYPES}/:category`,
      async answer(call) {
        const { category = "" } = call.params;
        const { definitions } = subscriptions.of(call.caller);
        const given = await readBody(call);
        // Without a parent in the body, the category decides: under the path `/document` the new
        // type extends `cms_document`.
        const parent = definitions.type(readText(given, "parent", `cms_${category}`));
        // A type must stay in the category of its parent, since the path promises that category.
        // The category `any` can't get types of its own.
        if (parent.category !== category || category === "any")
          throw malformed(`${parent.id} has no types of the category ${category}`);
        const type: TypeDefinition = {
          ...newDefinition(subscriptions, call, given),
          category,
          parent: parent.id,
          required_traits: readList(given.required_traits, "required_traits").map((trait) =>
            readRequiredTrait(definitions, trait),
          ),
          ...(category === "relation" && relationEnds(given)),
        };
        // The id is known only once the definition is built, so errors in the body are reported
        // before a name that is taken.
        if (definitions.types.get(type.id)) throw exists(type.id);
        definitions.types.put(type.id, type);
        return json(201, definitionView(type, true));
      },
    },
    {
      method: "GET",
      path: `${TYPES}/:name`,
      answer(call) {
        const { definitions } = subscriptions.of(call.caller);
        return json(200, definitionView(definitions.type(call.params.name as string), true));
      },
    },
    {
      method: "PUT",
      path: `${TYPES}/:name`,
      async answer(call) {
        const subscription = subscriptions.of(call.caller);
        const type = typeShelf.find(subscription, call.params.name as string);
        const given = await readBody(call);
        // The id and the system name stay as they were even if the name changes, so what refers to
        // the type by id still finds it. Relation fields that the body leaves out keep their
        // values, as the spread adds just those that were given.
        const changed = {
          ...type,
          ...names(given, type.description),
          ...(type.category === "relation" && relationEnds(given)),
        };
        typeShelf.put(subscription, changed, call.caller.userId);
        return json(200, definitionView(changed, true));
      },
    },
    {
      method: "PATCH",
      path: `${TYPES}/:name`,
      async answer(call) {
        const subscription = subscriptions.of(call.caller);
        const type = typeShelf.find(subscription, call.params.name as string);
        const changed = { ...type, acl_id: readAcl(subscription, await readBody(call)) };
        // This bypasses the shelf: a type of the namespace `cms` can get another ACL too, and
        // `updated_by` and `update_time` stay as they are.
        subscription.definitions.types.put(type.id, changed);
        return json(200, definitionView(changed, true));
      },
    },
    {
      method: "DELETE",
      path: `${TYPES}/:name`,
      answer: (call) => deleteType(subscriptions.of(call.caller), call),
    },
    {
      method: "GET",
      path: `${TYPES}/:name/attributes-all`,
      answer(call) {
        // Includes what the type inherits, so each attribute is shown with the definition that
        // owns it.
        const attributes = subscriptions.of(call.caller).definitions.attributesOf(call.params.name as string);
        const shown = attributes.map(({ owner, attribute }) => attributeView(attribute, owner));
        return listAnswer(
          call,
          shown,
          plainFields({ name: "string", display_name: "string", data_type: "string" }),
          (attribute) => attribute,
        );
      },
    },
    ...partRoutes(subscriptions, typeShelf, typeAttributes),
    ...partRoutes(subscriptions, typeShelf, requiredTraits),
    ...partRoutes(
      subscriptions,
      typeShelf,
      indexes((subscription, { id }) =>
        subscription.definitions.attributesOf(id).map(({ attribute }) => attribute.name),
      ),
    ),
    {
      method: "GET",
      path: TRAITS,
      answer(call) {
        const namespace = call.query.get("namespace");
        const traits = [...subscriptions.of(call.caller).definitions.traits.values()].filter(
          (trait) => !namespace || trait.namespace === namespace,
        );
        return listAnswer(call, traits, fields as never, (trait) => definitionView(trait, isWhole(call)));
      },
    },
    {
      method: "POST",
      path: TRAITS,
      async answer(call) {
        const { definitions } = subscriptions.of(call.caller);
        const given = await readBody(call);
        // A flag that is missing from the body counts as true.
        const trait: TraitDefinition = {
          ...newDefinition(subscriptions, call, given),
          active: given.active !== false,
          include_on_copy: given.include_on_copy !== false,
          include_on_version: given.include_on_version !== false,
        };
        if (definitions.traits.get(trait.id)) throw exists(trait.id);
        definitions.traits.put(trait.id, trait);
        return json(201, traitView(trait));
      },
    },
    {
      method: "GET",
      path: `${TRAITS}/:name`,
      answer: (call) =>
        json(200, traitView(traitShelf.find(subscriptions.of(call.caller), call.params.name as string))),
    },
    {
      method: "PATCH",
      path: `${TRAITS}/:name`,
      async answer(call) {
        const subscription = subscriptions.of(call.caller);
        const trait = traitShelf.find(subscription, call.params.name as string);
        const given = await readBody(call);
        // A body with an `acl_id` changes the ACL and nothing else; its other fields are ignored.
        // Without one, the body is a partial change of names, description and flags.
        const changed =
          given.acl_id === undefined
            ? changedTrait(trait, given)
            : { ...trait, acl_id: readAcl(subscription, given) };
        traitShelf.put(subscription, changed, call.caller.userId);
        return json(200, traitView(changed));
      },
    },
    {
      method: "DELETE",
      path: `${TRAITS}/:name`,
      answer(call) {
        const { definitions, library } = subscriptions.of(call.caller);
        const { id } = definitions.trait(call.params.name as string);
        // A trait can be held in two ways: a type requires it, or an object carries values for it.
        // Both are looked up before the deletion, and if both apply, the refusal names the type.
        const type = [...definitions.types.values()].find(({ required_traits }) =>
          required_traits.some(({ trait_name }) => trait_name === id),
        );
        const object = library.listType("cms_any", null, null).find(({ traits }) => traits?.[id]);
        if (type || object) throw inUse(id, type ? `the type ${type.id}` : `${object?.name}`);
        definitions.traits.delete(id);
        return { status: 204 };
      },
    },
    ...partRoutes(subscriptions, traitShelf, traitAttributes),
    ...partRoutes(
      subscriptions,
      traitShelf,
      indexes((_, { attributes }) => attributes.map(({ name }) => name)),
    ),
  ];
}

/**
 * What attributes of types and of traits have in common. The two parts below differ in where the
 * values are kept, and so in how they are shown and removed.
 */
const attributePart = {
  path: "attributes",
  read: ({ attributes }: Definition) => attributes,
  nameOf: ({ name }: Attribute) => name,
};

const typeAttributes: Part<TypeDefinition, Attribute> = {
  ...attributePart,
  write: (type, attributes) => ({ ...type, attributes }),
  list: (_, { id, attributes }) => attributes.map((attribute) => attributeView(attribute, id)),
  make({ definitions }, type, given, before) {
    const made = changedAttribute(given, before);
    // The parent's attributes include those it inherits itself, so a name that is in use further
    // up is refused as well. The refusal names the owner, as in `cms_document.title`. A type
    // without a parent has nothing to clash with.
    const inherited = type.parent ? definitions.attributesOf(type.parent) : [];
    const twin = inherited.find(({ attribute }) => attribute.name === made.name);
    if (twin) throw exists(`${twin.owner}.${made.name}`);
    return made;
  },
  removed({ library }, { id }, { name }) {
    // Once the attribute is gone, its values would remain in the objects without a definition, so
    // they are taken out, from older versions too. Objects without such a value aren't written.
    for (const object of library.listType(id, ALL_VERSIONS, null)) {
      if (name in object.properties) library.put({ ...object, properties: without(object.properties, name) });
    }
  },
};

const traitAttributes: Part<TraitDefinition, Attribute> = {
  ...attributePart,
  write: (trait, attributes) => ({ ...trait, attributes }),
  // Values of a trait are kept per instance, so the owner is shown with a placeholder for the
  // instance's name.
  list: (_, { id, attributes }) =>
    attributes.map((attribute) => attributeView(attribute, `${id}.<instance>`)),
  make: (_, _trait, given, before) => changedAttribute(given, before),
  removed({ library }, { id }, { name }) {
    // Any object may carry a trait, whatever its type, so the search starts at `cms_any`.
    for (const object of library.listType("cms_any", ALL_VERSIONS, null)) {
      const instances = object.traits?.[id];
      if (!instances) continue;
      // The values lie one level deeper than those of a type. If `x` is removed, `{ a: { x: 1, y:
      // 2 }, b: { x: 3 } }` becomes `{ a: { y: 2 }, b: {} }`; an instance that loses its last
      // value stays.
      const kept = Object.entries(instances).map(([instance, values]) => [instance, without(values, name)]);
      library.put({ ...object, traits: { ...object.traits, [id]: Object.fromEntries(kept) } });
    }
  },
};

const requiredTraits: Part<TypeDefinition, RequiredTrait> = {
  path: "required-traits",
  read: ({ required_traits }) => required_traits,
  write: (type, required_traits) => ({ ...type, required_traits }),
  list: ({ definitions }, { id }) => definitions.requiredTraitsOf(id),
  // The id of the entry that is being changed is handed on; for a new entry there is none.
  make: ({ definitions }, _, given, before) => readRequiredTrait(definitions, given, before?.id),
  nameOf: ({ trait_name, instance_name }) => `${trait_name} / ${instance_name}`,
};

/**
 * Makes the index part for types or traits. They differ in the columns an index may use: for a
 * type its own and inherited attributes, for a trait just its own. The columns are worked out anew
 * for each index, so attributes that were added in the meantime count.
 */
function indexes<D extends Definition>(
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

/** Values exist under an attribute's name and in its data type, so both stay. */
function changedAttribute(given: unknown, before?: Attribute): Attribute {
  const made = readAttribute(given);
  if (!before) return made;
  if (made.name !== before.name || made.data_type !== before.data_type) {
    throw new Refusal(409, `The name and the data type of ${before.name} can't be changed`, {
      errorCode: "ATTRIBUTE_IN_USE",
    });
  }
  // The id in the body, or one made while reading it, gives way to the old one, so the attribute
  // keeps its identity.
  return { ...made, id: before.id };
}

/**
 * Reads what types and traits have in common from a body. The caller adds its own fields, checks
 * that the id is free and stores the result; nothing is stored here.
 */
function newDefinition(
  subscriptions: Subscriptions,
  { caller }: Call,
  given: Record<string, unknown>,
): Definition {
  const subscription = subscriptions.of(caller);
  const name = readName(given);
  const namespace = subscription.definitions.namespaces.get(readText(given, "namespace", null));
  if (!namespace)
    throw new Refusal(404, `There is no namespace ${given.namespace}`, { errorCode: "NAMESPACE_NOT_FOUND" });
  if (namespace.name === "cms") throw malformed("The namespace cms belongs to the platform");
  // The namespace's prefix makes the id: with the prefix `acme`, the name `invoice` becomes
  // `acme_invoice`.
  const systemName = `${namespace.prefix}_${name}`;
  // Attributes are read before the indexes below, which are checked against their names.
  const attributes = readAttributes(given.attributes);
  const time = new Date().toISOString();
  return {
    id: systemName,
    system_name: systemName,
    name,
    display_name: readText(given, "display_name", name),
    namespace: namespace.name,
    description: typeof given.description === "string" ? given.description : null,
    attributes,
    indexes: readList(given.indexes, "indexes").map((index) =>
      readIndex(
        attributes.map((attribute) => attribute.name),
        index,
      ),
    ),
    acl_id: given.acl_id === undefined ? null : readAcl(subscription, given),
    created_by: caller.userId,
    create_time: time,
    owner: caller.userId,
    updated_by: caller.userId,
    update_time: time,
  };
}

/**
 * The checks run from the strictest to the one that can be waived: a platform type and a type that
 * others extend can't be deleted at all, while existing objects block it unless the query has
 * `force-delete-all-instances=true`, written exactly so.
 */
function deleteType(subscription: Subscription, { caller, params, query }: Call): Answer {
  const { definitions, library } = subscription;
  const type = definitions.type(params.name as string);
  if (type.namespace === "cms") throw inUse(type.id, "the platform");
  const heir = [...definitions.types.values()].find(({ parent }) => parent === type.id);
  if (heir) throw inUse(type.id, `the type ${heir.id}`);
  const objects = library.listType(type.id, ALL_VERSIONS, null);
  if (objects.length && query.get("force-delete-all-instances") !== "true") {
    throw inUse(type.id, `${objects.length} objects`);
  }
  // The objects go before their type, so that it can still be looked up while they are removed.
  removeObjects(subscription, caller, objects, false);
  definitions.types.delete(type.id);
  return { status: 204 };
}

/**
 * A missing description keeps the one passed in, whereas a missing display name falls back to the
 * name.
 */
function names(given: Record<string, unknown>, description: string | null) {
  const name = readName(given);
  return {
    name,
    display_name: readText(given, "display_name", name),
    description: typeof given.description === "string" ? given.description : description,
  };
}

function changedTrait(trait: TraitDefinition, given: Record<string, unknown>): TraitDefinition {
  const changed = {
    ...trait,
    ...names({ name: trait.name, display_name: trait.display_name, ...given }, trait.description),
  };
  for (const flag of ["active", "include_on_copy", "include_on_version"] as const) {
    // Missing and null both keep the old value. The type is checked here because the body may hold
    // anything.
    const value = given[flag] ?? trait[flag];
    if (typeof value !== "boolean") throw malformed(`${flag} must be true or false`);
    changed[flag] = value;
  }
  return changed;
}

/**
 * Fields that aren't strings are dropped without an error. For other categories the callers spread
 * `false`, which adds nothing.
 */
function relationEnds(given: Record<string, unknown>): Partial<RelationEnds> {
  const ends = RELATION_FIELDS.filter((field) => typeof given[field] === "string").map((field) => [
    field,
    given[field],
  ]);
  return Object.fromEntries(ends);
}

function readAcl({ acls }: Subscription, given: Record<string, unknown>): string {
  const id = readText(given, "acl_id", null);
  if (!acls.get(id)) throw new Refusal(404, `There is no ACL ${id}`, { errorCode: "ACL_NOT_FOUND" });
  return id;
}

async function readBody(call: Call): Promise<Record<string, unknown>> {
  const body = await jsonBody(call);
  // `jsonBody` turns an empty body into an empty object, so that isn't refused here.
  if (isRecord(body)) return body;
  throw malformed("The body must be an object");
}

function traitView(trait: TraitDefinition) {
  return definitionView(trait, true, `${trait.id}.<instance>`);
}

function touched<D extends Definition>(definition: D, userId: string): D {
  // Returns a copy; `created_by`, `create_time` and `owner` stay.
  return { ...definition, updated_by: userId, update_time: new Date().toISOString() };
}

function without(values: Values, name: string): Values {
  const { [name]: _, ...others } = values;
  return others;
}

function isWhole({ query }: Call): boolean {
  return query.get("expandAll") === "true";
}

/**
 * Returned, not thrown, so that `throw` stands at the call and the compiler sees that the code
 * ends there.
 */
function exists(name: string): Refusal {
  return new Refusal(409, `${name} exists already`, { errorCode: "NAME_EXISTS" });
}

function inUse(name: string, user: string): Refusal {
  return new Refusal(409, `${name} is in use by ${user}`, { errorCode: "DEFINITION_IN_USE" });
}

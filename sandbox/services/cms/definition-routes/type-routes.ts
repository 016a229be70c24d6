/*
 * Serves the routes that list, create, show, change and delete types, along with their inherited
 * attributes, their history and the part routes for attributes, required traits and indexes. A new
 * type is tied to a parent of the same category, and its attributes are checked against that
 * parent before it is stored. Changes store a copy of the type with new fields laid over it.
 * Deletion is the widest step, since it can take the type's objects and recycled objects along.
 */
import type { Answer, Call, Route } from "#sandbox/kernel";
import { asFields, bodyFields, type Fields, malformed, optionalList } from "#sandbox/kernel";
import { plainFields } from "#sandbox/services/filter";
import type { RelationEnds, TypeDefinition } from "../definitions/definition.ts";
import { impliedEvents } from "../history.ts";
import { json, listAnswer, pageAnswer } from "../list.ts";
import { removeContent, removeObjects } from "../objects/removal.ts";
import type { Subscription, Subscriptions } from "../subscription.ts";
import {
  ALL_VERSIONS,
  indexes,
  refuseInherited,
  requiredTraits,
  typeAttributes,
} from "./definition-parts.ts";
import { typeStore } from "./definition-stores.ts";
import { changedNames, exists, inUse, newDefinition, readAcl } from "./new-definition.ts";
import { partRoutes } from "./part-routes.ts";
import { readRequiredTrait, readText } from "./reading.ts";
import { attributeView, definitionFields, definitionView } from "./views.ts";

const { path: TYPES } = typeStore;

/**
 * The keys of RelationEnds exist only at compile time, so this list decides what is read from a
 * body. A field added to the interface is ignored until it stands here too.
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

/** Types: what objects can be and which attributes they have. */
export function typeRoutes(subscriptions: Subscriptions): Route[] {
  return [
    {
      method: "GET",
      path: TYPES,
      answer(call) {
        const { query } = call;
        const [category, namespace] = [query.get("category"), query.get("namespace")];
        // Both filters must match when both are given; a missing or empty one lets everything
        // through.
        const types = [...subscriptions.of(call.caller).definitions.types.values()].filter(
          (type) => (!category || type.category === category) && (!namespace || type.namespace === namespace),
        );
        return listAnswer(call, types, definitionFields, (type) =>
          definitionView(type, call.query.get("expandAll") === "true"),
        );
      },
    },
    {
      method: "POST",
      path: `${TYPES}/:category`,
      async answer(call) {
        const { category = "" } = call.params;
        const { definitions } = subscriptions.of(call.caller);
        const given = await bodyFields(call);
        // Without a parent the type extends the base type of its category: file gives cms_file. An
        // unknown category without a parent therefore ends in a 404 for a type that doesn't exist.
        const parent = definitions.type(readText(given, "parent", `cms_${category}`));
        // A file type can't extend cms_folder, since the categories differ. The second test is
        // needed because cms_any has the category any and would pass the first.
        if (parent.category !== category || category === "any")
          throw malformed(`${parent.id} has no types of the category ${category}`);
        const type: TypeDefinition = {
          ...newDefinition(subscriptions.of(call.caller), call, given),
          category,
          parent: parent.id,
          required_traits: optionalList(given, "required_traits").map((trait) =>
            readRequiredTrait(definitions, asFields(trait, "A required trait")),
          ),
          ...(category === "relation" && relationEnds(given)),
        };
        if (definitions.types.get(type.id)) throw exists(type.id);
        // Must come before the put, so that a refused type leaves nothing behind.
        refuseInherited(definitions, parent.id, type.attributes);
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
        const type = typeStore.find(subscription, call.params.name as string);
        const given = await bodyFields(call);
        // The old type comes first, so whatever the later spreads leave out keeps its value. A
        // relation end missing from the body is thus kept, and for other categories the spread of
        // false adds nothing.
        const changed = {
          ...type,
          ...changedNames(given, type.description),
          ...(type.category === "relation" && relationEnds(given)),
        };
        typeStore.put(subscription, changed, call.caller.userId);
        return json(200, definitionView(changed, true));
      },
    },
    {
      method: "PATCH",
      path: `${TYPES}/:name`,
      async answer(call) {
        const subscription = subscriptions.of(call.caller);
        const type = typeStore.find(subscription, call.params.name as string);
        const changed = { ...type, acl_id: readAcl(subscription, await bodyFields(call)) };
        // Stored straight in the collection, without a user id; the copy carries the type's former
        // updated_by and update_time.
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
        const attributes = subscriptions.of(call.caller).definitions.attributesOf(call.params.name as string);
        // Each attribute is shown with the type that defines it, not the one asked for, so an
        // inherited name keeps the search name cms_any.name_s under every subtype.
        const shown = attributes.map(({ owner, attribute }) => attributeView(attribute, owner));
        return listAnswer(
          call,
          shown,
          plainFields({ name: "string", display_name: "string", data_type: "string" }),
          (attribute) => attribute,
        );
      },
    },
    {
      method: "GET",
      path: `${TYPES}/:name/history`,
      answer(call) {
        const type = subscriptions.of(call.caller).definitions.type(call.params.name as string);
        // Events are derived from the type's own stamps: one if update_time equals create_time,
        // otherwise two. They come oldest first, so reversing puts the newest on top.
        return pageAnswer(call, impliedEvents(type, "type").reverse(), (event) => event);
      },
    },
    ...partRoutes(subscriptions, typeStore, typeAttributes),
    ...partRoutes(subscriptions, typeStore, requiredTraits),
    ...partRoutes(
      subscriptions,
      typeStore,
      indexes((subscription, { id }) =>
        subscription.definitions.attributesOf(id).map(({ attribute }) => attribute.name),
      ),
    ),
  ];
}

/**
 * Makes all refusals before the first removal, so a refused call changes nothing. The type itself
 * goes last and is still there if an earlier step throws.
 */
function deleteType(subscription: Subscription, { caller, params, query }: Call): Answer {
  const { definitions, library, bin } = subscription;
  const type = definitions.type(params.name as string);
  if (type.namespace === "cms") throw inUse(type.id, "the platform");
  // Looking at direct children is enough, because a more distant subtype implies a child. The
  // force option doesn't lift this refusal.
  const subtype = [...definitions.types.values()].find(({ parent }) => parent === type.id);
  if (subtype) throw inUse(type.id, `the type ${subtype.id}`);
  // Every version is fetched because all must be removed. Any version blocks an unforced deletion,
  // but the message counts only those marked latest.
  const objects = library.listType(type.id, ALL_VERSIONS);
  const recycled = bin.ofType(type.id);
  if (query.get("force-delete-all-instances") !== "true") {
    if (objects.length) throw inUse(type.id, `${objects.filter(({ latest }) => latest).length} objects`);
    if (recycled.length) throw inUse(type.id, "objects in the recycle bin");
  }
  // Reached with objects or recycled ones only if the query says exactly true; otherwise both
  // lists are empty and the removals have nothing to do.
  removeObjects(subscription, caller, objects, false);
  // Without their type they could not be restored.
  const gone = recycled.flatMap((one) => bin.tree(one));
  for (const object of gone) bin.remove(object);
  removeContent(subscription, gone);
  definitions.types.delete(type.id);
  return { status: 204 };
}

function relationEnds(given: Fields): Partial<RelationEnds> {
  // Anything but a string is skipped without an error: a rel_direction of 5 is dropped, while an
  // empty string is kept.
  const ends = RELATION_FIELDS.filter((field) => typeof given[field] === "string").map((field) => [
    field,
    given[field],
  ]);
  return Object.fromEntries(ends);
}

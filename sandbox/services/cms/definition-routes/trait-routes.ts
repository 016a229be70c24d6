/*
 * Serves the routes that list, create, show, change and delete traits, and adds the part routes
 * for their attributes and indexes. Each handler takes the definitions of the caller's own
 * subscription, and changes go in as new objects built from the old ones instead of edits in
 * place. A trait can be deleted only when no type requires it and no listed object carries it.
 */
import type { Route } from "#sandbox/kernel";
import { bodyFields, type Fields, malformed } from "#sandbox/kernel";
import type { TraitDefinition } from "../definitions/definition.ts";
import { json, listAnswer } from "../list.ts";
import type { Subscriptions } from "../subscription.ts";
import { indexes, traitAttributes } from "./definition-parts.ts";
import { traitStore } from "./definition-stores.ts";
import { changedNames, exists, inUse, newDefinition, readAcl } from "./new-definition.ts";
import { partRoutes } from "./part-routes.ts";
import { definitionFields, definitionView } from "./views.ts";

const { path: TRAITS } = traitStore;

/** Traits: sets of attributes that any object can carry, under names of instances. */
export function traitRoutes(subscriptions: Subscriptions): Route[] {
  return [
    {
      method: "GET",
      path: TRAITS,
      answer(call) {
        const namespace = call.query.get("namespace");
        // A missing or empty namespace in the query lets every trait through.
        const traits = [...subscriptions.of(call.caller).definitions.traits.values()].filter(
          (trait) => !namespace || trait.namespace === namespace,
        );
        return listAnswer(call, traits, definitionFields, (trait) =>
          definitionView(trait, call.query.get("expandAll") === "true"),
        );
      },
    },
    {
      method: "POST",
      path: TRAITS,
      async answer(call) {
        const { definitions } = subscriptions.of(call.caller);
        const given = await bodyFields(call);
        // The three switches are on unless the body holds exactly false, so null or a string
        // counts as true here, whereas a later change refuses a string.
        const trait: TraitDefinition = {
          ...newDefinition(subscriptions.of(call.caller), call, given),
          active: given.active !== false,
          include_on_copy: given.include_on_copy !== false,
          include_on_version: given.include_on_version !== false,
        };
        // The id is known only once the definition is built. No await stands between this check
        // and the put, so another request can't take the id in between.
        if (definitions.traits.get(trait.id)) throw exists(trait.id);
        definitions.traits.put(trait.id, trait);
        return json(201, traitView(trait));
      },
    },
    {
      method: "GET",
      path: `${TRAITS}/:name`,
      answer: (call) =>
        json(200, traitView(traitStore.find(subscriptions.of(call.caller), call.params.name as string))),
    },
    {
      method: "PATCH",
      path: `${TRAITS}/:name`,
      async answer(call) {
        const subscription = subscriptions.of(call.caller);
        const trait = traitStore.find(subscription, call.params.name as string);
        const given = await bodyFields(call);
        // A body with acl_id changes the ACL alone; names and switches sent along with it are
        // ignored.
        const changed =
          given.acl_id === undefined
            ? changedTrait(trait, given)
            : { ...trait, acl_id: readAcl(subscription, given) };
        traitStore.put(subscription, changed, call.caller.userId);
        return json(200, traitView(changed));
      },
    },
    {
      method: "DELETE",
      path: `${TRAITS}/:name`,
      answer(call) {
        const { definitions, library } = subscriptions.of(call.caller);
        const { id } = definitions.trait(call.params.name as string);
        // Types name the trait in their required_traits, while objects hold it as a key of their
        // traits. Both are searched, and a type found is reported before an object.
        const type = [...definitions.types.values()].find(({ required_traits }) =>
          required_traits.some(({ trait_name }) => trait_name === id),
        );
        const object = library.listType("cms_any").find(({ traits }) => traits?.[id]);
        if (type || object) throw inUse(id, type ? `the type ${type.id}` : `${object?.name}`);
        definitions.traits.delete(id);
        return { status: 204 };
      },
    },
    ...partRoutes(subscriptions, traitStore, traitAttributes),
    ...partRoutes(
      subscriptions,
      traitStore,
      indexes((_, { attributes }) => attributes.map(({ name }) => name)),
    ),
  ];
}

/**
 * Allows partial changes: the current names are laid under the given fields, so a body with only a
 * display_name keeps the name.
 */
function changedTrait(trait: TraitDefinition, given: Fields): TraitDefinition {
  const changed = {
    ...trait,
    ...changedNames({ name: trait.name, display_name: trait.display_name, ...given }, trait.description),
  };
  for (const flag of ["active", "include_on_copy", "include_on_version"] as const) {
    // A missing or null switch keeps its current value.
    const value = given[flag] ?? trait[flag];
    if (typeof value !== "boolean") throw malformed(`${flag} must be true or false`);
    changed[flag] = value;
  }
  return changed;
}

function traitView(trait: TraitDefinition) {
  // The placeholder becomes part of the search names: a string attribute color of the trait x_tag
  // gets x_tag.<instance>.color_s and x_tag.<instance>.color_txt_en_split.
  return definitionView(trait, true, `${trait.id}.<instance>`);
}

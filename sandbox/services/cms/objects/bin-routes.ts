/*
 * Serves the recycle bin, from which objects are listed, restored or removed for good, and a list
 * of the library's objects under retention or hold. Each handler first gets the caller's
 * subscription, whose bin or library it then works on. The lists take their filter and order here
 * and go to pageAnswer, since they need fields and defaults of their own. Restoring and removing
 * work on sets that the bin works out, such as all versions of a file or the contents of a folder.
 */
import type { Route } from "#sandbox/kernel";
import { type Fields, readFilter, sort } from "#sandbox/services/filter";
import { json, pageAnswer } from "../list.ts";
import { actor } from "../principals.ts";
import type { Subscription, Subscriptions } from "../subscription.ts";
import type { DeletedObject } from "./bin.ts";
import { objectFields } from "./object-fields.ts";
import { objectView } from "./object-view.ts";
import { removeContent, restoreObjects, subjectOf } from "./removal.ts";

/** The recycle bin, and the list of objects under retention or hold. */
export function binRoutes(subscriptions: Subscriptions): Route[] {
  return [
    {
      method: "GET",
      path: "/cms/deleted",
      answer(call) {
        const subscription = subscriptions.of(call.caller);
        const { definitions, bin } = subscription;
        const known = objectFields(definitions, definitions.withSubtypes("cms_any"), undefined);
        // Deleted objects answer to the fields of library objects plus delete_time, which only the
        // bin's records have.
        const fields: Fields<DeletedObject> = {
          find: (name) =>
            name === "delete_time"
              ? { dataType: "date", read: ({ delete_time }) => delete_time }
              : known.find(name),
        };
        const filter = call.query.get("filter");
        // An empty sortby counts as absent and gives the default as well: the latest deletion
        // first.
        const order = call.query.get("sortby") || "delete_time desc";
        const all = filter ? bin.list().filter(readFilter(filter, fields).test) : bin.list();
        return pageAnswer(call, sort(all, order, fields), (object) =>
          view(subscription, object, call.origin),
        );
      },
    },
    {
      method: "GET",
      path: "/cms/deleted/:id",
      answer({ caller, params, origin }) {
        const subscription = subscriptions.of(caller);
        return json(200, view(subscription, subscription.bin.get(params.id as string), origin));
      },
    },
    {
      method: "PUT",
      path: "/cms/deleted/:id/restore",
      answer({ caller, params, query, origin }) {
        const subscription = subscriptions.of(caller);
        const { bin, library, history } = subscription;
        const object = bin.get(params.id as string);
        const all = query.get("all-version") === "true" ? bin.versions(object) : [object];
        // A workspace is nothing without its folders, so it has no choice.
        const isWhole = query.get("recursive") === "true" || object.category === "case";
        // Restoring a folder recursively with two files inside brings back three objects, but the
        // loop below writes one event, for the folder. The set for history is gathered above,
        // before the restore changes the bin.
        restoreObjects(subscription, isWhole ? bin.tree(object) : all);
        for (const one of all)
          history.record(one, caller.userId, "restore_object", `${subjectOf(one)} was restored`);
        // Reads the object anew from the library, because the bin's record also carries deleted_by
        // and delete_time.
        return json(200, objectView(library, library.get(object.id), origin));
      },
    },
    {
      method: "DELETE",
      path: "/cms/deleted/:id",
      answer({ caller, params }) {
        const subscription = subscriptions.of(caller);
        const { bin } = subscription;
        // Collected in full before the loop, since the bin finds versions and contents by
        // searching the records that the loop removes. A file goes with all its deleted versions,
        // anything else with its contents at every depth.
        const gone = bin.wholeOf(bin.get(params.id as string));
        for (const object of gone) bin.remove(object);
        removeContent(subscription, gone);
        return { status: 204 };
      },
    },
    {
      method: "GET",
      path: "/cms/deleted/:id/all",
      answer(call) {
        const subscription = subscriptions.of(call.caller);
        const { bin } = subscription;
        return pageAnswer(call, bin.wholeOf(bin.get(call.params.id as string)), (object) =>
          view(subscription, object, call.origin),
        );
      },
    },
    {
      method: "GET",
      path: "/cms/retention",
      answer(call) {
        const { definitions, library, policies, holds } = subscriptions.of(call.caller);
        const fields = objectFields(definitions, definitions.withSubtypes("cms_any"), undefined);
        // Callers see the id as item_id in this list, so they filter and sort by that name; the
        // fields know it as id.
        const find = (name: string) => fields.find(name === "item_id" ? "id" : name);
        const filter = call.query.get("filter");
        const order = call.query.get("sortby") || "name asc";
        // An object may still name a policy or a hold that was deleted.
        const kept = library
          .listKept()
          .map((object) => ({
            ...object,
            policies: (object.policies ?? []).filter(({ id }) => policies.get(id)),
            holds: (object.holds ?? []).filter((id) => holds.get(id)),
          }))
          .filter((object) => object.policies.length + object.holds.length > 0);
        // Filters the copies made above, so a policy or hold that was deleted can't make an object
        // match.
        const found = filter ? kept.filter(readFilter(filter, { find }).test) : kept;
        return pageAnswer(call, sort(found, order, { find }), (object) => ({
          item_id: object.id,
          category: object.category,
          type: object.type,
          name: object.name,
          policies: object.policies?.map((policy) => ({
            ...policy,
            title: policies.get(policy.id)?.title,
            enabled: policies.get(policy.id)?.enabled,
          })),
          holds: object.holds?.map((id) => ({
            id,
            title: holds.get(id)?.title,
            enabled: holds.get(id)?.enabled,
          })),
        }));
      },
    },
  ];
}

/**
 * Takes the two deletion fields off, so that objectView gets a plain object, and adds them back
 * with the user id in deleted_by passed through actor.
 */
function view(
  { library }: Subscription,
  { deleted_by, delete_time, ...object }: DeletedObject,
  origin: string,
) {
  return { ...objectView(library, object, origin), deleted_by: actor(deleted_by), delete_time };
}

/*
 * Answers the requests that read objects: lists by type, a single object, and what lies in a
 * folder or a case. A path names an object by category, type and id, and `addressed` checks that
 * the three belong together before anything is shown. Lists then pass through `selection`, which
 * takes filter and order from the query, and `objectsAnswer`, which pages them.
 */
import { type Call, Refusal, type Route } from "#sandbox/kernel";
import { json, pageAnswer } from "../list.ts";
import type { Subscription, Subscriptions } from "../subscription.ts";
import type { ContentObject } from "./content-object.ts";
import { objectView } from "./object-view.ts";

export const OBJECT = "/cms/instances/:category/:type/:id";

export function readRoutes(subscriptions: Subscriptions): Route[] {
  return [
    {
      method: "GET",
      path: "/cms/instances/:category/:type",
      answer(call) {
        const { definitions, library } = subscriptions.of(call.caller);
        const { category = "", type = "" } = call.params;
        // The list is found by type alone, so the category in the path has to be compared
        // separately.
        if (definitions.type(type).category !== category) {
          throw new Refusal(404, `The category ${category} has no type ${type}`, {
            errorCode: "TYPE_NOT_FOUND",
          });
        }
        return objectsAnswer(call, library, library.listType(type, ...selection(call)));
      },
    },
    {
      method: "GET",
      path: OBJECT,
      answer(call) {
        const { library } = subscriptions.of(call.caller);
        const withNames = call.query.get("fetch-ancestor-names") === "true";
        return json(200, objectView(library, addressed(subscriptions, call), call.origin, withNames));
      },
    },
    {
      method: "GET",
      path: `${OBJECT}/items`,
      answer: (call) => childrenAnswer(subscriptions, call, "folder"),
    },
    {
      method: "GET",
      path: `${OBJECT}/case-node-instance-children`,
      answer: (call) => childrenAnswer(subscriptions, call, "case"),
    },
  ];
}

/** The object that a path names. Its type may be one that the object's own type extends. */
export function addressed(subscriptions: Subscriptions, { caller, params }: Call): ContentObject {
  const { definitions, library } = subscriptions.of(caller);
  const { category = "", type = "", id = "" } = params;
  const object = library.get(id);
  const isOfCategory = category === "any" || category === object.category;
  // With a lineage from the object's own type upward, an object of a type that extends
  // `cms_document` can be addressed under either name. The category `any` fits every object, but
  // the type must still be in the lineage.
  if (!isOfCategory || !definitions.lineage(object.type).some(({ id }) => id === type)) {
    throw new Refusal(404, `There is no ${category} ${id} of the type ${type}`, {
      errorCode: "OBJECT_NOT_FOUND",
    });
  }
  return object;
}

export function objectsAnswer(call: Call, library: Subscription["library"], objects: ContentObject[]) {
  const withNames = call.query.get("fetch-ancestor-names") === "true";
  return pageAnswer(call, objects, (object) => objectView(library, object, call.origin, withNames));
}

export function selection({ query }: Call): [filter: string | null, order: string | null] {
  // An empty parameter, as in `?filter=`, counts as missing. The order of the pair matters, since
  // callers spread it into the arguments of the library's list methods.
  return [query.get("filter") || null, query.get("sortby") || null];
}

function childrenAnswer(subscriptions: Subscriptions, call: Call, category: string) {
  const { library } = subscriptions.of(call.caller);
  const parent = addressed(subscriptions, call);
  // The object exists but can't hold such children, hence 400 and not 404.
  if (parent.category !== category) {
    throw new Refusal(400, `The ${parent.category} ${parent.name} is no ${category}`, {
      errorCode: "WRONG_CATEGORY",
    });
  }
  return objectsAnswer(call, library, library.listFolder(parent.id, ...selection(call)));
}

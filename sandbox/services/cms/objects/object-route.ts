import { type Answer, type Call, HttpError, type Route } from "#sandbox/kernel";
import type { Subscription, Subscriptions } from "../subscription.ts";
import type { ContentObject } from "./content-object.ts";

/** A call about one object. */
export interface ObjectCall extends Call {
  subscription: Subscription;
  object: ContentObject;
}

type ObjectHandler = (call: ObjectCall) => Answer | Promise<Answer>;

/** Makes routes below an object's address, such as "PUT /lock". */
export function objectRoutes(subscriptions: Subscriptions, answers: Record<string, ObjectHandler>): Route[] {
  return Object.entries(answers).map(([key, answer]) => {
    const [method, path = ""] = key.split(" ") as [Route["method"], string?];
    return {
      method,
      path: `/cms/instances/:category/:type/:id${path}`,
      answer(call) {
        const subscription = subscriptions.of(call.caller);
        return answer({ ...call, subscription, object: addressed(subscription, call) });
      },
    };
  });
}

/** The object that a path names. Its type may be one that the object's own type extends. */
function addressed({ definitions, library }: Subscription, { params }: Call): ContentObject {
  const { category = "", type = "", id = "" } = params;
  const object = library.get(id);
  const isOfCategory = category === "any" || category === object.category;
  if (!isOfCategory || !definitions.lineage(object.type).some(({ id }) => id === type)) {
    throw new HttpError(404, `There is no ${category} ${id} of the type ${type}`, {
      errorCode: "OBJECT_NOT_FOUND",
    });
  }
  return object;
}

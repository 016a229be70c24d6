/*
 * Serves what hangs on one content object: renditions, retention policies, holds, history events
 * and case roles. objectRoutes hands each handler a call that carries the object, its subscription
 * and the caller. A handler that changes the object checks its input first, builds a new list
 * beside the old one, and passes it to change, which stores it and writes the history entry.
 * Stored lists are thus replaced and not edited in place. The helpers at the end look things up
 * and refuse bad input before anything is stored.
 */
import {
  type Answer,
  asFields,
  bodyFields,
  type Collection,
  type Fields,
  HttpError,
  jsonBody,
  malformed,
  type Route,
  refuseUnknown,
  requireText,
} from "#sandbox/kernel";
import { plainFields } from "#sandbox/services/filter";
import type { HistoryEvent } from "../history.ts";
import { json, listAnswer } from "../list.ts";
import { findPerson } from "../principals.ts";
import type { Subscriptions } from "../subscription.ts";
import { changeTraits } from "./attributes.ts";
import type { AttachedPolicy, CaseRole, ContentObject, Rendition } from "./content-object.ts";
import { requireRemovable, requireUnlocked } from "./guards.ts";
import { type ObjectCall, objectRoutes } from "./object-route.ts";
import { removeContent } from "./removal.ts";
import { makeRendition } from "./renditions.ts";

const renditionFields = plainFields<Rendition>({
  id: "id",
  name: "string",
  blob_id: "id",
  mime_type: "string",
  rendition_type: "string",
  content_size: "bigint",
  source: "string",
});

const eventFields = plainFields<HistoryEvent>({
  action_name: "string",
  event_source: "string",
  event_status: "string",
  event_application: "string",
  event_user: "string",
  event_message: "string",
  event_time: "date",
});

/**
 * Fields that a caller may set on an event of its own. event_time is left out, so a body that
 * names it is refused; the service's clock sets it.
 */
const EVENT = [
  "action_name",
  "event_source",
  "event_status",
  "event_application",
  "event_user",
  "event_message",
];

/** An object's sub-resources: renditions, retention, history, and the roles of a case. */
export function attachmentRoutes(subscriptions: Subscriptions): Route[] {
  return objectRoutes(subscriptions, {
    "GET /contents": (call) =>
      listAnswer(call, call.object.renditions ?? [], renditionFields, (rendition) => rendition),
    async "POST /contents"(call) {
      if (call.object.category !== "file") throw malformed(`A ${call.object.category} has no renditions`);
      requireUnlocked(call.object, call.caller.userId);
      const rendition = makeRendition(call.subscription.files, await bodyFields(call));
      const renditions = [...(call.object.renditions ?? []), rendition];
      change(call, { renditions }, "add_rendition", `The ${rendition.rendition_type} rendition was added`);
      return json(201, rendition);
    },
    async "PATCH /contents/:rendition"(call) {
      const { object, subscription, caller } = call;
      const rendition = find(object.renditions, call.params.rendition, "rendition");
      requireUnlocked(object, caller.userId);
      const body = await bodyFields(call);
      refuseUnknown(body, ["name", "traits"]);
      const changed = {
        ...rendition,
        ...(body.name !== undefined && { name: requireText(body, "name") }),
        ...(body.traits !== undefined && {
          traits: changeTraits(subscription.definitions, rendition.traits ?? {}, body.traits),
        }),
      };
      // Compares by identity, which works because find returned an element of this very array.
      const renditions = object.renditions?.map((one) => (one === rendition ? changed : one));
      change(
        call,
        { renditions },
        "update_rendition",
        `The ${rendition.rendition_type} rendition was changed`,
      );
      return json(200, changed);
    },
    "DELETE /contents/:rendition"(call) {
      const { object, subscription, caller } = call;
      const rendition = find(object.renditions, call.params.rendition, "rendition");
      // The record of a publication is made anew when the document is published again.
      if (rendition.rendition_type === "viewer_rendition") requireUnlocked(object, caller.userId);
      else requireRemovable(subscription, [object], caller.userId);
      const renditions = object.renditions?.filter((one) => one !== rendition);
      change(
        call,
        { renditions },
        "delete_rendition",
        `The ${rendition.rendition_type} rendition was deleted`,
      );
      // Runs after the object was stored without the rendition, so this object doesn't list one
      // whose content is already gone. removeContent gets an object with just this rendition,
      // which limits the removal to it.
      removeContent(subscription, [{ renditions: [rendition] }]);
      return { status: 204 };
    },

    "GET /policies"(call) {
      const { policies } = call.subscription;
      // An id whose policy no longer exists yields an empty array, which flatMap drops. The
      // attachment is spread last, so its id and approval state win over fields of the same name
      // in the policy.
      const attached = (call.object.policies ?? []).flatMap((policy) => {
        const rule = policies.get(policy.id);
        return rule ? { ...rule, ...policy } : [];
      });
      return listAnswer(call, attached, plainFields({ id: "id", title: "string" }), (policy) => policy);
    },
    async "POST /policies"(call) {
      const policy = await named(call, call.subscription.policies, "retention policy");
      const attached = call.object.policies ?? [];
      refuseRepeat(
        attached.map(({ id }) => id),
        policy.retentionPolicyId,
      );
      // Retention starts unapproved: state review, with no date and no approver, until the
      // approver route changes it.
      const state: AttachedPolicy = {
        id: policy.retentionPolicyId,
        approved_state: "review",
        approved_date: null,
        approver: null,
      };
      change(call, { policies: [...attached, state] }, "add_policy", `The policy ${policy.title} was added`);
      // The answer joins the policy's definition with the state, but only the state was stored on
      // the object, so later edits of the definition show in the list.
      return json(201, { ...policy, ...state });
    },
    async "PUT /policies/:policy/approver"(call) {
      const attached = find(call.object.policies, call.params.policy, "retention policy");
      // readApproval returns all three approval fields, so a return to review also wipes an
      // earlier date and approver.
      const changed = { ...attached, ...readApproval(await bodyFields(call)) };
      const policies = call.object.policies?.map((one) => (one === attached ? changed : one));
      const message = `The policy ${titleOf(call.subscription.policies, attached.id)} is now in state ${changed.approved_state}`;
      change(call, { policies }, "update_policy", message);
      return json(201, changed);
    },
    "DELETE /policies/:policy"(call) {
      const attached = find(call.object.policies, call.params.policy, "retention policy");
      const policies = call.object.policies?.filter((one) => one !== attached);
      const title = titleOf(call.subscription.policies, attached.id);
      change(call, { policies }, "delete_policy", `The policy ${title} was removed`);
      return { status: 204 };
    },

    "GET /holds"(call) {
      const attached = (call.object.holds ?? []).flatMap((id) => {
        const hold = call.subscription.holds.get(id);
        return hold ? { id, ...hold } : [];
      });
      return listAnswer(call, attached, plainFields({ id: "id", title: "string" }), (hold) => hold);
    },
    async "POST /holds"(call) {
      const hold = await named(call, call.subscription.holds, "hold");
      const attached = call.object.holds ?? [];
      refuseRepeat(attached, hold.holdId);
      change(call, { holds: [...attached, hold.holdId] }, "add_hold", `The hold ${hold.title} was added`);
      return json(201, { id: hold.holdId, ...hold });
    },
    "DELETE /holds/:hold"(call) {
      const { hold = "" } = call.params;
      // Looks at the object's own list only, so a hold that the subscription has deleted can still
      // be taken off. Its title in the history is then its id.
      if (!call.object.holds?.includes(hold)) throw missing("hold", hold);
      const holds = call.object.holds.filter((id) => id !== hold);
      const title = titleOf(call.subscription.holds, hold);
      change(call, { holds }, "delete_hold", `The hold ${title} was removed`);
      return { status: 204 };
    },

    "GET /history": (call) =>
      listAnswer(call, call.subscription.history.of(call.object), eventFields, (event) => event),
    async "POST /history"(call) {
      const body = await bodyFields(call);
      refuseUnknown(body, [...EVENT, "additional_data"]);
      requireText(body, "action_name");
      // Later spreads win: the body replaces these defaults, and event_time is set after the body.
      // A body with just action_name becomes a USER event with status SUCCESS and the caller's
      // email.
      const given = {
        event_source: "USER",
        event_status: "SUCCESS",
        event_application: "",
        event_message: "",
        ...body,
      };
      const event = {
        event_user: call.caller.email,
        ...given,
        event_time: new Date().toISOString(),
      } as HistoryEvent;
      call.subscription.history.add(call.object, event);
      return json(201, event);
    },

    "GET /roles": ({ object }) => json(200, { _embedded: { "urn:jxo:roles": object.roles ?? [] } }),
    "POST /roles/:role/members": addMembers,
  });
}

/**
 * Stores changed fields of the object and records one history entry. The fields given replace the
 * stored ones whole, so callers must pass the complete new list, not just the added or changed
 * entry.
 */
function change(
  { object, subscription, caller }: ObjectCall,
  changes: Partial<ContentObject>,
  action: string,
  message: string,
): void {
  const { library } = subscription;
  // Retention is for all versions of a file: one that is added takes it over, so it also ends for all.
  const isRetention = "holds" in changes || "policies" in changes;
  // Adding a hold to a file with three versions puts three records, each with the same new list,
  // while history gets one entry, for the object that was called. Renditions and roles change on
  // that object alone.
  for (const one of isRetention ? library.versions(object) : [object]) library.put({ ...one, ...changes });
  subscription.history.record(object, caller.userId, action, message);
}

const titleOf = (all: Collection<{ title: string }>, id: string): string => all.get(id)?.title ?? id;

/**
 * An object without the list counts as one with an empty list and gives the 404. The element
 * itself is returned, not a copy; the routes rely on that when they replace it or filter it out by
 * identity.
 */
function find<T extends { id: string }>(all: T[] = [], id = "", kind: string): T {
  const found = all.find((one) => one.id === id);
  if (!found) throw missing(kind, id);
  return found;
}

async function named<T>(call: ObjectCall, all: Collection<T>, kind: string): Promise<T> {
  const body = await bodyFields(call);
  const id = requireText(body, "id");
  const found = all.get(id);
  if (!found) throw missing(kind, id);
  return found;
}

function refuseRepeat(attached: string[], id: string): void {
  if (attached.includes(id))
    throw new HttpError(409, `${id} is attached already`, { errorCode: "ALREADY_ATTACHED" });
}

/**
 * Gives the approval part of an attached policy. For review, a date and approver in the body are
 * dropped without an error; for approved, the date must parse and the approver must be a known
 * person, whose id is stored whatever text found them.
 */
function readApproval(body: Fields): Omit<AttachedPolicy, "id"> {
  const { approved_state, approved_date = null, approver = null } = body;
  const isApproved = approved_state === "approved";
  if (!isApproved && approved_state !== "review")
    throw malformed('approved_state must be "review" or "approved"');
  if (!isApproved) return { approved_state, approved_date: null, approver: null };
  if (typeof approved_date !== "string" || Number.isNaN(Date.parse(approved_date))) {
    throw malformed("approved_date must be the time of the approval");
  }
  const person = typeof approver === "string" ? findPerson(approver) : undefined;
  if (!person) throw malformed(`The approver ${String(approver)} is unknown`);
  return { approved_state, approved_date, approver: person.id };
}

async function addMembers(call: ObjectCall): Promise<Answer> {
  const { object, params } = call;
  const role = find(object.roles, params.role, "role");
  const body = await jsonBody(call);
  // Takes one member or a list of them. All are read before change runs, so one bad entry means
  // that none is added.
  const members = (Array.isArray(body) ? body : [body]).map((member) => {
    const fields = asFields(member, "A member");
    return { identity: requireText(fields, "identity"), identity_type: requireText(fields, "identity_type") };
  });
  const changed: CaseRole = { ...role, members: [...role.members, ...members] };
  const roles = object.roles?.map((one) => (one === role ? changed : one));
  change(call, { roles }, "update_role", `The role ${role.name} has new members`);
  return json(201, changed);
}

function missing(kind: string, id: string): HttpError {
  return new HttpError(404, `The object has no ${kind} ${id}`, { errorCode: "NOT_FOUND" });
}

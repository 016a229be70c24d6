/*
 * Answers the calls that list, create, read, change, lock, link and delete content objects. The
 * caller determines the subscription, whose library holds the objects. Calls below an object's
 * address pass through objectRoutes, which finds the object and checks its category and type
 * before a handler runs. Locks, links and ACLs are changed by storing a modified copy in the
 * library, while creation, other changes and removal are left to their own modules. Most answers
 * are built from objectView, for one object or for a page of them.
 */
import { randomUUID } from "node:crypto";
import {
  type Answer,
  bodyFields,
  type Call,
  HttpError,
  malformed,
  type Route,
  requireText,
} from "#sandbox/kernel";
import { json, pageAnswer } from "../list.ts";
import type { Subscription, Subscriptions } from "../subscription.ts";
import { changeObject } from "./change.ts";
import type { ContentObject } from "./content-object.ts";
import { createObject, createVersion } from "./creation.ts";
import { requireChangeable } from "./guards.ts";
import { isContainer } from "./library.ts";
import { type ObjectCall, objectRoutes } from "./object-route.ts";
import { objectView } from "./object-view.ts";
import { removeObjects, unlink } from "./removal.ts";

/** Objects themselves: finding, making, changing, locking and deleting them. */
export function contentRoutes(subscriptions: Subscriptions): Route[] {
  return [
    {
      method: "GET",
      path: "/cms/instances/:category/:type",
      answer(call) {
        const { definitions, library } = subscriptions.of(call.caller);
        const { category = "", type = "" } = call.params;
        // A known type under the wrong category is answered with 404, before any object is looked
        // up.
        if (definitions.type(type).category !== category) {
          throw new HttpError(404, `The category ${category} has no type ${type}`, {
            errorCode: "TYPE_NOT_FOUND",
          });
        }
        return list(call, library, library.listType(type, ...selection(call)));
      },
    },
    {
      method: "POST",
      path: "/cms/instances/:category/:type",
      async answer(call) {
        const subscription = subscriptions.of(call.caller);
        const { category = "", type = "" } = call.params;
        const object = createObject(subscription, call.caller, category, type, await bodyFields(call));
        return json(201, objectView(subscription.library, object, call.origin));
      },
    },
    ...objectRoutes(subscriptions, {
      GET: (call) => show(call, call.object),
      PATCH: async (call) =>
        show(call, changeObject(call.subscription, call.caller, call.object, await bodyFields(call))),
      /** Deletes or recycles one version. */
      DELETE: (call) => remove(call, [call.object]),
      "DELETE /all": (call) => remove(call, call.subscription.library.versions(call.object)),
      "GET /items": (call) => children(call, "folder"),
      "GET /case-node-instance-children": (call) => children(call, "case"),
      "DELETE /items"(call) {
        const { library } = call.subscription;
        const contents = library.children(container(call).id);
        // Objects that are only linked here live in another folder, so they lose the link and
        // stay. Those whose parent is this folder are deleted below. The loop runs over an array
        // of its own, which changes to the folder's index don't disturb.
        for (const linked of contents)
          if (linked.parent_folder_id !== call.object.id) unlink(library, linked, call.object.id);
        return remove(
          call,
          contents.filter(({ parent_folder_id }) => parent_folder_id === call.object.id),
        );
      },
      "GET /versions"(call) {
        const { library } = call.subscription;
        return list(call, library, library.listVersions(call.object, ...selection(call)));
      },
      "POST /nextVersion": async (call) =>
        show(call, createVersion(call.subscription, call.caller, call.object, await bodyFields(call)), 201),
      "PUT /lock"(call) {
        // Locking again by the same person passes this check and renews the lock time. A lock held
        // by someone else or an older version gives 409.
        requireChangeable(call.object, call.caller.userId);
        const lock = { lock_owner: call.caller.userId, lock_time: new Date().toISOString() };
        return update(call, { ...call.object, ...lock }, "lock_object", "The object was locked");
      },
      "DELETE /lock"(call) {
        // Both lock fields are left out of the copy, so the stored object has no trace of the
        // lock.
        const { lock_owner, lock_time, ...unlocked } = call.object;
        const { roles, userId } = call.caller;
        // Administrators release the locks of people who have left.
        const isAdministrator = roles.includes("application_admin");
        // For an administrator the lock's owner is passed as the user, so the owner is compared
        // with itself and the lock doesn't hinder. Without a lock this falls back to the caller's
        // id. Older versions are refused to administrators too.
        requireChangeable(call.object, (isAdministrator && lock_owner) || userId);
        return update(call, unlocked, "unlock_object", "The object was unlocked");
      },
      "POST /search-index": () => json(200, {}),
      "PUT /acl": assignAcl,
      "POST /links": addLink,
      "DELETE /links/:folder"(call) {
        const { object, params, subscription } = call;
        const folder = subscription.library.get(params.folder as string);
        // The folder's own id is compared, not the path's text, because the library also accepts
        // an alias for the root. The parent folder is no link, so naming it here gives 404.
        if (!object.linked_parent_folder_ids?.includes(folder.id)) {
          throw new HttpError(404, `${object.name} isn't linked to ${folder.name}`, {
            errorCode: "INS_LINK_NOT_FOUND",
          });
        }
        unlink(subscription.library, object, folder.id);
        return { status: 204 };
      },
    }),
  ];
}

function list(call: Call, library: Subscription["library"], objects: ContentObject[]): Answer {
  const withNames = call.query.get("fetch-ancestor-names") === "true";
  return pageAnswer(call, objects, (object) => objectView(library, object, call.origin, withNames));
}

function selection({ query }: Call): [filter: string | null, order: string | null] {
  // An empty parameter counts as absent. As an empty string, the order would get past the default
  // by name in listFolder.
  return [query.get("filter") || null, query.get("sortby") || null];
}

function show({ subscription, origin, query }: ObjectCall, object: ContentObject, status = 200): Answer {
  return json(
    status,
    objectView(subscription.library, object, origin, query.get("fetch-ancestor-names") === "true"),
  );
}

function children(call: ObjectCall, category: string): Answer {
  const { library } = call.subscription;
  // The category must match exactly: a case is refused under /items, and a folder under the case's
  // address.
  if (call.object.category !== category)
    throw malformed(`The ${call.object.category} ${call.object.name} is no ${category}`);
  return list(call, library, library.listFolder(call.object.id, ...selection(call)));
}

function container({ object }: ObjectCall): ContentObject {
  if (isContainer(object)) return object;
  throw malformed(`The ${object.category} ${object.name} can't hold objects`);
}

function remove({ subscription, caller, query }: ObjectCall, objects: ContentObject[]): Answer {
  // The whole list is checked before anything is removed, so a request that includes the root
  // deletes nothing.
  if (objects.some(({ id }) => id === subscription.library.rootId)) {
    throw new HttpError(409, "The root folder can't be deleted", { errorCode: "ROOT_FOLDER" });
  }
  removeObjects(subscription, caller, objects, query.get("recycle") === "true");
  return { status: 204 };
}

/**
 * Expects a changed copy with the same id. The library compares it with the stored state to take
 * it out of groups it has left, which wouldn't work if the stored object had been altered in
 * place.
 */
function update(call: ObjectCall, object: ContentObject, action: string, message: string): Answer {
  call.subscription.library.put(object);
  call.subscription.history.record(object, call.caller.userId, action, message);
  return show(call, object);
}

async function assignAcl(call: ObjectCall): Promise<Answer> {
  const { object, subscription, query } = call;
  const { library, acls } = subscription;
  const body = await bodyFields(call);
  const acl = acls.get(requireText(body, "id"));
  if (!acl) throw new HttpError(404, `There is no ACL ${String(body.id)}`, { errorCode: "ACL_NOT_FOUND" });
  // For an object that can't hold others, the recursive parameter has no effect.
  const isRecursive = query.get("recursive") === "true" && isContainer(object);
  // The tree is a finished array before the first object is stored. It starts with the container
  // and follows parent folders only, so objects that are merely linked into it keep their ACL.
  for (const one of isRecursive ? library.tree(object) : [object]) {
    // The addressed object always takes the new ACL. A descendant that has one keeps it unless
    // force is "true", while one without any receives the new one.
    const keepsItsOwn = one.id !== object.id && one.acl_id && query.get("force") !== "true";
    if (!keepsItsOwn) library.put({ ...one, acl_id: acl.id });
  }
  // The ACLs are already assigned at this point. An async recursive call differs only in getting a
  // random id instead of the ACL's.
  return json(200, { id: isRecursive && query.get("async") === "true" ? randomUUID() : acl.id });
}

async function addLink(call: ObjectCall): Promise<Answer> {
  const { object, subscription } = call;
  const { library } = subscription;
  const body = await bodyFields(call);
  const folder = library.get(requireText(body, "link"));
  if (!isContainer(folder)) throw malformed(`The ${folder.category} ${folder.name} can't hold objects`);
  const links = object.linked_parent_folder_ids ?? [];
  // The parent folder counts as well as the links, so an object can't appear twice in one folder.
  if (object.parent_folder_id === folder.id || links.includes(folder.id)) {
    throw new HttpError(412, `${object.name} is in ${folder.name} already`, {
      errorCode: "INS_LINK_ALREADY_LINKED",
    });
  }
  // A new object and a new array leave the stored state as it was, which the library still needs
  // when it updates its index.
  const linked = { ...object, linked_parent_folder_ids: [...links, folder.id] };
  library.put(linked);
  return show(call, linked, 201);
}

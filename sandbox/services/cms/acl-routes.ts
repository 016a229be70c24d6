/*
 * Serves access control lists and the permits that definitions grant. Permits in a request pass
 * through readPermit, which checks them and gives them their stored form: an identity plus, for
 * most types, a field with its readable name. When lists are read, show puts the present names of
 * groups in place of the stored ones. A list can be deleted only when no definition and no object,
 * in the library or the bin, refers to it. The grant routes for types and traits share one
 * function and differ only in path and collection.
 */
import { randomUUID } from "node:crypto";
import {
  asFields,
  bodyFields,
  type Call,
  type Caller,
  type Collection,
  type Fields,
  HttpError,
  malformed,
  optionalList,
  type Route,
  requireText,
} from "#sandbox/kernel";
import type { Directory } from "#sandbox/services/admin";
import { plainFields } from "#sandbox/services/filter";
import type { Acl, Permit } from "./acl.ts";
import { traitStore, typeStore } from "./definition-routes/definition-stores.ts";
import { inUse } from "./definition-routes/new-definition.ts";
import type { Definition, TraitDefinition, TypeDefinition } from "./definitions/definition.ts";
import type { Definitions } from "./definitions/definitions.ts";
import { json, listAnswer } from "./list.ts";
import { findPerson } from "./principals.ts";
import type { Subscription, Subscriptions } from "./subscription.ts";

const ALL = "/cms/permissions";

/** The additional field that names a permit's identity. */
const NAMES: Record<string, "email" | "role_name" | "group_name" | undefined> = {
  user: "email",
  role: "role_name",
  tenant_group: "group_name",
  subscription_group: "group_name",
  group: "group_name",
  role_alias: undefined,
  case_role: undefined,
};

/** Access control lists. The sandbox stores them but doesn't enforce them. */
export function aclRoutes(subscriptions: Subscriptions, directory: Directory): Route[] {
  // Binds the group lookup to the caller's tenant, so a group of another tenant isn't found by
  // name.
  const readPermits: PermitReader = (given, name, { tenantId }) =>
    optionalList(given, name).map((permit) =>
      readPermit(permit, (group) => directory.group(tenantId, group)?.name),
    );
  // A group may have been renamed since.
  const show = (acl: Acl, { tenantId }: Caller): Acl => ({
    ...acl,
    permits: acl.permits.map((permit) => {
      // Permits without a group name, such as those of users, are left alone. A group that the
      // directory no longer has keeps its stored name.
      const group = permit.group_name && directory.group(tenantId, permit.identity);
      return group ? { ...permit, group_name: group.name } : permit;
    }),
  });
  return [
    {
      method: "GET",
      path: ALL,
      answer: (call) =>
        listAnswer(
          call,
          subscriptions.of(call.caller).acls.values(),
          plainFields<Acl>({ id: "id", name: "string", description: "string", named: "boolean" }),
          (acl) => show(acl, call.caller),
        ),
    },
    {
      method: "GET",
      path: `${ALL}/:id`,
      answer: (call) => json(200, show(find(subscriptions.of(call.caller), call), call.caller)),
    },
    {
      method: "POST",
      path: ALL,
      async answer(call) {
        const given = await bodyFields(call);
        // A description that isn't text becomes null. Only an explicit false makes the list
        // unnamed, so leaving the field out gives a named one.
        const acl: Acl = {
          id: randomUUID(),
          name: requireText(given, "name"),
          description: typeof given.description === "string" ? given.description : null,
          named: given.named !== false,
          permits: readPermits(given, "permits", call.caller),
        };
        subscriptions.of(call.caller).acls.put(acl.id, acl);
        return json(201, acl);
      },
    },
    {
      method: "DELETE",
      path: `${ALL}/:id`,
      answer(call) {
        const subscription = subscriptions.of(call.caller);
        const { acls, definitions, library, bin } = subscription;
        // Answers 404 for an unknown id before the longer search for users begins.
        const { id, name } = find(subscription, call);
        const definition = [...definitions.types.values(), ...definitions.traits.values()].find(
          ({ acl_id }) => acl_id === id,
        );
        // Definitions are looked through first, and objects only when none was found. The bin
        // counts because a restored object would otherwise refer to a list that is gone.
        const user =
          definition?.id ?? [...library.all(), ...bin.all()].find(({ acl_id }) => acl_id === id)?.name;
        // Compared with undefined, so an object with an empty name still blocks the deletion.
        if (user !== undefined) throw inUse(name, user);
        acls.delete(id);
        return { status: 204 };
      },
    },
    grantRoute<TypeDefinition>(subscriptions, readPermits, typeStore.path, ({ types }) => types),
    grantRoute<TraitDefinition>(subscriptions, readPermits, traitStore.path, ({ traits }) => traits),
  ];
}

/**
 * The name is that of the field to read: "permits" for a new list, "grant" for a definition.
 */
type PermitReader = (given: Fields, name: string, caller: Caller) => Permit[];

/** Adds permits to a definition's own ACL, which is made when there is none. */
function grantRoute<D extends Definition>(
  subscriptions: Subscriptions,
  readPermits: PermitReader,
  path: string,
  recordsOf: (definitions: Definitions) => Collection<D>,
): Route {
  return {
    method: "PATCH",
    path: `${path}/:name/acl`,
    async answer(call) {
      const { definitions, acls } = subscriptions.of(call.caller);
      const { name = "" } = call.params;
      const records = recordsOf(definitions);
      const definition = records.get(name);
      if (!definition) throw new HttpError(404, `There is no definition ${name}`, { errorCode: "NOT_FOUND" });
      const given = await bodyFields(call);
      const permits = readPermits(given, "grant", call.caller);
      // Undefined when the definition has no list yet. The steps below then make one that bears
      // the definition's id as its name and is marked unnamed.
      const before = acls.get(definition.acl_id ?? "");
      // New permits follow the old ones and aren't merged, so a second grant to one identity adds
      // a second entry.
      const acl: Acl = {
        id: before?.id ?? randomUUID(),
        name: before?.name ?? definition.id,
        description: before?.description ?? null,
        named: before?.named ?? false,
        permits: [...(before?.permits ?? []), ...permits],
      };
      // The list is stored before the definition refers to it, so acl_id leads to a list that
      // exists.
      acls.put(acl.id, acl);
      records.put(definition.id, { ...definition, acl_id: acl.id });
      return json(200, acl);
    },
  };
}

function find({ acls }: Subscription, { params: { id = "" } }: Call): Acl {
  const acl = acls.get(id);
  if (!acl) throw new HttpError(404, `There is no ACL ${id}`, { errorCode: "ACL_NOT_FOUND" });
  return acl;
}

/**
 * Checks one permit and gives its stored form. It throws on the first fault, and since callers
 * store only after reading every permit, a bad one leaves nothing half saved.
 */
function readPermit(given: unknown, nameOfGroup: (id: string) => string | undefined): Permit {
  const fields = asFields(given, "A permit");
  const identity = requireText(fields, "identity");
  const type = requireText(fields, "identity_type");
  if (!(type in NAMES)) throw malformed(`identity_type must be one of ${Object.keys(NAMES).join(", ")}`);
  const permissions = optionalList(fields, "permissions");
  // An empty list is refused as well, so a stored permit grants at least one permission.
  if (!permissions.length || permissions.some((permission) => typeof permission !== "string")) {
    throw malformed(`The permissions of ${identity} must be a list of texts`);
  }
  // Only users must be known. Roles and groups are taken as given, even when the directory doesn't
  // have them.
  const person = type === "user" ? findPerson(identity) : undefined;
  if (type === "user" && !person) {
    throw new HttpError(400, `${identity} is unknown`, {
      errorCode: "UNKNOWN_IDENTITY",
      details: `Unknown identity: ${identity}`,
    });
  }
  const name = NAMES[type];
  // A person is stored by id, whichever way the request named them, with the email beside it. A
  // group g1 called Adjusters gets group_name "Adjusters", and an identity without a found name
  // stands for itself. For role_alias and case_role no name field is added.
  return {
    identity: person?.id ?? identity,
    identity_type: type,
    permissions: permissions as string[],
    ...(name && { [name]: person?.email ?? nameOfGroup(identity) ?? identity }),
  };
}

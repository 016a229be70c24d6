/*
 * Answers the HTTP calls that read and change users, groups and roles, building one set of routes
 * twice: for a tenant and for a subscription below it. A route first turns its path into a Scope,
 * through scopeOf for reading or changedScope for writing, and then asks the Directory for that
 * scope's data. Lists are filtered, then cut by page, and groups and roles are reduced by show
 * before they leave. Refusals are thrown as HttpError, so a route goes on only with a scope and a
 * target that exist.
 */
import { randomUUID } from "node:crypto";
import {
  type Call,
  HttpError,
  passesAsTyped,
  type Route,
  type ServiceFactory,
  withoutCase,
} from "#sandbox/kernel";
import { applications, partitions, subscriptions, tenants } from "#sandbox/tenant";
import { Directory, type Membership, type Scope } from "./directory.ts";
import { addMember, readMember, showMembers } from "./members.ts";
import { organizationRoutes } from "./organizations.ts";
import { page } from "./paging.ts";

const ROOT = "/admin/api/v1/organizations/:organization/tenants/:tenant";

/** Users, groups and roles of a tenant and of its subscriptions, with the shapes that the service has. */
export const administration: ServiceFactory = (store) => {
  const directory = new Directory(store);
  return {
    name: "admin",
    seed: () => directory.seed(),
    routes: [
      ...organizationRoutes,
      { method: "GET", path: `${ROOT}/partitions/:id`, answer: showPartition },
      ...[ROOT, `${ROOT}/apps/:application`].flatMap((root) => scopeRoutes(root, directory)),
    ],
  };
};

/** Each of these exists for the tenant and, below /apps, for a subscription. */
function scopeRoutes(root: string, directory: Directory): Route[] {
  // Looks only among memberships of this kind and exactly this scope, so a role's id under
  // /groups, or a tenant group's id under /apps, answers 404. Ids may be numbers while path
  // parameters are text, hence the String().
  function find(kind: Membership["kind"], call: Call): Membership {
    const found = directory.memberships(kind, scopeOf(call)).find(({ id }) => String(id) === call.params.id);
    if (!found) throw missing(`${kind} ${call.params.id}`);
    return found;
  }

  return [
    {
      method: "GET",
      path: root,
      answer(call) {
        const { tenantId, subscriptionId } = scopeOf(call);
        const tenant = tenants.find(({ id }) => id === tenantId);
        const application = applications.find(({ id }) => id === call.params.application);
        return {
          status: 200,
          body: subscriptionId
            ? { id: subscriptionId, tenantId, applicationId: application?.id, name: application?.name }
            : tenant,
        };
      },
    },
    {
      method: "GET",
      path: `${root}/users`,
      answer(call) {
        // Copies four fields, so title and status stay inside. Email and both names are joined by
        // blanks to let one search cover all three.
        const users = directory
          .people(scopeOf(call))
          .map(({ id, email, firstName, lastName }) => ({ id, email, firstName, lastName }))
          .filter((user) => matches(call, `${user.email} ${user.firstName} ${user.lastName}`));
        return { status: 200, body: { _embedded: { users: page(call, users) } } };
      },
    },
    {
      method: "DELETE",
      path: `${root}/users/:id`,
      answer(call) {
        const scope = changedScope(call);
        const { id = "" } = call.params;
        // removePerson ignores an unknown id, so the 404 must come from here. Below /apps, a
        // tenant user without this subscription counts as unknown too.
        if (!directory.people(scope).some((person) => person.id === id)) throw missing(`user ${id}`);
        directory.removePerson(scope, id);
        return { status: 204 };
      },
    },
    {
      method: "GET",
      path: `${root}/groups`,
      answer(call) {
        // Only the exact text "true" adds the groups of partitions. Filtering comes before paging,
        // so page numbers count the groups that match.
        const withPartitions = call.query.get("include-partition-groups") === "true";
        const groups = directory
          .memberships("group", scopeOf(call))
          .filter(({ partitionId }) => withPartitions || !partitionId)
          .filter(({ name }) => matches(call, name));
        return { status: 200, body: { _embedded: { groups: page(call, groups).map(show) } } };
      },
    },
    {
      method: "POST",
      path: `${root}/groups`,
      async answer(call) {
        const scope = changedScope(call);
        const siblings = directory.memberships("group", scope).filter(({ partitionId }) => !partitionId);
        // readGroup returns just name and description, so a body can't choose the id, the scope or
        // the members of the new group.
        const group: Membership = {
          ...scope,
          ...readGroup(await call.body(), siblings),
          id: scope.subscriptionId ? nextNumber(directory, scope) : randomUUID(),
          kind: "group",
          members: [],
        };
        directory.put(group);
        return { status: 201, body: show(group) };
      },
    },
    {
      method: "PUT",
      path: `${root}/groups/:id`,
      async answer(call) {
        const group = find("group", call);
        // Names must be unique within one partition, or among the groups without one. The group
        // itself is left out, so a change that keeps its name doesn't end in 409.
        const siblings = directory
          .memberships("group", changedScope(call))
          .filter(({ id, partitionId }) => id !== group.id && partitionId === group.partitionId);
        // Lays the new name and description over the old group; id, scope and members stay. A body
        // without a description replaces the old one with readGroup's default.
        const changed = { ...group, ...readGroup(await call.body(), siblings) };
        directory.put(changed);
        return { status: 200, body: show(changed) };
      },
    },
    {
      method: "DELETE",
      path: `${root}/groups/:id`,
      answer(call) {
        // Called only for its check: without it, every caller of the tenant could delete groups.
        changedScope(call);
        directory.removeGroup(find("group", call));
        return { status: 204 };
      },
    },
    {
      method: "GET",
      path: `${root}/groups/:id/members`,
      answer: (call) => ({ status: 200, body: page(call, showMembers(directory, find("group", call))) }),
    },
    {
      method: "POST",
      path: `${root}/groups/:id/members`,
      async answer(call) {
        const body = await call.body();
        addMember(directory, find("group", call), readMember(body, directory, changedScope(call)));
        return { status: 200, body };
      },
    },
    {
      method: "DELETE",
      path: `${root}/groups/:id/members`,
      async answer(call) {
        const body = await call.body();
        directory.removeMember(find("group", call), readMember(body, directory, changedScope(call)));
        return { status: 200, body };
      },
    },
    {
      method: "GET",
      path: `${root}/roles`,
      answer(call) {
        const roles = directory.memberships("role", scopeOf(call)).filter(({ name }) => matches(call, name));
        return { status: 200, body: { _embedded: { roles: page(call, roles).map(show) } } };
      },
    },
    {
      method: "GET",
      path: `${root}/roles/:id/members`,
      answer: (call) => ({
        status: 200,
        body: { items: page(call, showMembers(directory, find("role", call))) },
      }),
    },
    {
      method: "POST",
      path: `${root}/roles/:id/members`,
      async answer(call) {
        const scope = changedScope(call);
        // Reads the whole list before the first write, so an entry that makes readMember throw
        // leaves the role as it was.
        const added = listOf(await call.body()).map((one) => readMember(one, directory, scope));
        for (const member of added) addMember(directory, find("role", call), member);
        return { status: 204 };
      },
    },
    {
      method: "DELETE",
      path: `${root}/roles/:id/members`,
      async answer(call) {
        const scope = changedScope(call);
        const gone = listOf(await call.body()).map((one) => readMember(one, directory, scope));
        // Finds the role anew for each member, because removeMember stores a copy and leaves its
        // argument as it is. With one role read up front, holding A and B, removing A stores B
        // alone, and removing B would then store A again.
        for (const member of gone) directory.removeMember(find("role", call), member);
        return { status: 204 };
      },
    },
  ];
}

/** The tenant or subscription that a path names; only the caller's own tenant is open to a caller. */
function scopeOf({ params, caller }: Call): Scope {
  const tenant = tenants.find(({ id }) => id === params.tenant);
  // A tenant under the wrong organization counts as missing (404). One that exists but isn't the
  // caller's answers 403.
  if (!tenant || tenant.organizationId !== params.organization) throw missing(`tenant ${params.tenant}`);
  if (caller.tenantId !== tenant.id) {
    throw new HttpError(403, `You are not signed in to the tenant ${tenant.id}`, { errorCode: "FORBIDDEN" });
  }
  if (params.application === undefined) return { tenantId: tenant.id };
  // The path names an application, while memberships hang on the subscription, so tenant and
  // application together are resolved to its id.
  const subscription = subscriptions.find(
    ({ tenantId, applicationId }) => tenantId === tenant.id && applicationId === params.application,
  );
  if (!subscription) throw missing(`subscription to ${params.application}`);
  return { tenantId: tenant.id, subscriptionId: subscription.id };
}

/** The same for a change, which administrators alone may make. */
function changedScope(call: Call): Scope {
  const scope = scopeOf(call);
  const { roles, contractId } = call.caller;
  // A tenant_admin may change the tenant and each of its subscriptions. An application_admin
  // passes where the caller's contractId is the subscription in the path, so the role doesn't
  // reach the tenant's other subscriptions.
  const allowed =
    roles.includes("tenant_admin") ||
    (scope.subscriptionId === contractId && roles.includes("application_admin"));
  if (!allowed) {
    // Names the lesser role that would do for a subscription, although tenant_admin passes there
    // as well.
    const role = scope.subscriptionId ? "application_admin" : "tenant_admin";
    throw new HttpError(403, `This needs the role ${role}`, { errorCode: "FORBIDDEN" });
  }
  return scope;
}

function showPartition(call: Call) {
  const { tenantId } = scopeOf(call);
  const partition = partitions.find((one) => one.id === call.params.id && one.tenantId === tenantId);
  if (!partition) throw missing(`partition ${call.params.id}`);
  const { id, name, providerName } = partition;
  return { status: 200, body: { id, name, providerName } };
}

function show({ id, name, description, partitionId }: Membership) {
  return { id, name, description, partitionId };
}

function matches({ query }: Call, text: string): boolean {
  const sought = withoutCase(query.get("searchValue") ?? "");
  return passesAsTyped(text, (typed) => typed.includes(sought));
}

/**
 * Checks the shape (400) before the name's uniqueness (409). A name of blanks alone is refused,
 * but others are kept untrimmed and compared exactly, so "Night" and "night" can stand side by
 * side.
 */
function readGroup(body: unknown, siblings: Membership[]): { name: string; description: string } {
  const { name, description = "" } = body as Record<string, unknown>;
  if (typeof name !== "string" || !name.trim() || typeof description !== "string") {
    throw new HttpError(400, "A group needs a name", { errorCode: "INVALID_GROUP" });
  }
  if (siblings.some((other) => other.name === name)) {
    throw new HttpError(409, `There is already a group named ${name}`, { errorCode: "GROUP_EXISTS" });
  }
  return { name, description };
}

/**
 * One above the highest number in the scope, and at least 7001: no groups give 7001, while 7101
 * and 7104 give 7105.
 */
function nextNumber(directory: Directory, scope: Scope): number {
  const ids = directory.memberships("group", scope).map(({ id }) => Number(id));
  return Math.max(7000, ...ids) + 1;
}

/**
 * A single member outside a list is refused, not wrapped; an empty list passes.
 */
function listOf(body: unknown): unknown[] {
  if (Array.isArray(body)) return body;
  throw new HttpError(400, "A list of members is expected", { errorCode: "INVALID_MEMBER" });
}

/**
 * Returns the error for the caller to throw, so that TypeScript knows the value exists after the
 * check.
 */
function missing(what: string): HttpError {
  return new HttpError(404, `There is no ${what}`, { errorCode: "NOT_FOUND" });
}

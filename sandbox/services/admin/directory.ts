/*
 * Keeps users and memberships in two collections of the store, fills them with the sample data and
 * answers who belongs where. Users are stored per tenant and person, memberships under their own
 * id, with groups and roles of all tenants side by side. Changes put a new copy in place of the
 * old object, so a Membership that a caller holds is a snapshot and must be read again after a
 * write.
 */
import type { Collection, Store } from "#sandbox/kernel";
import {
  type Group,
  groups,
  members,
  type Person,
  people,
  roles,
  subscribers,
  subscriptions,
} from "#sandbox/tenant";

/** A tenant or, with `subscriptionId`, one of its subscriptions. */
export interface Scope {
  tenantId: string;
  subscriptionId?: string;
}

/**
 * Type and id count together. A role can't be a member, so nesting runs through groups alone.
 */
export interface MemberKey {
  type: "user" | "group";
  id: string;
}

/** A group or role with its members. */
export interface Membership extends Group {
  kind: "group" | "role";
  members: MemberKey[];
}

interface TenantUser {
  tenantId: string;
  subscriptionIds: string[];
  person: Person;
}

/** The users, groups and roles of each tenant. Shared by sign-in and administration. */
export class Directory {
  /**
   * Keyed by tenant and person id, as in "nordwind-dev/a.okafor", so one person can be a user of
   * several tenants with different subscriptions.
   */
  readonly #users: Collection<TenantUser>;
  readonly #memberships: Collection<Membership>;

  constructor(store: Store) {
    this.#users = store.collection("admin/users");
    this.#memberships = store.collection("admin/memberships");
  }

  seed(): void {
    // Several subscriptions may share a tenant; the Set seeds each tenant once.
    for (const tenantId of new Set(subscriptions.map((subscription) => subscription.tenantId))) {
      for (const person of people) this.#seedUser(tenantId, person);
    }
    for (const circle of groups) this.put({ ...circle, kind: "group", members: sampleMembers(circle) });
    for (const circle of roles) this.put({ ...circle, kind: "role", members: sampleMembers(circle) });
  }

  people({ tenantId, subscriptionId }: Scope): Person[] {
    return [...this.#users.values()]
      .filter((user) => user.tenantId === tenantId)
      .filter((user) => !subscriptionId || user.subscriptionIds.includes(subscriptionId))
      .map((user) => user.person);
  }

  /** Removes a person from a subscription, or from the tenant with all memberships. */
  removePerson({ tenantId, subscriptionId }: Scope, id: string): void {
    const key = `${tenantId}/${id}`;
    const user = this.#users.get(key);
    // With a subscription, the user stays and loses that one id, and the loop below clears only
    // that subscription's groups and roles. Without one, the record goes and the loop covers the
    // tenant and all its subscriptions.
    if (user && subscriptionId) {
      const subscriptionIds = user.subscriptionIds.filter((other) => other !== subscriptionId);
      this.#users.put(key, { ...user, subscriptionIds });
    } else {
      this.#users.delete(key);
    }
    for (const membership of [...this.#memberships.values()]) {
      if (membership.tenantId !== tenantId) continue;
      if (subscriptionId && membership.subscriptionId !== subscriptionId) continue;
      this.removeMember(membership, { type: "user", id });
    }
  }

  /** The groups or roles of exactly this scope: a subscription has its own beside those of its tenant. */
  memberships(kind: Membership["kind"], { tenantId, subscriptionId }: Scope): Membership[] {
    return [...this.#memberships.values()].filter(
      (one) => one.kind === kind && one.tenantId === tenantId && one.subscriptionId === subscriptionId,
    );
  }

  group(tenantId: string, id: string): Membership | undefined {
    const group = this.#memberships.get(id);
    // The lookup by id alone can hit a role or another tenant's group, so both are checked
    // afterwards.
    return group?.kind === "group" && group.tenantId === tenantId ? group : undefined;
  }

  put(membership: Membership): void {
    this.#memberships.put(String(membership.id), membership);
  }

  removeGroup({ id }: Membership): void {
    this.#memberships.delete(String(id));
    // Loops over an array copy, because removeMember writes to the same collection.
    for (const other of [...this.#memberships.values()]) {
      this.removeMember(other, { type: "group", id: String(id) });
    }
  }

  removeMember(membership: Membership, gone: MemberKey): void {
    const left = membership.members.filter((member) => !isSame(member, gone));
    // Writes only if someone was removed; a key that isn't a member is passed over without an
    // error.
    if (left.length < membership.members.length) this.put({ ...membership, members: left });
  }

  /** Every group and role of the tenant that a person has, also through groups in groups. */
  membershipsOf(tenantId: string, personId: string): Membership[] {
    const found = new Set<Membership>();
    const open: MemberKey[] = [{ type: "user", id: personId }];
    // The loop also visits keys pushed while it runs. For a user in group A, with A in B and B in
    // a role, it finds A, then B, then the role. `found` lets each membership in once, so groups
    // that contain each other don't loop forever.
    for (const key of open) {
      for (const membership of this.#memberships.values()) {
        if (membership.tenantId !== tenantId || found.has(membership)) continue;
        if (!membership.members.some((member) => isSame(member, key))) continue;
        found.add(membership);
        if (membership.kind === "group") open.push({ type: "group", id: String(membership.id) });
      }
    }
    return [...found];
  }

  #seedUser(tenantId: string, person: Person): void {
    const subscriptionIds = subscriptions
      .filter(({ id, tenantId: owner }) => owner === tenantId && subscribers[id]?.includes(person.id))
      .map(({ id }) => id);
    // The tenant of the first subscription gets every person, even without a subscription; other
    // tenants get only people subscribed to something there.
    const isHome = tenantId === subscriptions[0]?.tenantId;
    if (isHome || subscriptionIds.length) {
      this.#users.put(`${tenantId}/${person.id}`, { tenantId, subscriptionIds, person });
    }
  }
}

export function isSame(one: MemberKey, other: MemberKey): boolean {
  return one.type === other.type && one.id === other.id;
}

function sampleMembers({ id }: Group): MemberKey[] {
  // A group or role without an entry in `members` starts empty.
  const { people = [], groups = [] } = members[id] ?? {};
  return [
    ...people.map((person): MemberKey => ({ type: "user", id: person })),
    ...groups.map((group): MemberKey => ({ type: "group", id: String(group) })),
  ];
}

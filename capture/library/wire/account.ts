/** The users of the capture service, and what their roles allow. */
import { type JsonRecord, readList, readRecord } from "#base/json";
import { assignFromJson, asText, copyToJson, enumOf, type JsonTarget, withoutNulls } from "../base/json.ts";
import { entity, readEntities, texts } from "./entity.ts";
import { Env } from "./names.ts";

export const Role = enumOf(
  "AccountAdmin",
  "Developer",
  "Tester",
  "TestSupervisor",
  "ProdSupervisor",
  "ProdOperator",
);
export type Role = keyof typeof Role;

/**
 * Other names under which roles arrive. The lookup is exact in case, and two of the names lead to
 * `AccountAdmin`, so the checks below need to know only one.
 */
const rolesByServiceName = new Map<string, Role>([
  ["application_admin", Role.AccountAdmin],
  ["accountadmin", Role.AccountAdmin],
  ["ProductionSupervisor", Role.ProdSupervisor],
  ["ProductionOperator", Role.ProdOperator],
]);

/**
 * An environment without an entry is open to `AccountAdmin` alone.
 */
const rolesByEnv: Partial<Record<Env, Role[]>> = {
  [Env.Dev]: [Role.Developer],
  [Env.Test]: [Role.Tester, Role.TestSupervisor],
  [Env.Prod]: [Role.ProdSupervisor, Role.ProdOperator],
};

/** A name that is no `Role` is kept as it comes. */
const readRoles = (json: unknown): string[] =>
  readList(readRecord(json).roles)
    .map(asText)
    .map((name) => rolesByServiceName.get(name) ?? name);

/** The signed-in account. */
export class AccountInfo extends entity(() => ({
  ...texts("username", "email", "subscriptionId"),
  roles: [] as string[],
})) {
  /**
   * Tests this one role; `AccountAdmin` doesn't stand in for others here, as it does in
   * `hasAccessToEnv`.
   */
  hasRole(role: Role): boolean {
    return this.roles.includes(role);
  }

  /**
   * Translates the roles before the base class reads them, so "ProductionOperator" is found as
   * `ProdOperator`.
   */
  override fromJson(json: unknown, target?: JsonTarget): this {
    return super.fromJson({ ...readRecord(json), roles: readRoles(json) }, target);
  }
}

export class UserInfo extends entity(() => ({
  ...texts("firstName", "lastName", "email", "phone"),
  /** The user's id in the directory service. */
  qvdsUuid: "",
  isNewlyAdded: false,
  fullName: "",
  roles: [] as string[],
  ...texts("id", "groupId", "groupName", "groupDescription", "subscriptionId"),
})) {
  /**
   * A `Tester` gets into `Test` but not `Dev`; an `AccountAdmin` gets into each.
   */
  hasAccessToEnv(env: Env): boolean {
    return [Role.AccountAdmin, ...(rolesByEnv[env] ?? [])].some((role) => this.roles.includes(role));
  }

  override toJson(target?: JsonTarget): JsonRecord {
    return copyToJson(this, {}, target, undefined, ["isNewlyAdded", "fullName", "roles"]);
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    assignFromJson(withoutNulls(json), this, target, undefined, ["isNewlyAdded"]);
    // Runs after the assignment, so the translated names replace any that it copied.
    this.roles = readRoles(json);
    // A full name that came with the data wins. Otherwise it is built from the names assigned
    // above; `trim` drops the space when one of them is empty.
    this.fullName ||= `${this.firstName} ${this.lastName}`.trim();
    return this;
  }
}

export class UserInfoList extends entity(() => ({ users: [] as UserInfo[] })) {
  override toJson(target?: JsonTarget): JsonRecord {
    return { _embedded: { content: this.users.map((user) => user.toJson(target)) }, page: {} };
  }

  /** Takes the whole `subscriptionGroupList`, or else the active users of `content`. */
  override fromJson(json: unknown, target?: JsonTarget): this {
    const { content, subscriptionGroupList } = readRecord(readRecord(json)._embedded);
    // Looks at the raw JSON, because `UserInfo` has no status field. A user without a status is
    // dropped.
    const isActive = (user: unknown) => asText(readRecord(user).status).toLowerCase() === "active";
    if (Array.isArray(subscriptionGroupList))
      this.users = readEntities(subscriptionGroupList, UserInfo, target);
    else if (Array.isArray(content)) this.users = readEntities(content.filter(isActive), UserInfo, target);
    // With neither list in the answer, `users` stays as it was.
    return this;
  }
}

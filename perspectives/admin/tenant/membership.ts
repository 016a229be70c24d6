import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { mapResult, type Result } from "#base/result";
import { notify } from "#shell/context";
import {
  changeOnce,
  type Expected,
  expectJson,
  expectStatus,
  readAdminPages,
  removeOnce,
  request,
  serviceRequest,
} from "#shell/net";
import { entryPath, type Group, type Level, readGroup, readUser, type User } from "./directory.ts";

/** The body that adds a member or removes it. */
export type Member =
  (User & { type: "user"; name: "" }) | { id: Group["id"] | null; name: string; type: "group" };

/** A group or role, as the owner of members. */
export interface Owner {
  level: Level;
  resource: "groups" | "roles";
  group: Group;
}

interface MemberProtocol {
  list: Expected<unknown[]>;
  body(member: Member): unknown;
  /** The status that confirms an addition. */
  added: number;
}

const protocols: Record<Owner["resource"], MemberProtocol> = {
  groups: {
    list: { read: ({ data }) => (typeof data === "object" ? readList(data) : null) },
    body: (member) => member,
    added: 200,
  },
  roles: { list: expectJson(({ items }) => readList(items)), body: (member) => [member], added: 204 },
};

export const userMember = (user: JsonRecord): Member => ({ ...readUser(user), type: "user", name: "" });

export const groupMember = (name: string, group?: JsonRecord): Member => ({
  id: group ? readGroup(group).id : null,
  name,
  type: "group",
});

const readMember = (row: JsonRecord): Member =>
  row.type === "group" ? groupMember(readText(row.name), row) : userMember(row);

export const memberName = (member: Member): string => (member.type === "user" ? member.email : member.name);

const membersPath = ({ level, resource, group }: Owner): string =>
  `${entryPath(level, resource, group)}/members`;

/** All members. The caller reports a failure. */
export async function loadMembers(owner: Owner, signal?: AbortSignal): Promise<Result<Member[]>> {
  const members = await readAdminPages((paging) => {
    const call = serviceRequest("get", `${membersPath(owner)}?${paging}`, { signal, isAction: true });
    return request(call, protocols[owner.resource].list, { quiet: true });
  });
  return mapResult(members, (all) => all.map(readRecord).map(readMember));
}

const hasMember = async (owner: Owner, { id, type }: Member): Promise<Result<boolean>> =>
  mapResult(await loadMembers(owner), (members) =>
    members.some((member) => member.id === id && member.type === type),
  );

export async function addMember(owner: Owner, member: Member): Promise<boolean> {
  const { body, added } = protocols[owner.resource];
  const { ok } = await changeOnce({
    request: serviceRequest("post", membersPath(owner), { data: body(member), isAction: true }),
    expected: expectStatus(added),
    find: async () => mapResult(await hasMember(owner, member), (isThere) => isThere || null),
  });
  if (ok) notify("success", "Successfully added new member");
  return ok;
}

export async function removeMember(owner: Owner, member: Member): Promise<boolean> {
  const data = protocols[owner.resource].body(member);
  const { ok } = await removeOnce({
    request: serviceRequest("delete", membersPath(owner), { data, isAction: true }),
    expected: expectStatus(200, 204),
    isGone: async () => mapResult(await hasMember(owner, member), (isThere) => !isThere),
  });
  if (ok) notify("success", `Successfully deleted ${member.type} ${memberName(member)}`);
  return ok;
}

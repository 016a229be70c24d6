import { readList, readRecord, readText } from "#base/json";
import { mapResult, type Result } from "#base/result";
import { type Group, groupLabel, groupsPath, loadGroups } from "#content/acls";
import { pageList } from "#shell/context";
import { readAdminPages, request, serviceRequest } from "#shell/net";

/** The groups that can sign, under the names that the choice shows. */
export async function loadSignerGroups(): Promise<Group[]> {
  const known = pageList("libAppGroups")?.map(readRecord);
  if (!known) return (await loadGroups()).map((group) => ({ ...group, name: groupLabel(group) }));
  return known.map(({ id, name, type }) => ({
    id: readText(id),
    name: readText(name),
    type: type === "subscription" ? type : "tenant",
  }));
}

/** The e-mail addresses of a group's members. A member that is a group has none. */
export async function loadGroupMembers({ id, type }: Group): Promise<Result<string[]>> {
  const path = `${groupsPath(type)}/${encodeURIComponent(id)}/members`;
  const members = await readAdminPages((paging) =>
    request(serviceRequest("get", `${path}?${paging}`), {
      statuses: [200],
      read: ({ data }) => (Array.isArray(data) ? readList(data) : null),
    }),
  );
  return mapResult(members, (all) => all.flatMap((member) => readText(readRecord(member).email) || []));
}

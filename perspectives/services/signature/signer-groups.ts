import { readList, readRecord, readText } from "#base/json";
import type { Result } from "#base/result";
import { firstPage, type Group, groupLabel, groupsPath, loadGroups } from "#content/acls";
import { pageList } from "#shell/context";
import { request, serviceRequest } from "#shell/net";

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
export const loadGroupMembers = ({ id, type }: Group): Promise<Result<string[]>> =>
  request(serviceRequest("get", `${groupsPath(type)}/${encodeURIComponent(id)}/members?${firstPage}`), {
    statuses: [200],
    read: ({ data }) =>
      Array.isArray(data)
        ? readList(data).flatMap((member) => readText(readRecord(member).email) || [])
        : null,
  });

import { readList, readRecord, readText } from "#base/json";
import { dataOr } from "#base/result";
import { appContext } from "#shell/context";
import { type Expected, expectJson, readAdminPages, request, serviceRequest } from "#shell/net";

/*
 * Groups of the administration service: those of the tenant, or with `inApplication` those of the subscription.
 * Without access to that service nothing is found, and no failure is shown.
 */

export interface GroupMember {
  id: string;
  /** "user" or "group". */
  type: string;
  email: string;
}

/** The id of the group with exactly this name; "" if there is none. */
export async function findGroupIdByName(name: string, inApplication: boolean): Promise<string> {
  const expected = expectJson(({ _embedded }) => readList(readRecord(_embedded).groups), 200);
  const groups = await readGroupList(`?searchValue=${encodeURIComponent(name)}&`, inApplication, expected);
  return readText(groups.find((group) => group.name === name)?.id);
}

export async function getGroupMembers(groupId: string, inApplication: boolean): Promise<GroupMember[]> {
  const expected: Expected<unknown[]> = { statuses: [200], read: ({ data }) => readList(data) };
  const members = await readGroupList(`/${encodeURIComponent(groupId)}/members?`, inApplication, expected);
  return members.map(({ id, type, email }) => ({
    id: readText(id),
    type: readText(type),
    email: readText(email),
  }));
}

async function readGroupList(suffix: string, inApplication: boolean, expected: Expected<unknown[]>) {
  const { organizationId, tenantId, applicationId } = appContext();
  if (organizationId === "" || (inApplication && applicationId === "")) return [];
  const tenant = `/admin/api/v1/organizations/${organizationId}/tenants/${tenantId}`;
  const path = `${tenant}${inApplication ? `/apps/${applicationId}` : ""}/groups${suffix}`;
  const rows = await readAdminPages((paging) =>
    request(serviceRequest("get", path + paging), expected, { quiet: true }),
  );
  return dataOr(rows, []).map(readRecord);
}

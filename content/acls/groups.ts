import { readList, readRecord, readText } from "#base/json";
import { dataOr } from "#base/result";
import { appContext } from "#shell/context";
import { expectJson, readAdminPages, request, serviceRequest } from "#shell/net";

/** A group of the administration service. */
export interface Group {
  id: string;
  /** As the service has it. */
  name: string;
  type: "tenant" | "subscription";
}

/** The name with a mark for its type, as choices show it. */
export const groupLabel = ({ name, type }: Group): string => `${name} (${type === "tenant" ? "T" : "S"})`;

/** Where the administration service keeps the groups of a type. */
export function groupsPath(type: Group["type"]): string {
  const { organizationId, tenantId, applicationId } = appContext();
  const tenant = `/admin/api/v1/organizations/${organizationId}/tenants/${tenantId}`;
  return type === "tenant" ? `${tenant}/groups` : `${tenant}/apps/${applicationId}/groups`;
}

/** Why the developer can't list any groups, or "". */
export function findGroupsProblem(): string {
  const { admin, tenantAdmin, applicationAdmin } = appContext();
  if (!admin) return "The login settings name no organization.";
  return tenantAdmin || applicationAdmin
    ? ""
    : "Only administrators of the tenant or the subscription may list groups.";
}

/** The groups that the developer may list: those of the tenant, then those of the subscription. */
export async function loadGroups(): Promise<Group[]> {
  const { admin, tenantAdmin, applicationAdmin } = appContext();
  const lists = await Promise.all([
    admin && tenantAdmin ? loadTenantGroups() : [],
    admin && applicationAdmin ? loadSubscriptionGroups() : [],
  ]);
  return lists.flat();
}

const loadTenantGroups = () => readGroups("tenant", "include-partition-groups=true&");

const loadSubscriptionGroups = () => readGroups("subscription", "");

async function readGroups(type: Group["type"], query: string): Promise<Group[]> {
  const expected = expectJson(({ _embedded }) => readList(readRecord(_embedded).groups));
  const groups = await readAdminPages((paging) =>
    request(serviceRequest("get", `${groupsPath(type)}?${query}${paging}`), expected),
  );
  return dataOr(groups, [])
    .map(readRecord)
    .map(({ id, name }) => ({ id: readText(id), name: readText(name), type }));
}

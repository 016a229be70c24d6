import { readList, readRecord, readText } from "#base/json";
import { dataOr } from "#base/result";
import { pageList } from "#perspectives/process/services";
import { appContext } from "#shell/context";
import { expectJson, request, serviceRequest } from "#shell/net";
import { readTokenClaims } from "#shell/signin";

interface AclGroup {
  id: string;
  name: string;
  type: "instance";
}

/** The groups that access lists can name: those of the tenant, then those of the subscription. */
export async function loadAclGroups(): Promise<unknown[]> {
  const known = pageList("libAppGroups");
  if (known) return known;
  const { token, admin, tenantAdmin, applicationAdmin, organizationId, tenantId, applicationId } =
    appContext();
  const { tenant_id = "", contract_id = "" } = readTokenClaims(token);
  const tenant = `/admin/api/v1/organizations/${organizationId}/tenants/${tenantId}`;
  const page = "page=1&items-per-page=100";
  const lists = await Promise.all([
    admin && tenantAdmin
      ? readGroups(`${tenant}/groups?include-partition-groups=true&${page}`, tenant_id, "T")
      : [],
    admin && applicationAdmin
      ? readGroups(`${tenant}/apps/${applicationId}/groups?${page}`, contract_id, "S")
      : [],
  ]);
  return lists.flat();
}

async function readGroups(path: string, owner: string, mark: string): Promise<AclGroup[]> {
  const expected = expectJson(({ _embedded }) => readList(readRecord(_embedded).groups));
  return dataOr(await request(serviceRequest("get", path), expected), [])
    .map((group) => readText(readRecord(group).name))
    .map((name) => ({ id: `${name}@${owner}`, name: `${name} (${mark})`, type: "instance" }));
}

import { findGroupsProblem, groupLabel, loadGroups } from "#content/acls";
import { appContext, pageList } from "#shell/context";
import { readTokenClaims } from "#shell/signin";

/** The groups that access lists can name: those of the tenant, then those of the subscription. Throws if there can't be any. */
export async function loadAclGroups(): Promise<unknown[]> {
  const known = pageList("libAppGroups");
  if (known) return known;
  const problem = findGroupsProblem();
  if (problem) throw new Error(problem);
  const { tenant_id = "", contract_id = "" } = readTokenClaims(appContext().token);
  return (await loadGroups()).map((group) => ({
    id: `${group.name}@${group.type === "tenant" ? tenant_id : contract_id}`,
    name: groupLabel(group),
    type: "instance",
  }));
}

import { appContext, updateAppContext } from "#shell/context";
import { readLoginSettings } from "#shell/settings";
import { readTokenClaims } from "#shell/signin";
import { useStart } from "./start-store.ts";
import { readTokenEntries, type TokenEntry } from "./token-entries.ts";

/** Reads the developer's identity, groups and roles from the tokens. */
export function readIdentity(idToken: string): void {
  const { sub = "", uid, name, email = "", grp, role } = readTokenClaims(idToken);
  const userId = uid ?? sub;
  updateAppContext({ userId, userName: name ?? userId, email });
  readTokenGroups(grp);
  readTokenRoles(role);
}

function readTokenGroups(claim: unknown): void {
  const groups = entriesOf("groups", claim, readLoginSettings().partitionId);
  if (groups) useStart.setState({ groups });
}

function readTokenRoles(claim: unknown): void {
  const roles = entriesOf("roles", claim);
  if (!roles) return;
  useStart.setState({ roles });
  const has = (role: string) => roles.some(({ name }) => name === role);
  updateAppContext({ tenantAdmin: has("tenant_admin"), applicationAdmin: has("application_admin") });
}

function entriesOf(what: string, claim: unknown, partitionId?: string): TokenEntry[] | undefined {
  const { tenant_id, contract_id } = readTokenClaims(appContext().token);
  try {
    return readTokenEntries(claim, { tenantId: tenant_id, subscriptionId: contract_id, partitionId });
  } catch {
    console.log(`Cannot read the ${what} from the id token.`);
    return undefined;
  }
}

/** A group or role of the developer, as the sign-in named it. */
export interface TokenEntry {
  name: string;
  source: "Tenant" | "Subscription" | "Partition" | "Not found" | "N/A";
}

/** The ids that can follow a name. Partitions have groups, but no roles. */
export interface TokenSources {
  tenantId?: string;
  subscriptionId?: string;
  partitionId?: string;
}

/** Reads a claim such as `grp`, a list of texts of the form name@id. */
export function readTokenEntries(claim: unknown, sources: TokenSources): TokenEntry[] {
  if (!Array.isArray(claim)) throw new Error("The token has no such list.");
  return claim.map((entry) => {
    const text = (typeof entry === "string" ? entry : JSON.stringify(entry)).replace(/["\\]/g, "");
    const [name = "", id, ...more] = text.split("@");
    return { name, source: id === undefined || more.length > 0 ? "N/A" : sourceOf(id, sources) };
  });
}

function sourceOf(id: string, { tenantId, subscriptionId, partitionId }: TokenSources): TokenEntry["source"] {
  if (id === tenantId) return "Tenant";
  if (id === subscriptionId) return "Subscription";
  return partitionId && id === partitionId ? "Partition" : "Not found";
}

import type { TableProperties } from "./model.ts";

/** In menu order. A key is the `hitIndicator`, followed by "-" and the `collectOperator` if there is one. */
export const hitPolicies = [
  { key: "FIRST", label: "First", flag: "showFirstPolicy" },
  { key: "ANY", label: "Any", flag: "showAnyPolicy" },
  { key: "UNIQUE", label: "Unique", flag: "showUniquePolicy" },
  { key: "PRIORITY", label: "Priority", flag: "showPriorityPolicy" },
  { key: "RULE ORDER", label: "Rule Order", flag: "showRuleOrderPolicy" },
  { key: "OUTPUT ORDER", label: "Output Order", flag: "showOutputOrderPolicy" },
  { key: "COLLECT", label: "Collect", flag: "showCollectPolicy" },
  { key: "COLLECT-SUM", label: "Collect (Sum)", flag: "showCollectSumPolicy" },
  { key: "COLLECT-MIN", label: "Collect (Min)", flag: "showCollectMinPolicy" },
  { key: "COLLECT-MAX", label: "Collect (Max)", flag: "showCollectMaxPolicy" },
  { key: "COLLECT-COUNT", label: "Collect (Count)", flag: "showCollectCountPolicy" },
] as const;

export type HitPolicy = (typeof hitPolicies)[number];

/** Empty for a table without a hit policy. */
export const hitPolicyKey = ({ hitIndicator, collectOperator }: TableProperties): string =>
  hitIndicator === "COLLECT" && collectOperator
    ? `COLLECT-${String(collectOperator).toUpperCase()}`
    : hitIndicator || "";

export function setHitPolicy(properties: TableProperties, { key }: HitPolicy): void {
  const [hitIndicator = "", collectOperator] = key.split("-");
  Object.assign(properties, { hitIndicator, collectOperator });
}

/** Gives a table without a hit policy the first one offered, and stores a known policy in its standard form. */
export function normalizeHitPolicy(properties: TableProperties, offered: readonly HitPolicy[]): void {
  const key = hitPolicyKey(properties);
  const policy = key === "" ? offered[0] : hitPolicies.find((candidate) => candidate.key === key);
  if (policy) setHitPolicy(properties, policy);
}

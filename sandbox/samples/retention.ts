/*
 * Fills the store with sample retention policies and holds for the main subscription. Both lists
 * are built once, when the module loads, so their dates count back from that moment and not from
 * the call that stores them. Policies and holds start from the same neutral fields and override
 * what differs.
 */
import type { Store } from "#sandbox/kernel";
import { type Hold, holdsIn, policiesIn, type RetentionPolicy } from "#sandbox/services/retention";
import { mainSubscription } from "#sandbox/tenant";

/**
 * Spread first in each policy and hold, so that the fields after it win. A spread placed later
 * would reset them to null.
 */
const rule = {
  mandate: null,
  scopeNotes: null,
  enabled: true,
  disabledDate: null,
  suspendDate: null,
  suspendComment: null,
};

const samplePolicies: RetentionPolicy[] = [
  {
    ...rule,
    retentionPolicyId: "rp-claims",
    title: "Closed claims",
    description: "Keeps the papers of a claim after its settlement",
    mandate: "Insurance supervision act",
    scopeNotes: "Motor, property, liability and travel",
    delayEnforcement: 30,
    phases: [
      {
        baseDate: ["TYPE:nw_claim_document:properties.received"],
        searchRules: [search("nw_claim_document", "properties.claim_number")],
      },
    ],
  },
  {
    ...rule,
    retentionPolicyId: "rp-invoices",
    title: "Supplier invoices",
    description: "Accounting records",
    mandate: "Commercial code",
    delayEnforcement: 0,
    phases: [{ baseDate: ["TYPE:nw_invoice:properties.due"], taggingAttribute: "properties.invoice_number" }],
  },
  {
    ...rule,
    retentionPolicyId: "rp-policies",
    title: "Insurance policies, end of contract",
    description: "Starts when the policy ends",
    delayEnforcement: 90,
    phases: [
      { eventRule: "properties.ends", triggerCategory: "file", triggerType: "nw_policy" },
      { baseDate: ["update_time"] },
    ],
  },
  {
    ...rule,
    retentionPolicyId: "rp-inbox",
    title: "Unsorted letters",
    description: "Replaced by the sorting workflow",
    enabled: false,
    disabledDate: daysAgo(120),
    delayEnforcement: 0,
    phases: [{ baseDate: ["create_time"] }],
  },
];

const reasons = ["Lawsuit", "Audit", "Police inquiry", "Tax inspection", "Ombudsman complaint"];
const names = ["Albers", "Brandt", "Claassen", "Nordring", "O'Brien", "Petersen"];

/**
 * The title takes its words modulo 5 and modulo 6, so it would repeat only after 30 holds, and
 * there are 26. Index 4 gives hold-05, "Ombudsman complaint O'Brien", the suspended one. Indexes
 * 6, 13 and 20 are disabled; for the others, spreading false adds nothing.
 */
const sampleHolds: Hold[] = Array.from({ length: 26 }, (_, index) => ({
  ...rule,
  holdId: `hold-${String(index + 1).padStart(2, "0")}`,
  title: `${reasons[index % 5]} ${names[index % 6]}`,
  description: index % 3 ? null : "Keep everything until legal releases it",
  mandate: index % 4 ? null : "Code of civil procedure",
  enabled: index % 7 !== 6,
  ...(index % 7 === 6 && { disabledDate: daysAgo(60) }),
  ...(index === 4 && { suspendDate: daysAgo(20), suspendComment: "The parties negotiate" }),
  holdType: "HOLD",
}));

/**
 * Has to stay a function declaration, as does search: the lists above call them while the module
 * loads, before a const down here would have its value. A day counts as 24 hours, whatever the
 * local clock does.
 */
export function daysAgo(days: number): string {
  return new Date(Date.now() - days * 24 * 60 * 60 * 1000).toISOString();
}

function search(type: string, attribute: string) {
  return { actionType: "SEARCH", category: "file", type, attribute };
}

export function writeRetention(store: Store): void {
  const { id } = mainSubscription;
  for (const policy of samplePolicies) policiesIn(store, id).put(policy.retentionPolicyId, policy);
  for (const hold of sampleHolds) holdsIn(store, id).put(hold.holdId, hold);
}

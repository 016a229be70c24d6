import { readNumber, readRecord, readText } from "#base/json";
import { allOf, mapResult, type Result } from "#base/result";
import { type ContentObject, objectPath, readAllRows } from "#content/objects";
import { appContext } from "#shell/context";

/** "retention" for a policy that says how long an object is kept, "hold" for what keeps it beyond. */
export type PolicyKind = "retention" | "hold";

/** A retention policy or a hold on an object. Texts that it lacks are "". */
export interface Policy {
  kind: PolicyKind;
  id: string;
  title: string;
  description: string;
  enabled: boolean;
  disabledDate: string;
  suspendDate: string;
  suspendComment: string;
  mandate: string;
  scopeNotes: string;
  /** Days. */
  delayEnforcement: number;
  /** Whether somebody has agreed that a retention policy applies: "approved" or "review". */
  approved_state: string;
  approved_date: string;
  approver: string;
}

export const readPolicy = (kind: PolicyKind, row: unknown): Policy => {
  const policy = readRecord(row);
  return {
    kind,
    id: readText(policy.id ?? policy.retentionPolicyId ?? policy.holdId),
    title: readText(policy.title),
    description: readText(policy.description),
    enabled: policy.enabled !== false,
    disabledDate: readText(policy.disabledDate),
    suspendDate: readText(policy.suspendDate),
    suspendComment: readText(policy.suspendComment),
    mandate: readText(policy.mandate),
    scopeNotes: readText(policy.scopeNotes),
    delayEnforcement: readNumber(policy.delayEnforcement) ?? 0,
    approved_state: readText(policy.approved_state),
    approved_date: readText(policy.approved_date),
    approver: readText(policy.approver),
  };
};

/** Where the service keeps the policies or the holds of an object. */
export const policiesPath = (object: ContentObject, kind: PolicyKind): string =>
  `${objectPath(object)}/${kind === "retention" ? "policies" : "holds"}`;

export const policyPath = (object: ContentObject, { kind, id }: Policy): string =>
  `${policiesPath(object, kind)}/${encodeURIComponent(id)}`;

/** The retention policies of an object, then its holds. */
export async function loadPolicies(object: ContentObject, signal: AbortSignal): Promise<Result<Policy[]>> {
  const answers = await Promise.all(
    (["retention", "hold"] as const).map((kind) =>
      readAllRows(policiesPath(object, kind), (row) => readPolicy(kind, row), signal),
    ),
  );
  return mapResult(allOf(answers), (lists) => lists.flat());
}

/** The body that sends a policy back to review, or approves it in the name of the user. */
export const approval = ({ approved_state }: Policy) =>
  approved_state === "approved"
    ? { approved_date: null, approved_state: "review", approver: null }
    : {
        approved_date: new Date().toISOString(),
        approved_state: "approved",
        approver: appContext().userId,
      };

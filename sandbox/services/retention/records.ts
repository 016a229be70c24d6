/*
 * Describes retention policies and holds, which share the fields of `Rule`, and gives access to
 * their stored collections. Each contract has its own pair of collections, so records of one
 * contract can't be reached through another's id.
 */
import type { Collection, Store } from "#sandbox/kernel";

/** What policies and holds have in common. */
interface Rule {
  title: string;
  description: string | null;
  mandate: string | null;
  scopeNotes: string | null;
  enabled: boolean;
  disabledDate: string | null;
  suspendDate: string | null;
  suspendComment: string | null;
}

/**
 * The phases belong to the policy record itself and are stored and replaced together with it.
 */
export interface RetentionPolicy extends Rule {
  retentionPolicyId: string;
  /** Days by which the end of the last phase is put off. */
  delayEnforcement: number;
  phases: Phase[];
}

export interface Phase {
  baseDate?: string[];
  eventRule?: string;
  triggerCategory?: string;
  triggerType?: string;
  taggingAttribute?: string;
  searchRules?: { actionType: string; category: string; type: string; attribute: string }[];
}

export interface Hold extends Rule {
  holdId: string;
  holdType: "HOLD";
}

export function policiesIn(store: Store, contractId: string): Collection<RetentionPolicy> {
  return store.collection(`retention/${contractId}/policies`);
}

export function holdsIn(store: Store, contractId: string): Collection<Hold> {
  return store.collection(`retention/${contractId}/holds`);
}

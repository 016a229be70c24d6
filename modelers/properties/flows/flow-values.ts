import { isRecord, readText, storedValue } from "#base/json";

/** Other members of a stored condition are preserved. */
export interface Condition {
  readonly type?: string;
  readonly staticValue?: string;
}

/** Older models store only the expression text. `undefined` for an unreadable value. */
export function readCondition(value: unknown): Condition | undefined {
  const stored = storedValue(value);
  if (!stored || typeof stored === "string") return { type: "static", staticValue: readText(stored) };
  if (!isRecord(stored)) return undefined;
  const expression = stored.expression ?? {};
  return isRecord(expression) ? expression : undefined;
}

/** The ids of a gateway's flows in their stored order; `undefined` for an unreadable value. */
export function readFlowOrder(value: unknown): unknown[] | undefined {
  const stored = storedValue(value) || {};
  if (!isRecord(stored)) return undefined;
  const ids = storedValue(stored.sequenceFlowOrder) ?? [];
  return Array.isArray(ids) ? ids : undefined;
}

import { isRecord } from "#base/json";

const isEmpty = (value: unknown): boolean =>
  value === undefined ||
  value === null ||
  value === false ||
  value === 0 ||
  value === "" ||
  (typeof value === "object" && Object.keys(value).length === 0);

/** A value as services may write it in another way: a text without spaces around it, a number or a time as a text. */
function plainValue(value: unknown): unknown {
  const text = String(value).trim();
  if (text !== "" && Number.isFinite(Number(text))) return Number(text);
  return /^\d{4}-\d\d-\d\dT/.test(text) ? Date.parse(text) || text : text;
}

/**
 * Whether an entry holds all that was sent. The service may have added members and entries of lists, and leaves out what
 * is empty.
 */
export function holdsValues(stored: unknown, sent: unknown): boolean {
  if (isEmpty(sent) && isEmpty(stored)) return true;
  if (Array.isArray(sent))
    return Array.isArray(stored) && sent.every((entry) => stored.some((other) => holdsValues(other, entry)));
  if (isRecord(sent))
    return (
      isRecord(stored) && Object.entries(sent).every(([name, value]) => holdsValues(stored[name], value))
    );
  return typeof stored !== "object" && plainValue(stored) === plainValue(sent);
}

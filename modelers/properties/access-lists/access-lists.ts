import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { storedValue } from "#modelers/values";

/** Who may use the model itself, and who the processes that run from it. */
export type ListType = "model" | "instance";
/** Each list has two halves; the host says which one is edited. */
export type AccessType = "userAccess" | "clientAccess";

/** The role that one group or user has. */
export interface Grant {
  /** As the model holds it, with all that others have put there. */
  readonly assignment: JsonRecord;
  /** The place of the stored list that it comes from; nothing for a new one. */
  readonly list?: number;
}

export const listTypes: readonly ListType[] = ["model", "instance"];

/** The stored lists; nothing for a value of another form. */
export function readLists(value: unknown): JsonRecord[] | undefined {
  const stored = storedValue(value);
  return !stored || Array.isArray(stored) ? readList(stored).map(readRecord) : undefined;
}

export const grantsOf = (lists: readonly JsonRecord[], type: ListType, access: AccessType): Grant[] =>
  lists.flatMap((each, list) =>
    each.type === type ? assignmentsOf(each, access).map((assignment) => ({ assignment, list })) : [],
  );

/** The lists as they are stored with other grants. Each has both halves, which readers expect. */
export function withGrants(
  stored: readonly JsonRecord[],
  access: AccessType,
  grants: Readonly<Record<ListType, readonly Grant[]>>,
): JsonRecord[] {
  const missing = listTypes.filter(
    (type) => grants[type].length > 0 && stored.every((list) => list.type !== type),
  );
  const lists = [...stored, ...missing.map((type): JsonRecord => ({ type }))];
  return lists.map((list, index) => {
    const type = listTypes.find((each) => each === list.type);
    if (!type) return list;
    const first = lists.findIndex((each) => each.type === type);
    const isHere = (grant: Grant) => (grant.list ?? first) === index;
    const half = (own: AccessType) => ({
      ...readRecord(readRecord(list.accessList)[own]),
      roleAssignments:
        own === access
          ? grants[type].filter(isHere).map(({ assignment }) => assignment)
          : assignmentsOf(list, own),
    });
    const halves = { clientAccess: half("clientAccess"), userAccess: half("userAccess") };
    return { ...list, accessList: { ...readRecord(list.accessList), ...halves } };
  });
}

/** Whether someone can still change the list. Where clients have access, they decide. */
export function isAdministered(list: JsonRecord): boolean {
  const clients = assignmentsOf(list, "clientAccess");
  const deciding = clients.length > 0 ? clients : assignmentsOf(list, "userAccess");
  return deciding.length === 0 || deciding.some(({ role }) => role === "administer");
}

export const countGrants = (lists: readonly JsonRecord[]): number =>
  lists.flatMap((list) => [...assignmentsOf(list, "clientAccess"), ...assignmentsOf(list, "userAccess")])
    .length;

export const roleOf = ({ assignment }: Grant): string => readText(assignment.role);

export const nameOf = ({ assignment }: Grant): string => readText(assignment.name) || readText(assignment.id);

const assignmentsOf = (list: JsonRecord, access: AccessType): JsonRecord[] =>
  readList(readRecord(readRecord(list.accessList)[access]).roleAssignments).map(readRecord);

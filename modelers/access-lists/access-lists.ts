import { type JsonRecord, readList, readRecord, readText, storedValue } from "#base/json";

/** Whether a list controls access to the model or to its process instances. */
export type ListType = "model" | "instance";
/** Each list has both members; the configuration says which one is edited. */
export type AccessType = "userAccess" | "clientAccess";

/** The role that one group or user has. */
export interface Grant {
  /** The stored role assignment, including members that this editor doesn't know. */
  readonly assignment: JsonRecord;
  /** The index of the stored list that it came from; `undefined` for a new grant. */
  readonly list?: number;
}

const listTypes: readonly ListType[] = ["model", "instance"];

/** `undefined` for an unreadable value. */
export function readLists(value: unknown): JsonRecord[] | undefined {
  const stored = storedValue(value);
  return !stored || Array.isArray(stored) ? readList(stored).map(readRecord) : undefined;
}

export const grantsOf = (lists: readonly JsonRecord[], type: ListType, access: AccessType): Grant[] =>
  lists.flatMap((each, list) =>
    each.type === type ? assignmentsOf(each, access).map((assignment) => ({ assignment, list })) : [],
  );

/** Replaces the grants of one access type. Every list gets both members, because readers expect them. */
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
    const belongsHere = (grant: Grant) => (grant.list ?? first) === index;
    const accessListOf = (member: AccessType) => ({
      ...readRecord(readRecord(list.accessList)[member]),
      roleAssignments:
        member === access
          ? grants[type].filter(belongsHere).map(({ assignment }) => assignment)
          : assignmentsOf(list, member),
    });
    const accessLists = {
      clientAccess: accessListOf("clientAccess"),
      userAccess: accessListOf("userAccess"),
    };
    return { ...list, accessList: { ...readRecord(list.accessList), ...accessLists } };
  });
}

/** A non-empty list needs an administrator. Client grants decide if there are any, user grants otherwise. */
export function isAdministered(list: JsonRecord): boolean {
  const clients = assignmentsOf(list, "clientAccess");
  const deciding = clients.length > 0 ? clients : assignmentsOf(list, "userAccess");
  return deciding.length === 0 || deciding.some(({ role }) => role === "administer");
}

interface AccessError {
  readonly message: string;
  readonly type: ListType;
  /** The grant at fault, if it is a single one. */
  readonly assignment?: JsonRecord;
}

/** The first reason why the lists can't be saved. */
export function findAccessError(lists: readonly JsonRecord[], access: AccessType): AccessError | undefined {
  for (const type of listTypes) {
    const grant = grantsOf(lists, type, access).find((each) => roleOf(each) === "");
    if (grant) return { message: `Choose a role for ${nameOf(grant)}.`, type, assignment: grant.assignment };
  }
  const list = lists.find((each) => !isAdministered(each));
  const message = "Each access list needs someone with the role administer.";
  return list && { message, type: list.type === "instance" ? "instance" : "model" };
}

export const countGrants = (lists: readonly JsonRecord[]): number =>
  lists.flatMap((list) => [...assignmentsOf(list, "clientAccess"), ...assignmentsOf(list, "userAccess")])
    .length;

export const roleOf = ({ assignment }: Grant): string => readText(assignment.role);

export const nameOf = ({ assignment }: Grant): string => readText(assignment.name) || readText(assignment.id);

const assignmentsOf = (list: JsonRecord, access: AccessType): JsonRecord[] =>
  readList(readRecord(readRecord(list.accessList)[access]).roleAssignments).map(readRecord);

/*
 * Checks a member that a request names, adds it to a membership, and turns stored members into
 * what the service shows. addMember doesn't look the member up again, so its key has to come from
 * readMember. The data is kept in the directory that callers pass in, and a refused request ends
 * in an HttpError with its own error code.
 */
import { HttpError } from "#sandbox/kernel";
import { type Directory, isSame, type MemberKey, type Membership, type Scope } from "./directory.ts";

/** Reads a member from a request and makes sure that it exists. */
export function readMember(body: unknown, directory: Directory, scope: Scope): MemberKey {
  if (typeof body !== "object" || body === null || Array.isArray(body)) {
    throw invalid("One member is expected, an object with id and type");
  }
  const { id, type } = body as Record<string, unknown>;
  if (type !== "user" && type !== "group") throw invalid('The member\'s type is neither "user" nor "group"');
  // An id sent as the number 7 becomes "7", as ids are compared as strings here.
  const key: MemberKey = { type, id: String(id) };
  const known =
    type === "user"
      ? directory.people(scope).some((person) => person.id === key.id)
      : directory.group(scope.tenantId, key.id);
  if (!known)
    throw new HttpError(404, `There is no ${type} with the id ${id}`, { errorCode: "MEMBER_NOT_FOUND" });
  return key;
}

export function addMember(directory: Directory, to: Membership, member: MemberKey): void {
  if (to.members.some((other) => isSame(other, member))) {
    throw new HttpError(409, `The ${member.type} is already a member of ${to.name}`, {
      errorCode: "ALREADY_MEMBER",
    });
  }
  if (to.kind === "group" && member.type === "group" && member.id === String(to.id)) {
    throw invalid("A group can't be its own member");
  }
  // Stores a copy with a new array, so the membership that the caller holds stays as it was.
  directory.put({ ...to, members: [...to.members, member] });
}

/** Members as the service shows them. Those that no longer exist are left out. */
export function showMembers(directory: Directory, { tenantId, members }: Membership): object[] {
  // The map spares a search through all people for each member. The result keeps the members'
  // order.
  const people = new Map(directory.people({ tenantId }).map((person) => [person.id, person]));
  return members.flatMap<object>(({ type, id }) => {
    if (type === "group") {
      const group = directory.group(tenantId, id);
      return group ? [{ id: group.id, name: group.name, type }] : [];
    }
    const person = people.get(id);
    if (!person) return [];
    const { email, firstName, lastName } = person;
    return [{ id, email, type, firstName, lastName, name: "" }];
  });
}

function invalid(message: string): HttpError {
  return new HttpError(400, message, { errorCode: "INVALID_MEMBER" });
}

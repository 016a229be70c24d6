/*
 * Changes one user's permissions by reading the object and its present list, working out the new
 * permits, posting them as a new list and then assigning that to the object. The step's fields are
 * checked before the first request, so a step that lacks one changes nothing.
 */
import { WorkFailure } from "../failure.ts";
import type { Library } from "./library.ts";

interface Permit {
  identity: string;
  identity_type: string;
  email?: string;
  permissions: string[];
}

/**
 * Grants a user permissions on an object, or revokes them. The object gets an access list of its own, since other
 * objects may share its present one.
 */
export async function changeAccess(
  library: Library,
  path: string,
  { identityid, email, aclaction, permissions = "" }: Record<string, string>,
): Promise<unknown> {
  // The id wins if both are filled; an empty text counts as left out.
  const identity = identityid || email;
  // "read, write" and "read write" both give two names; the filter drops the empty piece that a
  // trailing comma leaves.
  const named = permissions.split(/[\s,]+/).filter(Boolean);
  if (!identity) throw new WorkFailure("The step has no identity id or e-mail");
  if (named.length === 0) throw new WorkFailure("The step has no permissions");
  if (aclaction !== "grant" && aclaction !== "revoke") throw new WorkFailure("The step has no access action");

  const object = await library.ask("GET", path);
  const present = object.acl_id ? await library.ask("GET", `permissions/${object.acl_id}`) : {};
  const permits = (present.permits ?? []) as Permit[];
  // Permits found by id and by e-mail are merged into one below.
  const isOwn = (permit: Permit) => permit.identity === identity || permit.email === identity;
  const own = permits.filter(isOwn);
  // If the user has read and write and the step names write, read is left over: a grant then gives
  // read and write without a duplicate, a revoke gives read alone.
  const others = own.flatMap((permit) => permit.permissions).filter((name) => !named.includes(name));
  const changed: Permit = {
    identity,
    identity_type: own[0]?.identity_type ?? "user",
    permissions: aclaction === "grant" ? [...others, ...named] : others,
  };
  // A user left without permissions gets no permit at all.
  const acl = await library.ask("POST", "permissions", {
    name: object.id,
    named: false,
    permits: [
      ...permits.filter((permit) => !isOwn(permit)),
      ...(changed.permissions.length > 0 ? [changed] : []),
    ],
  });
  await library.ask("PUT", `${path}/acl`, { id: acl.id });
  return acl;
}

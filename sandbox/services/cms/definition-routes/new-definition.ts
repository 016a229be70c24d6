/*
 * Builds the part of a new definition that types and traits have in common, and holds checks and
 * errors that go with changing one. newDefinition stores nothing: it either returns a complete
 * record or throws, so a refused request leaves no trace. Putting the record in its place is up to
 * the caller.
 */
import {
  asFields,
  type Call,
  type Fields,
  HttpError,
  malformed,
  optionalList,
  requireText,
} from "#sandbox/kernel";
import type { Definition } from "../definitions/definition.ts";
import type { Subscription } from "../subscription.ts";
import { readAttributes, readIndex, readName, readText } from "./reading.ts";

export function newDefinition(subscription: Subscription, { caller }: Call, given: Fields): Definition {
  const name = readName(given);
  const namespace = subscription.definitions.namespaces.get(requireText(given, "namespace"));
  if (!namespace)
    throw new HttpError(404, `There is no namespace ${given.namespace}`, {
      errorCode: "NAMESPACE_NOT_FOUND",
    });
  if (namespace.name === "cms") throw malformed("The namespace cms belongs to the platform");
  // The id comes from prefix and name, so ship in a namespace with prefix hb becomes hb_ship.
  // changedNames returns neither id nor system_name, so a new name leaves both alone.
  const systemName = `${namespace.prefix}_${name}`;
  // Read before the indexes, whose columns are checked against the names of these attributes.
  const attributes = readAttributes(given);
  // Taken once, so that creation and update times of a new definition are equal.
  const time = new Date().toISOString();
  return {
    id: systemName,
    system_name: systemName,
    name,
    display_name: readText(given, "display_name", name),
    namespace: namespace.name,
    description: typeof given.description === "string" ? given.description : null,
    attributes,
    indexes: optionalList(given, "indexes").map((index) =>
      readIndex(
        attributes.map((attribute) => attribute.name),
        asFields(index, "An index"),
      ),
    ),
    acl_id: (given.acl_id ?? null) === null ? null : readAcl(subscription, given),
    created_by: caller.userId,
    create_time: time,
    owner: caller.userId,
    updated_by: caller.userId,
    update_time: time,
  };
}

/** What a change of a definition may say about its names. */
export function changedNames(given: Fields, description: string | null) {
  // The display name falls back to the name given here, but a description that isn't a string,
  // null included, keeps the one passed in.
  const name = readName(given);
  return {
    name,
    display_name: readText(given, "display_name", name),
    description: typeof given.description === "string" ? given.description : description,
  };
}

export function readAcl({ acls }: Subscription, given: Fields): string {
  const id = requireText(given, "acl_id");
  // An ACL must already exist in the same subscription, so a definition isn't saved with an
  // unknown id.
  if (!acls.get(id)) throw new HttpError(404, `There is no ACL ${id}`, { errorCode: "ACL_NOT_FOUND" });
  return id;
}

/**
 * Returns the error instead of throwing it, so the throw stands in the caller and the compiler
 * sees that the path ends there.
 */
export function exists(name: string): HttpError {
  return new HttpError(409, `${name} exists already`, { errorCode: "NAME_EXISTS" });
}

export function inUse(name: string, user: string): HttpError {
  return new HttpError(409, `${name} is in use by ${user}`, { errorCode: "DEFINITION_IN_USE" });
}

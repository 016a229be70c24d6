/*
 * Applies an update to one content object. changeObject merges the body into a copy, runs the
 * remaining checks on the merged result, and only then stores it and writes history, so a refused
 * change leaves the library as it was. Properties and traits merge by name through changeValues
 * and changeTraits, while name, description and owner are replaced.
 */
import {
  asFields,
  type Caller,
  type Fields,
  HttpError,
  malformed,
  optionalText,
  refuseUnknown,
  requireText,
} from "#sandbox/kernel";
import { findPerson } from "../principals.ts";
import type { Subscription } from "../subscription.ts";
import { changeTraits, changeValues } from "./attributes.ts";
import type { ContentObject } from "./content-object.ts";
import { requireUnique } from "./creation.ts";
import { requireChangeable } from "./guards.ts";

const FIELDS = ["name", "description", "owner", "properties", "traits"];

/** Changes what the body names and leaves the rest. */
export function changeObject(
  subscription: Subscription,
  { userId }: Pick<Caller, "userId">,
  object: ContentObject,
  body: Fields,
): ContentObject {
  const { definitions, library, history } = subscription;
  refuseUnknown(body, FIELDS);
  requireChangeable(object, userId);
  const attributes = definitions.attributesOf(object.type).map(({ attribute }) => attribute);
  const changed: ContentObject = {
    ...object,
    ...(body.name !== undefined && { name: requireText(body, "name") }),
    ...(body.description !== undefined && { description: optionalText(body, "description") }),
    ...(body.owner !== undefined && { owner: readOwner(body.owner) }),
    properties: changeValues(attributes, object.properties, body.properties, "properties"),
    traits: changeTraits(definitions, object.traits ?? {}, body.traits),
    updated_by: userId,
    update_time: new Date().toISOString(),
  };
  // Checked after the merge, since the body can remove an instance by giving null. Unlike
  // creation, an update adds no required instance by itself: a missing one is an error.
  const missing = definitions
    .requiredTraitsOf(object.type)
    .find(({ trait_name, instance_name }) => !changed.traits?.[trait_name]?.[instance_name]);
  if (missing)
    throw malformed(
      `The type ${object.type} requires the trait ${missing.trait_name} / ${missing.instance_name}`,
    );
  requireUnique(subscription, changed);
  library.put(changed);
  // Lists the properties by their own names: a body with name and the property color is recorded
  // as "Changed: name, color".
  const { properties, ...others } = body;
  const names = [...Object.keys(others), ...Object.keys(asFields(properties ?? {}, "properties"))];
  history.record(changed, userId, "update_object", `Changed: ${names.join(", ")}`);
  return changed;
}

/**
 * Keeps the person's id, whatever text findPerson found them by.
 */
function readOwner(owner: unknown): string {
  const person = typeof owner === "string" ? findPerson(owner) : undefined;
  if (person) return person.id;
  throw new HttpError(400, `The owner ${String(owner)} is unknown`, {
    errorCode: "UNKNOWN_IDENTITY",
    details: `Unknown identity: ${String(owner)}`,
  });
}

/*
 * Makes new content objects and new versions of files from request bodies. createObject and
 * createVersion follow the same path: refuse unknown fields, settle properties and traits against
 * the type's definitions, assemble the full record, check unique values, then store it and write
 * history. Nothing is stored until these checks have passed. The read helpers turn single body
 * fields into stored values, and requireUnique also serves updates elsewhere.
 */
import { randomUUID } from "node:crypto";
import {
  asFields,
  type Caller,
  type Fields,
  HttpError,
  malformed,
  optionalList,
  optionalText,
  refuseUnknown,
  requireText,
} from "#sandbox/kernel";
import type { Subscription } from "../subscription.ts";
import { changeTraits, changeValues, completeValues, requireTraits } from "./attributes.ts";
import { type ContentObject, type Rendition, seriesOf } from "./content-object.ts";
import { requireChangeable } from "./guards.ts";
import { isContainer } from "./library.ts";
import { makeRendition, VIEWER_RECORD } from "./renditions.ts";

const FIELDS = [
  "name",
  "display_name",
  "description",
  "parent_folder_id",
  "version_label",
  "properties",
  "traits",
  "source",
  "target",
  "renditions",
];

/** Makes an object of a type from the body of a request. */
export function createObject(
  subscription: Subscription,
  { userId }: Pick<Caller, "userId">,
  category: string,
  type: string,
  body: Fields,
): ContentObject {
  const { definitions, library, history } = subscription;
  refuseUnknown(body, FIELDS);
  // The category any is refused even for a type that has it, so no object is made with it.
  if (category === "any" || definitions.type(type).category !== category) {
    throw malformed(`Objects of the category ${category} can't have the type ${type}`);
  }
  const name = requireText(body, "name");
  const attributes = definitions.attributesOf(type).map(({ attribute }) => attribute);
  // Merging into an empty object lets read-only attributes get their first value; defaults come
  // after, so they fill only what the body left out.
  const values = completeValues(
    attributes,
    changeValues(attributes, {}, body.properties, "properties"),
    type,
  );
  const traits = requireTraits(definitions, type, changeTraits(definitions, {}, body.traits));
  const time = new Date().toISOString();
  // A relation has no parent but a source and a target; a file starts as version 1.0 with at least
  // a primary rendition. Empty traits are left out of the record.
  const object: ContentObject = {
    id: randomUUID(),
    category,
    type,
    name,
    ...(typeof body.display_name === "string" && { display_name: body.display_name }),
    description: optionalText(body, "description"),
    parent_folder_id: category === "relation" ? null : readParent(subscription, body),
    latest: true,
    created_by: userId,
    create_time: time,
    owner: userId,
    updated_by: userId,
    update_time: time,
    properties: values,
    ...(Object.keys(traits).length && { traits }),
    ...(category === "relation" && readEnds(subscription, type, body)),
    ...(category === "file" && {
      version_no: "1.0",
      version_label: readLabels(body),
      renditions: readRenditions(subscription, body),
    }),
  };
  requireUnique(subscription, object);
  library.put(object);
  history.record(object, userId, "create_object", `The ${category} was created`);
  return object;
}

/** Makes the version after the latest one, under an id of its own. What isn't given stays as it was. */
export function createVersion(
  subscription: Subscription,
  { userId }: Pick<Caller, "userId">,
  before: ContentObject,
  body: Fields,
): ContentObject {
  const { definitions, library, bin, history } = subscription;
  refuseUnknown(body, FIELDS);
  if (before.category !== "file") throw malformed(`A ${before.category} has no versions`);
  requireChangeable(before, userId);
  const attributes = definitions.attributesOf(before.type).map(({ attribute }) => attribute);
  // Traits carry over only if their definition says include_on_version. The others start anew from
  // the body, and requireTraits adds the demanded ones with default values.
  const kept = Object.entries(before.traits ?? {}).filter(
    ([name]) => definitions.traits.get(name)?.include_on_version,
  );
  const traits = changeTraits(definitions, Object.fromEntries(kept), body.traits);
  // A version in the bin may come back, and keeps its number.
  const numbers = [before, ...bin.versions(before)].map(({ version_no }) => Math.floor(Number(version_no)));
  // Copies the fields of the version before, so policies, holds and a lock pass to the new one,
  // but labels come from the body alone. If before is 3.0 and the bin holds 4.0, the number is
  // 5.0. Only before and the bin are counted, so before must be the latest version.
  const next: ContentObject = {
    ...before,
    id: randomUUID(),
    first_version_id: before.first_version_id ?? before.id,
    name: body.name === undefined ? before.name : requireText(body, "name"),
    description: body.description === undefined ? before.description : optionalText(body, "description"),
    updated_by: userId,
    update_time: new Date().toISOString(),
    properties: changeValues(attributes, before.properties, body.properties, "properties"),
    traits: requireTraits(definitions, before.type, traits),
    version_no: `${Math.max(...numbers) + 1}.0`,
    version_label: readLabels(body),
    renditions:
      body.renditions === undefined ? (before.renditions ?? []) : readRenditions(subscription, body),
  };
  requireUnique(subscription, next);
  // Takes the lock off the old version; the new one keeps the copy made above. The old one is
  // stored with latest false first, so the two are at no point both latest.
  const { lock_owner, lock_time, ...released } = before;
  library.put({ ...released, latest: false });
  library.put(next);
  history.record(next, userId, "create_version", `Version ${next.version_no} was created`);
  return next;
}

/**
 * Refuses an object that shares a unique value with another one among the objects of the type that
 * owns the attribute. Null and missing values may repeat.
 */
export function requireUnique({ definitions, library }: Subscription, object: ContentObject): void {
  for (const { owner, attribute } of definitions.attributesOf(object.type)) {
    const value = object.properties[attribute.name];
    if (!attribute.unique || attribute.system || value === null || value === undefined) continue;
    const text = JSON.stringify(value);
    const other = library
      .listType(owner)
      .find((candidate) => JSON.stringify(candidate.properties[attribute.name]) === text);
    // A new version that keeps its value meets that value in earlier versions of its file, which
    // is no conflict.
    if (other && seriesOf(other) !== seriesOf(object)) {
      throw new HttpError(409, `${other.name} has the same ${attribute.name}, which must be unique`, {
        errorCode: "ATTRIBUTE_NOT_UNIQUE",
      });
    }
  }
}

function readParent({ library }: Subscription, body: Fields): string {
  // Without a parent in the body, the object goes into the root folder.
  const parent = library.get(optionalText(body, "parent_folder_id") ?? library.rootId);
  if (!isContainer(parent)) throw malformed(`The ${parent.category} ${parent.name} can't hold objects`);
  return parent.id;
}

function readEnds({ definitions, library }: Subscription, type: string, body: Fields) {
  const { rel_source_type, rel_target_type } = definitions.type(type);
  const end = (field: "source" | "target", wanted?: string): string => {
    const object = library.get(requireText(body, field));
    // A wanted type is met by its subtypes as well, since the object's whole lineage is searched.
    // Where the definition names no type, any object will do.
    if (!wanted || definitions.lineage(object.type).some(({ id }) => id === wanted)) return object.id;
    throw malformed(`The ${field} of a ${type} must be a ${wanted}; ${object.name} is a ${object.type}`);
  };
  return { source: end("source", rel_source_type), target: end("target", rel_target_type) };
}

function readLabels(body: Fields): string[] {
  const labels = optionalList(body, "version_label");
  if (labels.every((label) => typeof label === "string")) return labels;
  throw malformed("version_label must hold texts");
}

/** Without content, a rendition only asks the service to prepare the document for viewing, which isn't done here. */
function readRenditions({ files }: Subscription, body: Fields): Rendition[] {
  const given = optionalList(body, "renditions").map((rendition) => asFields(rendition, "A rendition"));
  // Drops only entries that have no blob_id and carry the viewer record's MIME type. Other entries
  // without content still reach makeRendition.
  const made = given
    .filter(({ blob_id, mime_type }) => blob_id !== undefined || mime_type !== VIEWER_RECORD)
    .map((rendition) => makeRendition(files, rendition));
  // Checked after the filter, so a body with nothing but a viewing request is refused.
  if (made.some(({ rendition_type }) => rendition_type === "primary")) return made;
  throw malformed("A file needs a rendition of the type primary");
}

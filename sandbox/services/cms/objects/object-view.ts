/*
 * Builds the JSON form of a content object, adding its ancestors, its people and its links to the
 * stored fields. The library supplies the folder chains and, on request, their names.
 */
import { downloadPath, storageOrigin } from "#sandbox/services/storage";
import { actor } from "../principals.ts";
import { type ContentObject, primaryRendition } from "./content-object.ts";
import type { Library } from "./library.ts";

/** An object as the service shows it. */
export function objectView(library: Library, object: ContentObject, origin: string, withNames = false) {
  // Renditions, policies, holds, roles and the first version's id are picked out here so that the
  // answer omits them.
  const { id, category, type, name, renditions, policies, holds, roles, first_version_id, ...shown } = object;
  const primary = primaryRendition(object);
  const ancestors = library.ancestors(object);
  // Order matters: keys below the spread of shown replace its raw values, such as the bare user
  // ids. Without a primary rendition there is no size, MIME type or download link.
  return {
    id,
    category,
    type,
    name,
    ...shown,
    ancestor_ids: ancestors,
    ...(withNames && { ancestor_names: ancestors.map((path) => path.map((id) => library.find(id)?.name)) }),
    linked_parent_folder_ids: object.linked_parent_folder_ids ?? [],
    traits: object.traits ?? {},
    created_by: actor(object.created_by),
    owner: actor(object.owner),
    updated_by: actor(object.updated_by),
    ...(object.lock_owner && { lock_owner: actor(object.lock_owner) }),
    ...(primary && { mime_type: primary.mime_type, content_size: primary.content_size }),
    _links: {
      self: { href: `${origin}/cms/instances/${category}/${type}/${id}` },
      ...(primary && {
        "urn:quennel:linkrel:download-media": {
          href: storageOrigin(origin) + downloadPath(primary.blob_id, primary.source ? "v3" : "v2"),
        },
      }),
    },
  };
}

import { type ContentObject, changeRefusal } from "#content/objects";

/** Why the properties of an object can't be changed; undefined while they can. */
export const editRefusal = (object: ContentObject): string | undefined =>
  object.latest ? changeRefusal(object) : "only the latest version can be changed";

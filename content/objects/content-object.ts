import { type JsonRecord, readList, readName, readNumber, readRecord, readText } from "#base/json";

/** Someone who did something: a person by e-mail address, or a service account. */
export interface Principal {
  email: string;
  service_account: boolean;
}

/** Trait definition, then instance, then attribute. */
export type Traits = Record<string, Record<string, JsonRecord>>;

/**
 * An object of the content service: a folder, a file, a case, a relation … Names are the service's own, since columns
 * and filters use them. Texts that an object lacks are "".
 */
export interface ContentObject {
  id: string;
  category: string;
  type: string;
  name: string;
  description: string;
  /** "" on the subscription's root folder. */
  parent_folder_id: string;
  /** Chains of folder ids from the root down. An object that is linked into further folders has several. */
  ancestor_ids: string[][];
  linked_parent_folder_ids: string[];
  latest: boolean;
  created_by: Principal;
  create_time: string;
  owner: Principal;
  updated_by: Principal;
  update_time: string;
  properties: JsonRecord;
  traits: Traits;
  /** Id of the access control list that protects it. */
  acl_id: string;

  /** Files have these; the size is null where there is no content. */
  version_no: string;
  version_label: string[];
  mime_type: string;
  content_size: number | null;
  lock_time: string;
  lock_owner: Principal | null;
  /** Download address at the storage service. */
  download_url: string;

  /** Ids of the two objects that a relation joins. */
  source: string;
  target: string;
}

export const readPrincipal = (value: unknown): Principal => {
  const { email, service_account } = readRecord(value);
  return { email: readText(email), service_account: service_account === true };
};

export const principalName = ({ service_account, email }: Principal): string =>
  service_account ? "system" : email;

const downloadLink = "urn:quennel:linkrel:download-media";

const readTexts = (value: unknown): string[] => readList(value).map(readText);

export const readTraits = (value: unknown): Traits =>
  Object.fromEntries(
    Object.entries(readRecord(value)).map(([definition, instances]) => [
      definition,
      Object.fromEntries(
        Object.entries(readRecord(instances)).map(([name, attributes]) => [name, readRecord(attributes)]),
      ),
    ]),
  );

/** An object from the service's answer; null when the answer holds none. */
export function readContentObject(answer: unknown): ContentObject | null {
  const object = readRecord(answer);
  const id = readText(object.id);
  if (id === "") return null;
  return {
    id,
    category: readText(object.category),
    type: readText(object.type),
    name: readName(object.name),
    description: readText(object.description),
    parent_folder_id: readText(object.parent_folder_id),
    ancestor_ids: readList(object.ancestor_ids).map(readTexts),
    linked_parent_folder_ids: readTexts(object.linked_parent_folder_ids),
    latest: object.latest !== false,
    created_by: readPrincipal(object.created_by),
    create_time: readText(object.create_time),
    owner: readPrincipal(object.owner),
    updated_by: readPrincipal(object.updated_by),
    update_time: readText(object.update_time),
    properties: readRecord(object.properties),
    traits: readTraits(object.traits),
    acl_id: readText(object.acl_id),
    version_no: readText(object.version_no),
    version_label: readTexts(object.version_label),
    mime_type: readText(object.mime_type),
    content_size: readNumber(object.content_size),
    lock_time: readText(object.lock_time),
    lock_owner: object.lock_owner ? readPrincipal(object.lock_owner) : null,
    download_url: readText(readRecord(readRecord(object._links)[downloadLink]).href),
    source: readText(object.source),
    target: readText(object.target),
  };
}

export const isFile = ({ category }: Pick<ContentObject, "category">): boolean => category === "file";

/**
 * Whether a row shows the file whose latest version was the `former` one: somebody has added a version or deleted one. All
 * versions have the time when the file was made.
 */
export const isSameFile = (row: ContentObject, former: ContentObject): boolean =>
  row.category === "file" &&
  row.latest &&
  former.latest &&
  row.name === former.name &&
  row.create_time === former.create_time;

/** Folders and cases hold other objects. */
export const isContainer = ({ category }: Pick<ContentObject, "category">): boolean =>
  category === "folder" || category === "case";

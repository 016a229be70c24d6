/*
 * Carries out a content step by finding its category and operation in two tables of functions,
 * which turn the step's text fields into requests to the library. Paths are built by pathOf, which
 * refuses an empty id before anything is sent to that path. Creating and updating end in protect,
 * which assigns an access list if the step names one.
 */
import { WorkFailure } from "../failure.ts";
import { changeAccess } from "./access-change.ts";
import type { Library } from "./library.ts";

type Fields = Record<string, string>;
type Operation = (library: Library, fields: Fields) => Promise<unknown>;

/** Executes a content task on one file or folder. */
export function workOnContent(library: Library, fields: Fields): Promise<unknown> {
  const { category = "", operation = "" } = fields;
  const own: Record<string, Operation> =
    category === "file" ? fileOperations : category === "folder" ? folderOperations : {};
  // Without hasOwn, an operation called "constructor" or "toString" would find what every object
  // inherits. An unknown category has an empty table and so ends in the failure below as well.
  const run = Object.hasOwn(own, operation) ? own[operation] : undefined;
  if (run) return run(library, fields);
  throw new WorkFailure(
    `The sandbox doesn't know the operation ${operation || "None"} for ${category || "nothing"}`,
  );
}

const filePath = (id?: string) => pathOf("file", id);
const folderPath = (id?: string) => pathOf("folder", id);

function pathOf(category: string, id: string | undefined): string {
  // Without an id the path would mean all objects.
  if (!id) throw new WorkFailure(`The step has no ${category} id`);
  // Encoding keeps an id within its segment of the path: "a/b" becomes "a%2Fb".
  return `instances/${category}/cms_${category}/${encodeURIComponent(id)}`;
}

const fileOperations: Record<string, Operation> = {
  GET: (library, { fileid }) => library.ask("GET", filePath(fileid)),
  // The content is read by way of the file's record, so this takes two steps.
  GET_CONTENT: async (library, { fileid }) => library.read(await library.ask("GET", filePath(fileid))),
  async CREATE(library, { filename = "", filedescription, filecontent = "", parentfolderid, aclid }) {
    // The content has to be stored first, since the rendition refers to its blob id.
    const blob = await library.store(filename, filecontent);
    const file = await library.ask("POST", "instances/file/cms_file", {
      ...filled({ name: filename, description: filedescription, parent_folder_id: parentfolderid }),
      renditions: [{ name: filename, rendition_type: "primary", blob_id: blob, source: "FILE_ID" }],
    });
    // The new file's id is known only from the reply, so the path for the access list is built
    // from that.
    return protect(library, file, filePath(String(file.id)), aclid);
  },
  async UPDATE(library, { fileid, filename, filedescription, aclid }) {
    // If neither field is filled, the change is an empty object, and the request is sent all the
    // same.
    const change = filled({ name: filename, description: filedescription });
    return protect(library, await library.ask("PATCH", filePath(fileid), change), filePath(fileid), aclid);
  },
  DELETE: (library, { fileid }) => library.ask("DELETE", filePath(fileid)),
  // All fields are passed on, because changeAccess picks out the user, the action and the
  // permissions itself.
  UPDATE_ACL: (library, fields) => changeAccess(library, filePath(fields.fileid), fields),
};

const folderOperations: Record<string, Operation> = {
  GET: (library, { folderid }) => library.ask("GET", folderPath(folderid)),
  // A folder's content is the list of its items, not a blob to read.
  GET_CONTENT: (library, { folderid }) => library.ask("GET", `${folderPath(folderid)}/items`),
  async CREATE(library, { foldername, folderdescription, parentfolderid, aclid }) {
    const fields = filled({
      name: foldername,
      description: folderdescription,
      parent_folder_id: parentfolderid,
    });
    const folder = await library.ask("POST", "instances/folder/cms_folder", fields);
    return protect(library, folder, folderPath(String(folder.id)), aclid);
  },
  async UPDATE(library, { folderid, foldername, folderdescription, aclid }) {
    const change = filled({ name: foldername, description: folderdescription });
    // The argument is awaited before protect is called, so the access list is assigned only after
    // the change has succeeded.
    return protect(
      library,
      await library.ask("PATCH", folderPath(folderid), change),
      folderPath(folderid),
      aclid,
    );
  },
  DELETE: (library, { folderid }) => library.ask("DELETE", folderPath(folderid)),
};

/** What a field leaves empty isn't sent, and so stays as it is. */
const filled = (fields: Record<string, string | undefined>): Record<string, string | undefined> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value));

async function protect(
  library: Library,
  object: object,
  path: string,
  acl: string | undefined,
): Promise<object> {
  // The object is handed back as the earlier request gave it; it isn't read again after the list
  // is assigned.
  if (acl) await library.ask("PUT", `${path}/acl`, { id: acl });
  return object;
}

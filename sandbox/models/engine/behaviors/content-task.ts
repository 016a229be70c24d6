import { authenticationOf } from "./authentication.ts";
import type { Behavior } from "./behavior.ts";

/** The fields that an operation reads. A model may keep values in the others, which must not be evaluated. */
const fieldsByOperation: Record<string, string> = {
  "file GET": "fileid",
  "file GET_CONTENT": "fileid",
  "file CREATE": "filename filedescription filecontent parentfolderid aclid",
  "file UPDATE": "fileid filename filedescription aclid",
  "file DELETE": "fileid",
  "file UPDATE_ACL": "fileid identityid email aclaction permissions",
  "folder GET": "folderid",
  "folder GET_CONTENT": "folderid",
  "folder CREATE": "foldername folderdescription parentfolderid aclid",
  "folder UPDATE": "folderid foldername folderdescription aclid",
  "folder DELETE": "folderid",
};

/** Works on one file or folder of the library. */
export const contentTask: Behavior = {
  enter(visit) {
    const used = fieldsByOperation[`${visit.filled("category")} ${visit.filled("operation")}`];
    const fields = ["category", "operation", ...(used?.split(" ") ?? [])];
    visit.order({
      type: "content",
      fields: Object.fromEntries(fields.map((key) => [key, visit.filled(key)])),
      authentication: authenticationOf(visit),
    });
  },
  resume(visit, { value }) {
    visit.keep(value);
    visit.done();
  },
};

import { authenticationOf } from "./authentication.ts";
import type { Behavior } from "./behavior.ts";

const fields = [
  "category",
  "operation",
  "fileid",
  "filename",
  "filedescription",
  "filecontent",
  "parentfolderid",
  "folderid",
  "foldername",
  "folderdescription",
  "aclid",
  "identityid",
  "email",
  "aclaction",
  "permissions",
];

/** Works on one file or folder of the library. */
export const contentTask: Behavior = {
  enter(visit) {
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

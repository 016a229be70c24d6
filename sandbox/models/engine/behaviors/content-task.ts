import { recordOf } from "../model/properties.ts";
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
];

/** Works on one file or folder of the library. */
export const contentTask: Behavior = {
  enter(visit) {
    visit.order({
      type: "content",
      fields: Object.fromEntries(fields.map((key) => [key, visit.filled(key)])),
      authentication: recordOf(visit.element.properties, "authenticationdetails"),
    });
  },
  resume(visit, { value }) {
    visit.keep(value);
    visit.done();
  },
};

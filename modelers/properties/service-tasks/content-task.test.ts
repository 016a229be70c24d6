/*
 * Puts pairs of category and operation through `contentChanges` and `isContentFieldVisible`, then
 * sorts the fields by whether they are shown and whether the choice empties them. The two
 * functions must agree: no shown field may be emptied, and a hidden field keeps its value just
 * where the row lists it.
 */
import { expect, test } from "vitest";
import { contentChanges, isContentFieldVisible } from "./content-task.ts";

const file = "fileid filename filedescription filecontent";
const folder = "folderid foldername folderdescription";
const access = "identityid email aclaction permissions";
const fields = `${file} ${folder} parentfolderid aclid ${access}`.split(" ");

// The last column lists the hidden fields that keep their values.
test.for([
  ["file", "GET", "fileid", ""],
  ["file", "GET_CONTENT", "fileid", ""],
  ["file", "CREATE", "filename filedescription filecontent parentfolderid aclid", ""],
  ["file", "UPDATE", "fileid filename filedescription aclid", ""],
  ["file", "DELETE", "fileid", ""],
  ["file", "UPDATE_ACL", `fileid ${access}`, "filename filedescription filecontent parentfolderid aclid"],
  ["file", "None", "", `${file} parentfolderid aclid ${access}`],
  ["folder", "GET", "folderid", ""],
  ["folder", "GET_CONTENT", "folderid", ""],
  ["folder", "CREATE", "foldername folderdescription parentfolderid aclid", ""],
  ["folder", "UPDATE", `${folder} aclid`, ""],
  ["folder", "DELETE", "folderid", ""],
  ["folder", "UPDATE_ACL", `${folder} aclid`, "parentfolderid"],
  ["", "CREATE", "", fields.join(" ")],
])("%s, %s shows: %s", ([category, operation, shown, kept]) => {
  const values = {
    category,
    operation,
  };
  const changes = contentChanges(values);
  // An id that is missing from `changes` counts as kept, since an empty string is what marks a
  // field as emptied.
  const stateOf = (id: string) =>
    `${isContentFieldVisible(id, values) ? "shown" : "hidden"} ${changes[id] === "" ? "emptied" : "kept"}`;
  // The filter keeps the order of `fields`, so the table must name its ids in that order too.
  const having = (state: string) => fields.filter((id) => stateOf(id) === state).join(" ");
  expect([having("shown kept"), having("hidden kept"), having("shown emptied")]).toEqual([shown, kept, ""]);
});

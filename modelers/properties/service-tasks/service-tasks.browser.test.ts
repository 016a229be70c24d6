import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import {
  field,
  find,
  modeler,
  mountModelerForEachTest,
  ofShape,
  open,
  select,
  shape,
  undo,
} from "../testing/modeler-page.ts";

mountModelerForEachTest();

const pick = (property: string, option: string) => userEvent.selectOptions(field(property, "select"), option);
const shown = (...properties: string[]) => properties.filter((id) => find(`[data-property=${id}]`));

test("selecting a content task changes nothing; a choice empties unused fields in one undo step", async () => {
  const stored = { category: "file", operation: "GET", fileid: "f-1", filename: "left over" };
  await open({ childShapes: [shape("task", "CMSContentTask", 100, stored)] });
  const before = JSON.stringify(modeler.processModelJSON);
  await select("task");
  await expect.poll(() => shown("fileid", "filename", "folderid")).toEqual(["fileid"]);
  expect(JSON.stringify(modeler.processModelJSON)).toBe(before);

  await pick("category", "Folder");
  expect(ofShape("task")).toMatchObject({ category: "folder", fileid: "", filename: "" });
  expect(shown("fileid", "filename", "folderid")).toEqual(["folderid"]);
  undo();
  expect(JSON.stringify(modeler.processModelJSON)).toBe(before);

  await pick("operation", "Update access list");
  await pick("aclaction", "REVOKE");
  expect(ofShape("task")).toMatchObject({ operation: "UPDATE_ACL", fileid: "f-1", aclaction: "revoke" });
});

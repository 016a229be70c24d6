import { expect, test } from "vitest";
import { type Draft, editParameter, editRecordHeader, readParameters } from "./draft.ts";

const draft: Draft = {
  method: "post",
  origin: "",
  address: "/a",
  header: { Accept: "*/*", Date: "now" },
  body: "",
};

test.each([
  ["", "", "x", draft.header],
  ["Accept", "Accept-Language", "en", { "Accept-Language": "en", Date: "now" }],
  ["Accept", "", "x", { Date: "now" }],
  ["Missing", "Other", "x", draft.header],
  ["", "Date", "then", { Accept: "*/*", Date: "then" }],
  ["", "New", "", draft.header],
])("changes the header %j to %j: %j", (oldName, newName, value, header) => {
  const edited = editRecordHeader(draft, oldName, newName, value).header;
  expect(Object.entries(edited)).toEqual(Object.entries(header));
});

test("a header for a JSON body brings a body along, unless there is one", () => {
  expect(editRecordHeader(draft, "", "content-type", "Application/JSON").body).toBe("{}");
  expect(editRecordHeader({ ...draft, body: "[1]" }, "", "Content-Type", "application/json").body).toBe(
    "[1]",
  );
});

test("shows and edits the query row by row", () => {
  const address = "/cms/items?filter=name%20eq%20'a%26b'&page=1&flag";
  expect(readParameters(address)).toEqual([
    { name: "filter", value: "name eq 'a&b'" },
    { name: "page", value: "1" },
    { name: "flag", value: "" },
  ]);
  expect(editParameter(address, 1, { name: "page", value: "2 & 3" })).toBe(
    "/cms/items?filter=name%20eq%20'a%26b'&page=2%20%26%203&flag",
  );
  expect(editParameter("/a", 0, { name: "x", value: "1" })).toBe("/a?x=1");
  expect(editParameter("/a?x=1", 0, { name: "", value: "1" })).toBe("/a");
});

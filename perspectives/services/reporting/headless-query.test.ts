import { expect, test } from "vitest";
import { addToQuery } from "./headless-query.ts";

test("a field joins its list or starts one, without empty members, and comments stay", () => {
  const text = "# Mine\ncolumns:\n  - columnName: A\nrows:\n";
  const field = { columnName: "B", displayName: "" };
  expect((["column", "row", "measure"] as const).map((kind) => addToQuery(text, kind, field))).toEqual(
    [
      "# Mine\ncolumns:\n  - columnName: A\n  - columnName: B\nrows:\n",
      `${text}  - columnName: B\n`,
      `${text}measures:\n  - columnName: B\n`,
    ].map((data) => ({ ok: true, data })),
  );
});

test.each([
  ["limit: 1\nlimit: 2", /valid YAML.*line 2/],
  ["columns: STATUS", /must be a list/],
  ["rows: *missing", /valid YAML/],
  ["", /empty/],
])("nothing is added to %j", (text, reason) => {
  expect(addToQuery(text, "column", { columnName: "B" })).toEqual({
    ok: false,
    reason: expect.stringMatching(reason),
  });
});

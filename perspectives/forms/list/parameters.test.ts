import { expect, test } from "vitest";
import { createSchemas } from "../schema/schema-edits.ts";
import { toCreateParameters, toListParameters } from "./parameters.ts";

test("only equality filters reach the service", () => {
  const filters = [
    { column: "name", operator: "like", filter: "a" },
    { column: "versionLabels", operator: "eq", filter: "1.0" },
  ];
  expect(toListParameters({ page: 2, rowsPerPage: 10, sort: "name", order: "desc", filters })).toEqual({
    versionLabel: "1.0",
    size: 10,
    offset: 20,
    sortBy: "name desc",
  });
});

test.each([
  [9, 4, 2],
  [0, 4, 2],
  ["many", 4, 2],
  ["6", 6, 6],
])("a configured column count of %j gives %i and %i", (count, gridColumnCount, formColumnCount) => {
  const settings = {
    namespace: "",
    name: "",
    displayName: "",
    description: "",
    versionLabels: [],
    defaultLocale: "en",
  };
  expect(
    toCreateParameters(settings, createSchemas(), { gridColumnCount: count, formColumnCount: count }),
  ).toMatchObject({
    gridColumnCount,
    formColumnCount,
    name: "tmp",
    namespace: "tmp",
    displayName: "tmp_tmp",
  });
});

import { expect, test } from "vitest";
import { updateAppContext } from "#shell/context";
import { findGroupIdByName, getGroupMembers } from "./index.ts";
import { fakeService } from "./testing/index.ts";

test("a group is found by its exact name, and nothing is asked without the application's id", async () => {
  const groups = [
    { id: 1, name: "R&D leads" },
    { id: 2, name: "R&D" },
  ];
  const calls = fakeService(() => ({ _embedded: { groups } }));
  updateAppContext({ organizationId: "o", tenantId: "t", applicationId: "" });
  expect(await getGroupMembers("2", true)).toEqual([]);
  expect([await findGroupIdByName("R&D", false), await findGroupIdByName("R", false)]).toEqual(["2", ""]);
  expect(calls.map(({ url }) => url.searchParams.get("searchValue"))).toEqual(["R&D", "R"]);
});

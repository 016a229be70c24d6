import { expect, test } from "vitest";
import { readTokenEntries } from "./token-entries.ts";

const sources = { tenantId: "t1", subscriptionId: "s1", partitionId: "p1" };

test("groups and roles name where they come from", () => {
  const claim = ["devs@t1", "authors@s1", "partners@p1", "old@x", "everyone", "a@b@t1", { name: "odd" }];
  expect(readTokenEntries(claim, sources).map(({ name, source }) => `${name}: ${source}`)).toEqual([
    "devs: Tenant",
    "authors: Subscription",
    "partners: Partition",
    "old: Not found",
    "everyone: N/A",
    "a: N/A",
    "{name:odd}: N/A",
  ]);
  expect(readTokenEntries(["devs@"], {})).toEqual([{ name: "devs", source: "Not found" }]);
  expect(() => readTokenEntries(undefined, sources)).toThrow();
});

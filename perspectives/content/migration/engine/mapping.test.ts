/*
 * Checks the rules by which the engine turns source data into destination data: names and
 * properties, payloads, publications, markups, item keys, and the import and export of a state.
 * The functions are called directly with small literal inputs, and each test builds its own table,
 * list or state, so the order of the tests doesn't matter. Many expectations use `toMatchObject`,
 * which ignores additional members of an object but not additional elements of an array.
 */
import { expect, test } from "vitest";
import { latestCalls, type MigrationCall } from "./call-log.ts";
import {
  enterDefinition,
  mapPropertiesToDestination,
  mapTypeName,
  missingName,
  sameJson,
  type TableEntry,
} from "./definition-table.ts";
import { ItemList } from "./items.ts";
import { renumberMarkups } from "./markups.ts";
import { buildAuditRecord, buildPermissionTemplatePayload, buildTypeDefinitionPayload } from "./payloads.ts";
import { importMigrationState, newState } from "./state.ts";
import { buildPublicationRequest } from "./viewer.ts";

// Both definitions call themselves "claim", so only the keys "a_claim" and "b_claim" can tell them
// apart.
test("names and properties are mapped by definition, also where two definitions share a name", () => {
  const table: TableEntry[] = [];
  const attributes = (...pairs: string[][]) => pairs.map(([name, display_name]) => ({ name, display_name }));
  // Writes into the entry that `enterDefinition` returns. The lookups below work only because this
  // is the very object held in the table.
  Object.assign(
    enterDefinition(table, "a_claim", { name: "claim", attributes: attributes(["no", "Number"]) }),
    {
      destName: "x_claim",
      destDefinition: {
        attributes: [...attributes(["number", "Number"]), { name: "tags", repeating: true }],
      },
    },
  );
  enterDefinition(table, "b_claim", { name: "claim" }).destName = "y_claim";
  const names = ["a_claim", "b_claim", "c_claim"].map((name) =>
    mapTypeName(table, name, { toDestination: true }),
  );
  // "c_claim" was never entered, so it yields the marker for a missing name and not its own name.
  expect(names).toEqual(["x_claim", "y_claim", missingName]);
  const properties = { no: 1, other: 2, tags: "older than the list" };
  // "no" becomes "number" because both attributes are displayed as "Number". "other" is in neither
  // definition and passes unchanged. "tags" repeats in the destination, so its single value is
  // wrapped in a list.
  expect(mapPropertiesToDestination(properties, "a_claim", table)).toEqual({
    number: 1,
    other: 2,
    tags: ["older than the list"],
  });
  // The lists under `a` are equal, so the answer rests on `b`, 1 against 2.
  expect(sameJson({ a: [1, 2], b: 1 }, { b: 2, a: [1, 2] })).toBe(false);
});

test("a default of 0 is sent, a size of 0 is not", () => {
  const { attributes } = buildTypeDefinitionPayload({
    attributes: [{ default_value: 0, size: 0, scale: 2 }],
  });
  // Zero is a real default value and must not be dropped as if it were unset. `required` is absent
  // from the input and comes out as false.
  expect(attributes).toMatchObject([{ default_value: 0, scale: 2, required: false }]);
  // Needs an assertion of its own, since `toMatchObject` would let an additional size pass.
  expect(attributes).not.toHaveProperty("0.size");
});

// The prefix of the group name is exchanged, so "alpha_editors" becomes "beta_editors". Without a
// destination prefix the permit is dropped, and without a source prefix the name is kept whole.
test.each([
  ["alpha", "beta", ["beta_editors"]],
  ["alpha", "", []],
  ["", "beta", ["alpha_editors"]],
])("a group permit from the prefix %j to %j", (from, to, identities) => {
  const template = {
    name: "cms_cms_default",
    permits: [{ identity_type: "group", group_name: "alpha_editors" }],
  };
  // Only the first "cms_" of the name gives way to "migrated_". An empty list of permits matches
  // only an empty list, so the second row does prove that the permit is gone.
  expect(buildPermissionTemplatePayload(template, from, to)).toMatchObject({
    name: "migrated_cms_default",
    permits: identities.map((identity) => ({ identity })),
  });
});

test("the audit record tells the source's history", () => {
  const object = {
    owner: { email: "a@b" },
    created_by: { service_account: true },
    create_time: "2025-01-02T04:00+01:00",
  };
  // 04:00 at an offset of one hour is 03:00 in UTC. The service account is told as "system", and
  // the last argument, true, makes the message say "updated".
  expect(buildAuditRecord(object, "t", "me", true)).toMatchObject({
    event_message: "Object was updated from tenantId t",
    additional_data: "create_time: 2025-01-02T03:00:00.000Z, created_by: system, owner: a@b, ",
  });
});

test("a publication made from a viewer rendition keeps its settings, but not its source and target", () => {
  const connection = {
    ...newState().envConfigWrite,
    baseUrl: "https://b",
    cssVersion: "v2",
    viewerPublicationStoreId: true,
  };
  // Of these three only "Watermark" is carried over. The other two are replaced by settings for
  // the new rendition, which is why `settings[1]` comes last below.
  const settings = ["LoadSources", "Watermark", "SetPublishingTarget"].map((name) => ({ feature: { name } }));
  const existing = { policy: { name: "Own" }, featureSettings: settings };
  const request = buildPublicationRequest(
    "https://css.b/v2/content/7/download",
    "msg.msg.pdf",
    "id",
    connection,
    existing,
  );
  expect(request.tags).toEqual([{ dev: "alternateRendition", init: "migration" }]);
  // The hint is "pdf", from the last extension of "msg.msg.pdf", and the target address is the
  // source's with "download" replaced by "renditions".
  expect(request).toMatchObject({
    policy: { name: "Own" },
    featureSettings: [
      { value: [{ formatHint: "pdf" }] },
      { value: "https://css.b/v2/content/7/renditions" },
      settings[1],
    ],
  });
});

test("the members of a markup group and the marks of a measurement get new ids and follow their owner", () => {
  const [group] = renumberMarkups([{ id: "g", markups: [{ id: "m", groupId: "g", source: "old" }] }], "new");
  // The pattern asks for at least 36 characters, the length of a UUID, which the old id "m" can't
  // meet.
  expect(group?.markups).toEqual([{ id: expect.stringMatching(/.{36}/), groupId: group?.id, source: "new" }]);
  const [length, line] = renumberMarkups([{ id: "length" }, { id: "line", takeoff: "length" }], "new");
  expect(line?.takeoff).toBe(length?.id);
});

// All three ask for position 5000. The file moves on to 5001, and its second appearance adds no
// item, so two keys remain.
test("keys stay unique where the positions of folders reach those of objects", () => {
  const items = new ItemList(newState(), () => {});
  for (const objectId of ["folder", "file", "file"])
    items.add("0003", 5000, { objectId, type: "", category: "", name: "" });
  expect(items.childrenOf("0003").map(({ indent }) => indent)).toEqual(["0003-5000", "0003-5001"]);
});

test("items of a state get the members that they lack", () => {
  const version = { objectId: "v", indent: "0001-5000", category: "version", name: null, log: ["Read"] };
  // Has an id in the destination and a creation payload but no `owned`, which the import then sets
  // to true.
  const created = { objectId: "c", indent: "0002", newId: "d", createPayload: {} };
  expect(importMigrationState({ objectsArray: [version, created] }, "phrase")?.objectsArray).toMatchObject([
    { objectId: "v", category: "version", name: "", status: "PENDING", log: ["Read"], writeLinks: [] },
    { objectId: "c", newId: "d", owned: true },
  ]);
});

// The last two have the outer shape of a state, but an object without members and a call that is
// null make them invalid.
test.each([null, [], {}, { objectsArray: [{}] }, { objectsArray: [], callArray: [null] }])(
  "%j is no state",
  (file) => {
    expect(importMigrationState(file, "phrase")).toBeNull();
  },
);

test("an export has room for the latest calls", () => {
  const calls = ["first", "second", "third"].map((id) => ({ id }) as MigrationCall);
  expect(latestCalls(calls, 1_000)).toEqual(calls);
  // The limit is exactly the length of the last two calls as JSON, 15 + 14 = 29, so a sum equal to
  // the limit still fits, and the oldest call is dropped first.
  expect(latestCalls(calls, '{"id":"second"}{"id":"third"}'.length)).toEqual(calls.slice(1));
  // Not even the last call fits, and it is left out whole, not cut.
  expect(latestCalls(calls, 3)).toEqual([]);
});

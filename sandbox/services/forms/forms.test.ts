/*
 * Calls the forms service in a sandbox filled with samples and compares the replies with what
 * those samples hold. One sandbox serves both tests and is closed after the last. The changes in
 * the second test are all expected to be refused, so they leave the samples as the lookups need
 * them.
 */
import { afterAll, expect, test } from "vitest";
import { withSamples } from "#sandbox/samples";
import { openSandbox } from "#sandbox/testing";
import { forms } from "./index.ts";

const sandbox = await openSandbox([forms].map(withSamples));
afterAll(() => sandbox.close());

const collection = (...entries: object[]) => ({ _embedded: { collection: entries } });

// toMatchObject ignores members that aren't listed, but an array must have exactly the listed
// number of entries. That is how the first row shows that "B" finds "Brand" alone.
test.each<[string, object]>([
  ["dictionaries/damage-types/values?locale=de-AT&query=B", collection({ id: "fire", name: "Brand" })],
  ["dictionaries/damage-types/values?query=f&items-per-page=1", collection({ id: "fire" })],
  ["dictionaries/damage-types/values/hail?locale=fr", { id: "hail", name: "Hail" }],
  ["users?query=s.had", collection({ id: "s.haddad", name: "Samir Haddad", title: "Motor expert" })],
  ["groups/7101", { name: "clerks", isGroup: true }],
  ["usersandgroups?query=cler", collection({ name: "clerks", isGroup: true })],
  ["definitions?status=DRAFT", { total: 1, definitions: [{ name: "customer-feedback" }] }],
  [
    "definitions?sortBy=status desc, name desc&size=1&offset=1",
    { total: 5, definitions: [{ versionId: "claim-notice-v2" }], _links: { next: {} } },
  ],
  ["definitions?sortBy=color", { status: 400 }],
  ["definitions/claim-notice?versionId=fraud-report-v1", { status: 404 }],
])("GET %s", async (path, body) => {
  expect((await sandbox.call("GET", `/ui/v2/${path}`)).body).toMatchObject(body);
});

test("a form needs JSON texts, a free name and an ACL that exists; a change needs the time of the last one", async () => {
  const form = {
    namespace: "claims",
    name: "new",
    defaultLocale: "en",
    content: { schema: "{}", design: "{}" },
  };
  // Each fault replaces one member of an otherwise complete form, so a refusal points to that
  // member.
  const faults = [{ content: { schema: {}, design: "{}" } }, { aclId: "a1" }, { name: "fraud-report" }];
  const replies = await Promise.all([
    ...faults.map((fault) => sandbox.call("POST", "/ui/v2/definitions", { ...form, ...fault })),
    sandbox.call("PATCH", "/ui/v2/definitions/fraud-report", form),
  ]);
  // Promise.all keeps the order of the calls: a schema that isn't text, an unknown ACL, a taken
  // name, and a PATCH without If-Unmodified-Since.
  expect(replies.map(({ status }) => status)).toEqual([400, 400, 409, 428]);
});

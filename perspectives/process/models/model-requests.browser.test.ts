/*
 * Tests how models are read, stored, replaced, deleted and checked, against a fake service instead
 * of a real one. A test fills `answers` with replies by request line, calls the function, then
 * compares its result and often the requests in `sent`. The same request line gets the same reply
 * until a test changes `answers`, which some do halfway to imitate another user. `beforeEach`
 * renews `sent` but not `answers`, so a test that sends requests has to set its own.
 */
import { FlowArrowIcon } from "@phosphor-icons/react";
import { createElement } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { JsonRecord } from "#base/json";
import { failure } from "#base/result";
import { fakeService } from "#perspectives/process/services/testing";
import { useNotification } from "#shell/context";
import type { Answer, SentCall } from "#shell/net/testing";
import { nameFilter, OpenDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import { confirmShared } from "./confirm-deletion.ts";
import { deployEdited, type MayReplace } from "./deploy-edited.tsx";
import { type ModelKind, type ModelVersion, readModelVersion } from "./model-kind.ts";
import { createModelList } from "./model-list.ts";
import { deleteAllVersions, readModels, storeModel } from "./model-requests.ts";
import { checkModel } from "./model-services.ts";
import { findKey } from "./referenced-models.ts";

/**
 * A minimal kind whose `open` and `import` change nothing, so that contents are compared just as
 * the tests write them.
 */
const kind: ModelKind = {
  names: { one: "model", many: "models" },
  icon: FlowArrowIcon,
  path: "/models",
  listName: "models",
  filters: { name: nameFilter("name") },
  canImport: () => true,
  fileTypes: "",
  // Models without a key count as "a", which lets tests pass contents such as `{}`.
  keyOf: ({ key }) => String(key ?? "a"),
  includedModels: "tables",
  open: (model) => model,
  import: (model) => model,
  convert: async () => failure(""),
};

/** The platform's answers by what they are asked for, such as "GET /models?key=a". */
let answers: Record<string, Answer>;
let sent: SentCall[];
const asked = () => sent.map(({ line }) => line);

beforeEach(() => {
  // A request that a test doesn't list succeeds with 204 and no body, which is why successful
  // deletions needn't be listed.
  sent = fakeService(({ line }) => answers[line] ?? 204);
});

/**
 * The ids are positions: `versionsOf("a", "t")` gives "a" the id "0" and "t" the id "1". The
 * expected ids below rest on this.
 */
const versionsOf = (...keys: string[]) => ({
  _embedded: { models: keys.map((key, index) => ({ id: `${index}`, key })) },
});

// Id 1 belongs to "a" and is left out, so four deletions are sent. Id 2 answers 404 but is gone
// from the list by then, so it counts as deleted. Id 3 is refused, which leaves 4 - 1 = 3 and one
// problem.
test("all versions of a key go, those of similar keys stay, and failures aren't counted", async () => {
  const list = "GET /models?latestVersion=false&offset=0&count=1000&key=a%26b";
  answers = {
    [list]: versionsOf("a&b", "a", "a&b", "a&b", "a&b"),
    "DELETE /models/2": 404,
    "DELETE /models/3": Response.json({ message: "In use" }, { status: 409 }),
  };
  // Runs after the versions are listed and before the first deletion, so the ids to delete still
  // come from the earlier answer.
  const confirm = async () => {
    // Meanwhile somebody else deletes one.
    answers[list] = versionsOf("a&b", "a");
    return true;
  };
  expect(await deleteAllVersions(kind, "a&b", confirm)).toEqual({ deleted: 3, problems: ["In use"] });
  expect(asked().filter((line) => line.startsWith("DELETE"))).toEqual(
    [0, 2, 3, 4].map((id) => `DELETE /models/${id}`),
  );
});

test("deleting a subscription's model asks before the tenant's versions go with it", async () => {
  const [own, shared] = ["SUBSCRIPTION", "TENANT"].map((deploymentSpace) =>
    readModelVersion({ id: deploymentSpace, name: "Payout", deploymentSpace }),
  ) as [ModelVersion, ModelVersion];
  // The question appears in this component; without it there would be no Cancel button to click.
  render(createElement(OpenDialog));
  expect(await confirmShared(own, [own])).toBe(true);
  expect(await confirmShared(shared, [own, shared])).toBe(true);
  // Not awaited yet, because the promise settles only once the dialog is answered. The two calls
  // before it settle without a click.
  const answer = confirmShared(own, [own, shared]);
  await page.getByRole("dialog", { name: "Delete Payout for the whole tenant" }).getByText("Cancel").click();
  expect(await answer).toBe(false);
});

test("a reference to an older version is known by its model's key, and one to a deleted version isn't", async () => {
  const path = "GET /workflow/v1/case/runtime/models";
  answers = {
    [`${path}/a%2F1?modelType=json`]: { modelContent: { properties: { case_id: "claim" } } },
    [`${path}/gone?modelType=json`]: 404,
  };
  const { signal } = new AbortController();
  // The slash in "a/1" has to be sent as %2F, or the request wouldn't match its answer. The 404
  // gives an empty key rather than an error.
  expect(await Promise.all(["a/1", "gone"].map((id) => findKey("case", id, signal)))).toEqual(["claim", ""]);
});

// After the 502, the save counts as done if the latest version has the sent content. The members
// of the first case are in another order than the sent ones, which must not matter.
test.each([
  ["the same content", { b: 2, a: 1 }, { ok: true, data: "0" }],
  ["other content", { a: 1 }, { ok: false }],
])("a save whose answer is lost, while the latest version has %s", async (_, modelContent, result) => {
  answers = {
    "POST /models": 502,
    "GET /models?latestVersion=true&offset=0&count=10&key=a": versionsOf("a"),
    "GET /models/0?modelType=json": { modelContent },
  };
  const place = { deploymentSpace: "TENANT", sourceType: null };
  expect(await storeModel(kind, place, { a: 1, b: 2 })).toMatchObject(result);
});

// The included table is sent with `c` as 3. Stored with 3 it matches, and the outer model's id "0"
// is returned; stored with 4 it doesn't, so the save fails although the outer content is the same.
test.each([
  ["too", 3, { ok: true, data: "0" }],
  ["in another version", 4, { ok: false }],
])("a save whose answer is lost, while a model that it includes is stored %s", async (_, c, result) => {
  answers = {
    "POST /models": 502,
    "GET /models?latestVersion=true&offset=0&count=10&key=a": versionsOf("a"),
    "GET /models/0?modelType=json": { modelContent: { a: 1 } },
    "GET /models?latestVersion=true&offset=0&count=10&key=t": versionsOf("a", "t"),
    "GET /models/1?modelType=json": { modelContent: { key: "t", c } },
  };
  const place = { deploymentSpace: "TENANT", sourceType: null };
  expect(await storeModel(kind, place, { a: 1, tables: [{ key: "t", c: 3 }] })).toMatchObject(result);
});

// A 201 without a body confirms the save but yields an empty id, so the latest version of the key
// is looked up and gives "0".
test("a save that is confirmed without an id finds the id of the new version", async () => {
  answers = {
    "POST /models": 201,
    "GET /models?latestVersion=true&offset=0&count=10&key=a": versionsOf("a"),
  };
  const place = { deploymentSpace: "TENANT", sourceType: null };
  expect(await storeModel(kind, place, {})).toEqual({ ok: true, data: "0" });
});

const table = (c: number) => ({ tables: [{ key: "t", c }] });

// Each case has the id of the opened version (null for a new model or a file), the model to save,
// the names that the question must list, and the key it was opened with, "a" by default. The
// stored "a" has the id "0", so opening "1" means that another version is the latest now.
test.each<[string, string | null, JsonRecord, string[], string?]>([
  ["the opened version, still the latest", "0", {}, []],
  ["a version that isn't the latest any more", "1", {}, ["a"]],
  ["a new model with the key of a stored one", null, {}, ["a"]],
  ["a model that was deleted meanwhile", "0", { key: "gone" }, ["gone"], "gone"],
  ["a model that has got a free key", "0", { key: "gone" }, []],
  ["a model with a table that is stored so", "0", table(3), []],
  ["a model with a table that its editor has changed", "0", table(4), []],
  ["a file with another table than the stored one", null, { key: "new", ...table(4) }, ["t"]],
])("it asks once about all that is replaced or comes back: %s", async (_, id, model, replaced, key = "a") => {
  answers = {
    "POST /models": Response.json({ id: "2" }, { status: 201 }),
    "GET /models?latestVersion=true&offset=0&count=10&key=a": versionsOf("a"),
    "GET /models?latestVersion=true&offset=0&count=10&key=t": versionsOf("a", "t"),
    "GET /models/1?modelType=json": { modelContent: { key: "t", c: 3 } },
    "GET /models?latestVersion=true&offset=0&count=10&key=gone": versionsOf(),
    "GET /models?latestVersion=true&offset=0&count=10&key=new": versionsOf(),
  };
  // An opened version brings the content that it had, with the table at 3. That is how a table
  // changed to 4 in the editor differs from a file's table, which has no such content to compare
  // with.
  const opened = { id, key, deploymentSpace: "TENANT", sourceType: null, ...(id && { json: table(3) }) };
  // Declines each question, so a case that asks must end with null and without a POST.
  const decline = vi.fn<MayReplace>(async () => false);
  const stored = await deployEdited(kind, createModelList(kind), opened, model, decline);
  // Compares the calls as a whole: one call with all names together, or no call at all.
  expect(decline.mock.calls.map(([models]) => models.map(({ name }) => name))).toEqual(
    replaced.length > 0 ? [replaced] : [],
  );
  expect([stored === null, asked().includes("POST /models")]).toEqual([
    replaced.length > 0,
    replaced.length === 0,
  ]);
});

// Version 2 is the latest at first, and version 3 is stored during the first question. The consent
// to replace 2 doesn't cover 3, so a second question follows; nothing changes during that one, and
// a single POST is sent.
test("it asks again about a version that somebody stores while it asks", async () => {
  const store = (version: number) => {
    const models = [{ id: `${version}`, key: "a", version }];
    answers = { "GET /models?latestVersion=true&offset=0&count=10&key=a": { _embedded: { models } } };
  };
  store(2);
  const opened = { id: "1", key: "a", deploymentSpace: "TENANT", sourceType: null };
  const mayReplace = vi.fn<MayReplace>(async () => {
    if (mayReplace.mock.calls.length === 1) store(3);
    return true;
  });
  await deployEdited(kind, createModelList(kind), opened, {}, mayReplace);
  expect(mayReplace.mock.calls.map(([[replaced]]) => /version \d/.exec(replaced?.text ?? "")?.[0])).toEqual([
    "version 2",
    "version 3",
  ]);
  expect(asked().filter((line) => line === "POST /models")).toHaveLength(1);
});

test("a list asks for its page, filters, order and subscription in the service's order", async () => {
  answers = {};
  await readModels(kind, {
    page: 2,
    rowsPerPage: 25,
    sort: "name",
    order: "desc",
    filters: [{ column: "name", operator: "like", filter: "abc" }],
    scope: { currentOnly: true },
    signal: new AbortController().signal,
  });
  // The whole line is compared, so the order of the parameters counts. Page 2 of 25 rows starts at
  // offset 50, as pages count from 0, and %25 is the encoded % on both sides of the text.
  expect(asked()).toEqual([
    "GET /models?latestVersion=true&offset=50&count=25&nameLike=%25abc%25&sort=name&order=desc&filterByCurrentSubscription=true",
  ]);
});

test.each<[string, Answer, string]>([
  ["an empty list", [], "Model is valid"],
  ["another body", {}, "Model is valid"],
  ["problems", [{ problem: "P" }], "P"],
  ["a refusal with a bare list", Response.json([{ problem: "P" }], { status: 400 }), "P"],
  ["a refusal", Response.json({ validationErrors: [{ problem: "P" }] }, { status: 400 }), "P"],
  [
    "a web page",
    new Response("<html>", { headers: { "content-type": "text/html" } }),
    "could not be checked",
  ],
])("a model is judged by %s", async (_, answer, shown) => {
  answers = { "POST /check": answer };
  const issues: object[] = [];
  await checkModel("/check", {}, (found) => issues.push(...found));
  // Problems reach the callback while other outcomes show in the notification, so both are joined
  // and searched for the text.
  expect(JSON.stringify(issues) + useNotification.getState().current?.text).toContain(shown);
});

/*
 * Runs the migration engine against a sandbox with two subscriptions and compares what arrives
 * with what was there. beforeEach builds the sandbox and the source tree anew. newMigration and
 * reimport both go through open, whose transport notes a request in sent and then hands it to
 * network; a test replaces network to lose, refuse or change answers. migrate is for runs that
 * must succeed, while tests of failures call run themselves. These variables are shared, so the
 * tests can't run side by side.
 */
import { setTimeout as wait } from "node:timers/promises";
import axios from "axios";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { readRecord } from "#base/json";
import { publicationRequest } from "#content/publications";
import { withSamples } from "#sandbox/samples";
import { administration } from "#sandbox/services/admin";
import { contentMetadata } from "#sandbox/services/cms";
import { publications } from "#sandbox/services/publications";
import { retention } from "#sandbox/services/retention";
import { signIn } from "#sandbox/services/signin";
import { contentStorage } from "#sandbox/services/storage";
import { workspaces } from "#sandbox/services/workspaces";
import { mainSubscription, secondSubscription } from "#sandbox/tenant";
import { openSandbox } from "#sandbox/testing";
import { useAppContext } from "#shell/context";
import { type ApiRequest, type RawResponse, send } from "#shell/net";
import {
  defaultOptions,
  exportMigrationState,
  importMigrationState,
  Migration,
  type MigrationState,
  newState,
} from "../perspectives/content/migration/engine/index.ts";
import { any, buildTree, type Content, contentOf, describeTree, workspaceType } from "./migration-content.ts";

// The app's own transport, without a page and a proxy.
const { adapter } = axios.defaults;
beforeAll(() => {
  axios.defaults.adapter = "fetch";
  useAppContext.setState({ useProxy: false });
});
afterAll(() => {
  axios.defaults.adapter = adapter;
  useAppContext.setState(useAppContext.getInitialState());
});

const destinationId = "subscription-root";
/**
 * The folder in which the tests look for the copies; the engine is given the word in destinationId
 * instead of this id.
 */
const destinationRoot = `root-${secondSubscription.id}`;
const clientSecret = "claims-service-secret";

let sandbox: Awaited<ReturnType<typeof openSandbox>>;
let source: Content;
let destination: Content;
let tree: Awaited<ReturnType<typeof buildTree>>;
let sent: ApiRequest[];
/** What stands between the engine and the sandbox. */
let network: (request: ApiRequest, pass: () => Promise<RawResponse>) => Promise<RawResponse>;

beforeEach(async () => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  const services = [
    administration,
    signIn(3600),
    contentMetadata,
    contentStorage,
    retention,
    workspaces,
    publications,
  ];
  sandbox = await openSandbox(services.map(withSamples));
  source = contentOf(sandbox, mainSubscription);
  destination = contentOf(sandbox, secondSubscription);
  tree = await buildTree(source);
  sent = [];
  network = (_, pass) => pass();
});
afterEach(() => sandbox.close());

const open = (state: MigrationState) =>
  new Migration(state, {
    readToken: () => source.token,
    // Cuts waits short: a pause of 5000 milliseconds takes 100, and one of 0 returns without a
    // timer.
    pause: async (milliseconds) => void (milliseconds && (await wait(100))),
    transport(request, signal) {
      // Noted before network is called, so inside network sent.length already counts the current
      // request.
      sent.push(request);
      // Node doesn't resolve sub-domains of localhost.
      return network(request, () => send({ ...request, url: request.url.replace("//css.", "//") }, signal));
    },
  });

function newMigration(connection: Partial<MigrationState["envConfigWrite"]> = {}): Migration {
  // Reads tree.root when called, so a test can point the migration to another folder beforehand.
  const state = { ...newState(), rootId: tree.root, destinationId };
  const baseUrl = sandbox.address;
  Object.assign(state.envConfigRead, { baseUrl, tenantId: mainSubscription.tenantId });
  Object.assign(state.envConfigWrite, {
    baseUrl,
    tenantId: secondSubscription.tenantId,
    clientId: "claims-service",
    clientSecret,
    userId: "m.keller@nw.example",
    ...connection,
  });
  return open(state);
}

/** The migration as it comes back from an exported file. */
function reimport({ state }: Migration): Migration {
  // Goes through text, so that only what JSON can hold survives, and the new Migration starts with
  // nothing from the old one's memory.
  const file = JSON.stringify(exportMigrationState(state, "phrase"));
  return open(importMigrationState(JSON.parse(file), "phrase") as MigrationState);
}

const failures = ({ state }: Migration) =>
  state.objectsArray
    .filter(({ status }) => status === "ERROR")
    .map(({ name, failure }) => `${name}: ${failure}`);

/**
 * GraphQL queries are sent by POST but only read, so they don't count; a mutation does. Without a
 * query the text is "undefined", which doesn't start with "query" either.
 */
const isWrite = ({ method, url, data }: ApiRequest) =>
  method !== "get" && !url.endsWith("/token") && !String(readRecord(data).query).startsWith("query");

/**
 * What a call gives when no answer came, told by status -1. Tests spread it and set another status
 * to make a refusal.
 */
const noAnswer: RawResponse = { status: -1, data: {}, headers: {}, finalUrl: "", message: "Network Error" };

async function expectEqualTrees() {
  expect(await describeTree(destination, destinationRoot)).toEqual(await describeTree(source, tree.root));
}

/**
 * Runs to the end in one go and fails the test on a failed item or an error, but lets warnings
 * pass. Failures are compared first, as they name the item.
 */
async function migrate(options = {}, connection = {}): Promise<Migration> {
  const migration = newMigration(connection);
  const outcome = await migration.run({ ...defaultOptions, ...options });
  expect(failures(migration)).toEqual([]);
  expect(outcome.isError ? outcome.message : "").toBe("");
  return migration;
}

test("a tree arrives equal; a second run writes nothing with skip, and fails with error", async () => {
  const { state, items } = await migrate();
  await expectEqualTrees();
  // In this tree folders are numbered from 0002, files and objects from 5000, and the relation
  // gets a number from 9000 up.
  expect(items.childrenOf("").map(({ indent, name }) => `${indent} ${name}`)).toEqual([
    "0002 Claim O'Brien & Sons",
    "0003 Hail",
    "0004 Yard",
    "5000 Brandt",
    "5001 car.txt",
    expect.stringMatching(/^9\d{3} replaces$/),
  ]);
  // The folder of this location is copied after the workspace type.
  expect((await destination.call("GET", workspaceType)).workspace_type_locations).toEqual([
    { id: items.withKey("0004")?.newId, include_subfolders: true },
  ]);
  expect(await destination.list(`${any(state.idMap[tree.letter])}/history`)).toContainEqual(
    expect.objectContaining({
      event_user: "m.keller",
      event_message: "Object was migrated from tenantId nordwind-dev",
    }),
  );
  // The quotes show that the number stayed a string; as a JavaScript number it would end in 2.
  expect(JSON.stringify(state.callArray)).toContain('"card_number":"9007199254740993"');

  sent = [];
  const second = await migrate({ conflictResolution: "skip" });
  expect(second.state.objectsArray).toHaveLength(state.objectsArray.length);
  // Not through migrate, which would reject the failures that are expected here.
  const third = newMigration();
  await third.run({ ...defaultOptions, conflictResolution: "error" });
  expect(failures(third)).toContainEqual(expect.stringMatching(/^Yard: The object already exists/));
  expect(sent.filter(isWrite)).toEqual([]);
});

test("update brings over changed content and values, and replaces publications and markups", async () => {
  const options = { createViewer: true, conflictResolution: "update" };
  const connection = { viewerPublicationStoreId: true };
  await migrate(options, connection);
  // As long as before, so that only the bytes tell the difference.
  const renditions = [await source.store("letter.txt", "FIRST OF TWO")];
  await source.call("POST", `${any(tree.twin)}/nextVersion`, { renditions });
  // A 0 must arrive too, although it counts as false.
  await source.call("PATCH", any(tree.estimate), { properties: { mileage: 0 } });
  const { state } = await migrate(options, connection);
  await expectEqualTrees();
  const tagged = `/publication/api/v1/publications?contains(tags,objectId=${state.idMap[tree.estimate]})`;
  // One publication after two runs: the second has replaced the one from the first instead of
  // adding to it.
  expect((await destination.call("GET", tagged)).total).toBe(1);
});

test("markups of a publication are copied to the new publication, and a copy without one lacks them with a warning", async () => {
  const document = { url: "https://css.invalid/v3/files/1/stream", name: "a.txt", target: "css-v3://upload" };
  const request = publicationRequest({ ...document, tag: { objectId: tree.estimate } });
  const { id } = await source.call("POST", "/publication/api/v1/publications", request);
  // Belongs to the publication and not to the object, so it has no place in a copy made without a
  // publication.
  await source.saveMarkups([{ id: "m", comment: "Covers the account", source: id }]);
  const { items } = await migrate();
  expect(items.withSourceId(tree.estimate)?.warnings).toEqual([
    expect.stringMatching(/^The markups are left/),
  ]);

  const options = { createViewer: true, conflictResolution: "update" };
  const again = await migrate(options, { viewerPublicationStoreId: true });
  const copy = again.items.withSourceId(tree.estimate);
  expect(copy?.hasWarning).toBeFalsy();
  expect(await destination.readMarkups(copy?.publicationId)).toMatchObject([
    { comment: "Covers the account" },
  ]);
});

test("an object that is skipped has a warning if it lacks the ACL of its source", async () => {
  // Has the claim's name but no ACL, so the engine finds it as existing and skips it.
  await destination.create("folder/cms_folder", { name: "Claim O'Brien & Sons" });
  const { items } = await migrate({ conflictResolution: "skip" });
  expect(items.childrenOf("")[0]?.warnings).toEqual([expect.stringMatching(/without its ACL/)]);
});

test("with storage v2, a new publication is kept as a rendition, and markups follow the download link", async () => {
  const linkOf = async (content: Content, id: unknown) =>
    readRecord(readRecord((await content.call("GET", any(id)))._links)["urn:quennel:linkrel:download-media"])
      .href;
  await source.saveMarkups([{ id: "m", comment: "By link", source: await linkOf(source, tree.estimate) }]);
  const options = {
    createViewer: true,
    allVersions: false,
    markupId: "downloadLink",
    conflictResolution: "update",
  };
  const connection = { cssVersion: "v2", viewerRenditionName: "viewer.json" };
  // Narrows the migration to the claim's folder. With the twin deleted, two files remain in it,
  // the estimate and the letter, so two publications at the end mean that the second run left no
  // extra one.
  tree.root = String((await source.call("GET", any(tree.estimate))).parent_folder_id);
  await source.call("DELETE", any(tree.twin));
  await migrate(options, connection);
  const id = (await migrate(options, connection)).state.idMap[tree.estimate];

  const link = await linkOf(destination, id);
  expect(link).toContain("/v2/content/");
  expect(await destination.readMarkups(link)).toMatchObject([{ comment: "By link" }]);
  const viewers = await destination.list(`${any(id)}/contents?filter=rendition_type eq 'viewer_rendition'`);
  expect(viewers).toHaveLength(1);
  expect(String(await destination.download(readRecord(viewers[0])))).toContain(link);
  expect((await destination.call("GET", "/publication/api/v1/publications")).total).toBe(2);
});

test("a simulation reads the whole tree, calls no destination, and can't be continued for real", async () => {
  const migration = await migrate({ simulateOnly: true, createViewer: true });
  expect(migration.state.objectsArray.map(({ category }) => category)).toContain("relation");
  // Looks for requests without the source's token. Even fetching a token for the destination would
  // show up here.
  expect(sent.filter(({ headers }) => headers.Authorization !== `Bearer ${source.token}`)).toEqual([]);
  expect(sent.filter(isWrite)).toEqual([]);
  // The mark of a simulation has to survive export and import, or a real run could take unwritten
  // objects as done.
  expect(await reimport(migration).run(defaultOptions)).toMatchObject({ isError: true });
  expect(await describeTree(destination, destinationRoot)).toEqual([]);
});

test("stopped at every few calls, exported and imported, a run ends with the same result", async () => {
  let migration = newMigration();
  let stops = 0;
  network = (request, pass) => {
    // Stops at the 1st, 3rd, 5th write and so on, as the current one is counted. The request
    // itself still goes through, although the engine has been told to stop. GraphQL and /v3/
    // writes don't cause a stop, though they count.
    if (isWrite(request) && !/graphql|\/v3\//.test(request.url) && sent.filter(isWrite).length % 2)
      migration.stop();
    return pass();
  };
  // Each stop is followed by an export and import, and the variable is replaced, so network stops
  // the run that is going on.
  for (; (await migration.run(defaultOptions)).message === "Stopped."; stops++)
    migration = reimport(migration);
  expect(stops).toBeGreaterThan(15);
  expect(failures(migration)).toEqual([]);
  await expectEqualTrees();
});

test("when the answer to each write is lost once, every failure has its reason and nothing is made twice", async () => {
  let migration = newMigration();
  const lost = new Set<string>();
  network = async (request, pass) => {
    // Taken before the request, since the engine's current item is part of it: the same call for
    // another item is lost once as well.
    const key = `${migration.state.currentId} ${request.method} ${request.url}`;
    // The sandbox carries out the write before its answer is dropped, so the engine sees a failure
    // where the object exists.
    const response = await pass();
    if (!isWrite(request) || lost.has(key)) return response;
    lost.add(key);
    return noAnswer;
  };
  // With error, an object that exists fails its item, so the engine has to know its own lost
  // copies from others.
  const options = { ...defaultOptions, conflictResolution: "error" } as const;
  // The limit of 80 keeps a run that makes no progress from looping forever.
  for (let round = 0; round < 80 && (await migration.run(options)).isError; round++) {
    expect(failures(migration)).toContainEqual(expect.stringMatching(/Cannot .*\(Network Error\)$/));
    migration = reimport(migration);
  }
  expect(failures(migration)).toEqual([]);
  await expectEqualTrees();
  expect(await destination.list("/cms/permissions")).toHaveLength(2);
  const history = await destination.list(`${any(migration.state.idMap[tree.letter])}/history`);
  expect(history.filter(({ action_name }) => action_name === "migrate_action")).toHaveLength(1);
});

test("a file that somebody else has stored since a cut attempt isn't taken for the copy", async () => {
  const migration = newMigration();
  let theirs = "";
  network = async (request, pass) => {
    const { name, parent_folder_id } = readRecord(request.data);
    // Steps in once, at the first file that is created. theirs then holds an id and lets later
    // requests pass.
    if (theirs || request.method !== "post" || !/instances\/file/.test(request.url)) return pass();
    // The engine's own request is not passed on; a file of the same name in the same folder takes
    // its place, and the engine hears nothing.
    const renditions = [await destination.store(String(name), "theirs")];
    theirs = await destination.create("file/cms_file", { name, parent_folder_id, renditions });
    return noAnswer;
  };
  const options = { ...defaultOptions, conflictResolution: "error" } as const;
  for (let round = 0; round < 3; round++) await migration.run(options);
  expect(failures(migration)).toContainEqual(expect.stringContaining(`already exists: ${theirs}`));
});

test("a read that is answered with status 200 and nothing fails its item, and loses no content", async () => {
  const migration = newMigration();
  const emptied = new Set<string>();
  network = async ({ method, url, responseType }, pass) => {
    // An address is answered with nothing once; the next try gets the real answer.
    if (method !== "get" || emptied.has(url)) return pass();
    emptied.add(url);
    return { status: 200, data: responseType ? new Blob() : "", headers: {}, finalUrl: url };
  };
  // A round may get past only one empty answer, hence many rounds. Whether they were enough is
  // told by the comparison of the trees.
  for (let round = 0; round < 200 && (await migration.run(defaultOptions)).isError; ) round++;
  await expectEqualTrees();
});

test("a tree arrives equal where writes are confirmed by the id or the status alone", async () => {
  network = async ({ method, url }, pass) => {
    const answer = await pass();
    const { id } = readRecord(answer.data);
    const isChange = method === "patch" || /\/(acl|links)$/.test(url);
    if (isChange && answer.status < 300) return { ...answer, status: 200, data: "" };
    if (method === "post" && url.includes("/retention/")) return { ...answer, data: "" };
    // The answer shrinks to a fixed id, so nothing else about the new type or template can be
    // taken from it.
    if (method === "post" && /workspace\/types$|\/templates\?/.test(url))
      return { ...answer, data: { id: "w1" } };
    if (method === "get" || !id || !url.includes("/cms/")) return answer;
    return { ...answer, data: { id: url.includes("-definitions") ? "d1" : id } };
  };
  await migrate();
  await expectEqualTrees();
});

test("an expired token is renewed; a cut network ends the run early; the export holds no secret", async () => {
  const migration = newMigration({ grant_type: "password", password: "sandbox" });
  const { state } = migration;
  const tokens = new Set([source.token]);
  network = async (_, pass) => {
    if (state.envConfigWrite.token) tokens.add(state.envConfigWrite.token);
    // At the 40th request a token is put in that ran out 60 seconds ago. One 401 in the log below
    // shows that it was renewed after the first refusal.
    if (sent.length === 40) state.envConfigWrite.token = sandbox.tokens.sign({ sub: "m.keller" }, -60);
    return sent.length > 130 ? noAnswer : pass();
  };
  expect((await migration.run(defaultOptions)).message).toMatch(/^Stopped, since the connection is lost/);
  expect(state.callArray.filter(({ statusCode }) => statusCode === 401)).toHaveLength(1);
  for (const failure of failures(migration)) expect(failure).toMatch(/Error: .*\(Network Error\)$/);
  // After request 130 nothing is answered, so at most 6 more are tried before the run gives up.
  expect(sent.length).toBeLessThan(137);

  const exported = exportMigrationState(state, "phrase");
  // The password is searched for with its quotes, as the bare word could be part of an ordinary
  // value.
  for (const secret of [clientSecret, '"sandbox"', ...tokens]) {
    expect(JSON.stringify(exported)).not.toContain(secret);
    expect(JSON.stringify(state.callArray)).not.toContain(secret);
  }
  // The phrase is right, but the address has changed: the secret is dropped on import, so it isn't
  // sent to another host.
  const redirected = {
    ...exported,
    envConfigWrite: { ...exported.envConfigWrite, baseUrl: "https://other" },
  };
  expect(importMigrationState(redirected, "phrase")?.envConfigWrite.clientSecret).toBe("");

  network = (_, pass) => pass();
  expect(await reimport(migration).run(defaultOptions)).toEqual({ message: "Migration finished." });
  await expectEqualTrees();
});

test("a short outage is waited out, and leaves nothing to continue", async () => {
  let missed = 0;
  // Requests 61 to 63 get no answer. migrate runs only once and accepts no failure, so the engine
  // has to try again by itself.
  network = async (_, pass) => (sent.length > 60 && missed++ < 3 ? noAnswer : pass());
  await migrate();
  await expectEqualTrees();
});

test("a refused session ends the run early and is named", async () => {
  const migration = newMigration();
  const refusal = { ...noAnswer, status: 401 };
  // Refuses the source's token alone. readToken returns the same one again, so unlike the
  // destination's token it can't be renewed by the engine.
  network = async ({ headers }, pass) =>
    sent.length > 20 && headers?.Authorization === `Bearer ${source.token}` ? refusal : pass();
  expect((await migration.run(defaultOptions)).message).toMatch(/^Stopped, since your session has ended/);
});

test("a folder that is deleted after its listing is a warning; an empty one isn't", async () => {
  const [gone] = await Promise.all(
    ["Gone", "Empty"].map((name) =>
      source.create("folder/cms_folder", { name, parent_folder_id: tree.root }),
    ),
  );
  network = async ({ method, data }, pass) => {
    // The copy is made first and the source deleted right after, so the folder is gone when its
    // content is read.
    const response = await pass();
    if (method === "post" && readRecord(data).name === "Gone") await source.call("DELETE", any(gone));
    return response;
  };
  const { state } = await migrate();
  const warned = state.objectsArray.filter(({ warnings }) => warnings?.some((text) => /^Deleted/.test(text)));
  expect(warned.map(({ name }) => name)).toEqual(["Gone"]);
});

test("all that a copy lacks is a warning, also after the item failed and was tried again", async () => {
  const attributes = [{ name: "code", data_type: "string", validators: [{ pattern: "^A" }] }];
  // The type's system name begins like those of the platform.
  await source.call("POST", "/cms/namespaces", {
    name: "guards",
    display_name: "Guards",
    prefix: "cms_guards",
  });
  const type = { name: "guarded", namespace: "guards", acl_id: "acl-legal", attributes };
  const { system_name } = await source.call("POST", "/cms/type-definitions/object", type);
  // Lies outside the migrated tree, so the link and the location that point to it have no
  // counterpart in the destination.
  const outside = await source.create("folder/cms_folder", { name: "Outside" });
  const id = await source.create(`object/${system_name}`, { name: "Guarded", parent_folder_id: tree.root });
  await source.call("POST", `${any(id)}/links`, { link: outside });
  await source.call("PATCH", workspaceType, { workspace_type_locations: [{ id: outside }] });
  const approval = {
    approved_state: "approved",
    approved_date: "2025-01-01T00:00:00Z",
    approver: "m.keller",
  };
  await source.call("PUT", `${any(tree.letter)}/policies/rp-policies/approver`, approval);
  await source.call("PUT", `${any(tree.twin)}/lock`, {});

  const first = newMigration();
  // Holds back requests that carry this name, so the object fails in the first run without being
  // made.
  network = async ({ data }, pass) => (readRecord(data).name === "Guarded" ? noAnswer : pass());
  await first.run(defaultOptions);
  expect(failures(first)).toHaveLength(1);
  network = (_, pass) => pass();
  const second = reimport(first);
  expect((await second.run(defaultOptions)).message).toBe(
    "Migration finished. See the warnings for 4 items.",
  );
  const expected = [/ACL of/, /validators/, /link from/, /locations/, /approval/, /locked/];
  const warnings = second.state.objectsArray.flatMap((item) => item.warnings ?? []);
  // Once each: the second run must not repeat a warning from the first.
  expect(expected.map((text) => warnings.filter((one) => text.test(one)).length)).toEqual([1, 1, 1, 1, 1, 1]);
});

test("refused side calls are warnings, and no tree stops at them", async () => {
  const refusal = { ...noAnswer, status: 403, message: "Forbidden" };
  // Refuses audit records, the question for retained objects and changes to workspace types.
  // migrate still demands a run without failures.
  network = async ({ url, method }, pass) =>
    /\/history$|\/cms\/retention\?/.test(url) || (method === "patch" && url.includes("/workspace/types/"))
      ? refusal
      : pass();
  const { state } = await migrate();
  const warnings = state.objectsArray.flatMap((item) => item.warnings ?? []);
  for (const text of [/audit record/, /retained objects/, /refuses to change/])
    expect(warnings.some((warning) => text.test(warning))).toBe(true);
});

test("a service that is busy for a moment costs no copy its retention", async () => {
  const busy = { ...noAnswer, status: 503, message: "Service Unavailable" };
  let isBusy = true;
  network = async ({ url }, pass) => {
    // Busy for a single request: the flag falls with the first such answer.
    const answer = isBusy && url.includes("/cms/retention?") ? busy : await pass();
    if (answer === busy) isBusy = false;
    return answer;
  };
  const first = newMigration();
  await first.run(defaultOptions);
  const second = reimport(first);
  await second.run(defaultOptions);
  expect(second.state.objectsArray.flatMap((item) => item.warnings ?? []).join()).not.toMatch(/retained/);
  await expectEqualTrees();
});

test("an owner whom the destination doesn't know is left out with a warning", async () => {
  const refusal = { ...noAnswer, status: 400, data: { details: "Unknown identity: someone" } };
  network = async ({ data }, pass) => (readRecord(data).owner ? refusal : pass());
  const { state, items } = await migrate({ includeRenditions: false });
  expect(state.inexistentUsers).toEqual(["m.keller@nw.example", "p.raman@nw.example"]);
  expect(items.withSourceId(tree.estimate)).toMatchObject({ hasWarning: true, status: "CREATED" });
});

test("versions and keys carry over pages of 100; without all versions only the latest is copied", async () => {
  const root = await source.create("folder/cms_folder", { name: "Long" });
  const renditions = [await source.store("a.txt", "a")];
  let id = await source.create("file/cms_file", { name: "z.txt", parent_folder_id: root, renditions });
  // 101 entries and the file make 102 children, and the file ends with 102 versions, so both pass
  // the page limit of 100.
  for (let count = 1; count <= 101; count++) {
    await source.create("object/cms_object", { name: `entry ${count}`, parent_folder_id: root });
    id = String((await source.call("POST", `${any(id)}/nextVersion`, { description: `${count}` })).id);
  }
  tree.root = root;
  const latestOnly = await migrate({ allVersions: false, simulateOnly: true });
  // Numbers start at 5000 and go by name, so the 101 entries take 5000 to 5100 and z.txt gets
  // 5101.
  expect(latestOnly.items.childrenOf("5101")).toMatchObject([{ objectId: id, prevVersionId: "" }]);
  const { items } = await migrate({ includeMarkups: false, includeRenditions: false });
  // The link to the previous version has to hold around the place where one page of 100 ends and
  // the next begins.
  expect(items.withKey("5101-0100")?.prevVersionId).toBe(items.withKey("5101-0099")?.objectId);
  await expectEqualTrees();
});

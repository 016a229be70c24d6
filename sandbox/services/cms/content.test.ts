/*
 * Tests the content service through its HTTP interface, together with storage and retention, all
 * filled with samples. One sandbox serves every test and its state carries over, so the tests make
 * objects of their own and search for them by name, id or folder. The helpers build on each other:
 * upload stores a blob, file makes an object from it, and ok, refused and list check the status of
 * each call they make. Calls run as m.keller unless others are given, such as colleague.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { withSamples } from "#sandbox/samples";
import { retention } from "#sandbox/services/retention";
import { contentStorage } from "#sandbox/services/storage";
import { openSandbox } from "#sandbox/testing";
import { contentMetadata } from "./index.ts";

/**
 * Holds just the fields that the tests read from an object.
 */
interface Content {
  id: string;
  name: string;
  type: string;
  latest: boolean;
  acl_id?: string;
  /**
   * A text such as "2.0", not a number.
   */
  version_no: string;
  properties: Record<string, unknown>;
  /**
   * Keyed by trait, then by the name of the trait's instance, then by attribute, as in nw_fraud,
   * june, score.
   */
  traits: Record<string, Record<string, Record<string, unknown>>>;
  /**
   * Missing while nobody holds a lock.
   */
  lock_owner?: { email: string };
  _links: Record<string, { href: string }>;
}

interface Listed {
  total: number;
  _embedded: { collection: Content[] };
  /**
   * The next link is missing on the last page, which ends the paging loop below.
   */
  _links: { next?: { href: string } };
}

const FILES = "/cms/instances/file";
const FOLDERS = "/cms/instances/folder/cms_folder";
const ANY = "/cms/instances/any/cms_any";
/**
 * Somebody else without any roles, for calls that a lock must keep out.
 */
const colleague = { claims: { sub: "a.okafor", role: [] } };

let platform: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  // Uploads need the storage and holds need retention, so all three services run in one sandbox.
  platform = await openSandbox([contentMetadata, contentStorage, retention].map(withSamples));
});
afterAll(() => platform.close());

async function list(path: string, filter?: string) {
  // Some paths bring a query of their own, and a second question mark would spoil it.
  const mark = path.includes("?") ? "&" : "?";
  // Without a filter nothing is added, so the total is asked for only if the path does so itself.
  const query = filter ? `${mark}include-total=true&filter=${encodeURIComponent(filter)}` : "";
  const { status, body } = await platform.call<Listed>("GET", path + query);
  expect(status, JSON.stringify(body)).toBe(200);
  return { total: body.total, items: body._embedded.collection, next: body._links.next?.href };
}

async function ok<T = Content>(method: string, path: string, body?: unknown, status = 200): Promise<T> {
  const answer = await platform.call<T>(method, path, body);
  // The second argument of expect shows the answer's body when the status is wrong, which tells
  // why a call failed.
  expect(answer.status, JSON.stringify(answer.body)).toBe(status);
  return answer.body;
}

async function refused(
  method: string,
  path: string,
  body: unknown,
  status: number,
  errorCode: string,
  by = {},
) {
  // Many refusals share a status, so the error code is checked with it.
  expect(await platform.call(method, path, body, by)).toMatchObject({ status, body: { errorCode } });
}

/**
 * Stores the four bytes "text" and gives a rendition that a new file can name. Each call makes a
 * new blob, so no two files share one by accident.
 */
async function upload(name = "a.txt") {
  const form = new FormData();
  form.append("file", new Blob(["text"], { type: "text/plain" }), name);
  const { id } = await ok<{ id: string }>("POST", "/v3/files/fromStream", form, 201);
  return { name, blob_id: id, rendition_type: "primary", source: "FILE_ID" };
}

async function folder(name: string, parent?: string) {
  return ok("POST", FOLDERS, { name, parent_folder_id: parent }, 201);
}

/**
 * The details are spread last, so a test can replace the name, the parent or the renditions.
 */
async function file(name: string, parent?: string, details = {}, type = "cms_file") {
  return ok(
    "POST",
    `${FILES}/${type}`,
    { name, parent_folder_id: parent, renditions: [await upload(name)], ...details },
    201,
  );
}

test("the app's first calls tell where content is and who is there", async () => {
  const service = await ok("GET", "/cms/service");
  expect(service._links["urn:quennel:linkrel:upload"]?.href).toMatch(/\/v3\//);
  expect((await list("/cms/categories?page=1&items-per-page=100")).items).toContainEqual({
    name: "file",
    base_type_system_name: "cms_file",
  });
  expect(await ok("GET", "/cms/tenants/nordwind-dev")).toMatchObject({
    searchVersion: "2",
    auditVersion: "2",
  });
  const users = await list(
    "/cms/subscription-users?include-tenant-user=true&include-total=true&page=1&items-per-page=1000",
  );
  expect(users.items).toContainEqual(
    expect.objectContaining({ email: "m.keller@nw.example", status: "ACTIVE" }),
  );
  // The app looks for an optional file. When it isn't there, the answer must be an empty list and
  // not an error.
  const config = await list(
    `${FOLDERS}/subscription-root/items`,
    "latest eq 'true' and name eq 'lib_app_config_file'",
  );
  expect(config).toMatchObject({ total: 0, items: [] });
});

test("lists filter by URL, sort, and page to their end by their links", async () => {
  const { id } = await folder("Paging");
  // The names mix upper and lower case, a quote and an umlaut, to try both the order and the
  // filter's quoting.
  for (const name of ["cabin.txt", "O'Brien.txt", "abc.txt", "Über.txt", "Zoo.txt"]) await file(name, id);
  await folder("sub", id);
  // The query goes in as it stands, unlike in list, so a percent sign must be written as %25.
  const names = async (query: string) =>
    (await ok<Listed>("GET", `${FOLDERS}/${id}/items?${query}`))._embedded.collection.map(({ name }) => name);

  // The pattern reads %ab% once decoded, which fits "abc" and "cabin".
  expect(await names("filter=name like '%25ab%25'&sortby=name asc")).toEqual(["abc.txt", "cabin.txt"]);
  // A quote inside a text is doubled, so O''Brien stands for O'Brien.
  expect(await names("filter=name eq 'O''Brien.txt'")).toEqual(["O'Brien.txt"]);
  // The folder stays in front even in descending order. Case doesn't count, and Ü sorts with U,
  // between O and Z.
  expect(await names("sortby=name desc")).toEqual([
    "sub",
    "Zoo.txt",
    "Über.txt",
    "O'Brien.txt",
    "cabin.txt",
    "abc.txt",
  ]);

  const seen: string[] = [];
  // Six entries at four to a page give pages of four and two, and the second has no next link.
  let next: string | undefined =
    `${platform.address}${FOLDERS}/${id}/items?page=1&items-per-page=4&sortby=name asc&include-total=true`;
  while (next) {
    // Links are full addresses, so the part before /cms is cut off for the call.
    const { total, items, next: following } = await list(next.slice(next.indexOf("/cms")));
    expect(total).toBe(6);
    seen.push(...items.map(({ name }) => name));
    next = following;
  }
  // Comparing the whole list shows that no entry is lost or repeated where the pages meet.
  expect(seen).toEqual(["sub", "abc.txt", "cabin.txt", "O'Brien.txt", "Über.txt", "Zoo.txt"]);
  await refused("GET", `${FOLDERS}/${id}/items?filter=title eq 'a'`, undefined, 400, "INVALID_FILTER");
  // Pages count from 1.
  await refused("GET", `${FOLDERS}/${id}/items?page=0`, undefined, 400, "INVALID_PAGING");
});

test("a search keeps to a tree, a folder, or named objects", async () => {
  const top = await folder("Top");
  const inner = await folder("Inner", top.id);
  const [deep, shallow] = [await file("deep.txt", inner.id), await file("shallow.txt", top.id)];
  // Gives names, in spite of its own name. They are sorted here because the searches ask for no
  // order.
  const ids = async (filter: string) => (await list(ANY, filter)).items.map(({ name }) => name).sort();

  // The tree of Top includes deep.txt, which lies one folder further down.
  expect(await ids(`IN_TREE('${top.id}') and (name eq 'deep.txt' or name eq 'shallow.txt')`)).toEqual([
    "deep.txt",
    "shallow.txt",
  ]);
  // Only direct children count here, so Inner is found but not deep.txt in it.
  expect(await ids(`IN_FOLDER('${top.id}')`)).toEqual(["Inner", "shallow.txt"]);
  // Naming an object's id doesn't widen a folder's list to what lies deeper.
  expect((await list(`${FOLDERS}/${top.id}/items`, `id eq '${deep.id}'`)).items).toEqual([]);
  expect(await ids(`latest eq 'true' and parent_folder_id eq '${inner.id}'`)).toEqual(["deep.txt"]);
  expect(await ids(`id=('${deep.id}','${shallow.id}')`)).toEqual(["deep.txt", "shallow.txt"]);
});

test("an object keeps its values as they came, long numbers too", async () => {
  // Its 19 digits are beyond 9007199254740991, up to which a JavaScript number is exact, so the
  // test keeps it as text.
  const card = "8949020000123456788";
  // Written by hand, because JSON.stringify would need a number that has already been rounded.
  const body = `{"name":"log.json","renditions":[${JSON.stringify(await upload())}],"properties":{"card_number":${card}}}`;
  const headers = { "content-type": "application/json" };
  const made = await platform.call<Content>("POST", `${FILES}/nw_telematics`, body, { headers });
  // Reads the answer as plain text, since parsing it would round the number and hide a loss. The
  // file was made as nw_telematics but is found under its base type cms_file too.
  const raw = await fetch(`${platform.address}${FILES}/cms_file/${made.body.id}`, {
    headers: {
      authorization: `Bearer ${platform.tokens.sign({ sub: "m.keller", contract_id: "nw-claims-dev", token_use: "access" }, 60)}`,
    },
  });
  expect(await raw.text()).toContain(`"card_number":${card}`);
  // The filter must compare the long number exactly as well.
  expect((await list(`${FILES}/nw_telematics`, `card_number eq ${card}`)).items).toMatchObject([
    { id: made.body.id },
  ]);
});

test("a change merges values, and refuses what doesn't fit the type", async () => {
  const made = await file(
    "e.pdf",
    undefined,
    { properties: { workshop: "Voss", mileage: 5 } },
    "nw_estimate",
  );
  const path = `${FILES}/nw_estimate/${made.id}`;
  // The request named no traits, so this instance comes from the type.
  expect(made.traits.nw_review).toHaveProperty("first");
  const changed = await ok("PATCH", path, {
    properties: { net_amount: "12.50", valid_until: "2025-07-31T00:00:00.000Z" },
    traits: { nw_fraud: { june: { score: 3 } } },
    owner: "a.okafor@nw.example",
  });
  // Workshop and mileage stay, though the change didn't name them. The text "12.50" becomes the
  // number 12.5, and the timestamp is cut to its date.
  expect(changed).toMatchObject({
    properties: { workshop: "Voss", mileage: 5, net_amount: 12.5, valid_until: "2025-07-31" },
    traits: { nw_review: { first: {} }, nw_fraud: { june: { score: 3 } } },
    owner: { email: "a.okafor@nw.example" },
  });
  // One fault for each body: text and a fraction for a whole number, a single text for a list, a
  // word for a time, an attribute that the type lacks, an empty name and an unknown owner.
  for (const [body, errorCode] of [
    [{ properties: { mileage: "many" } }, "INVALID_ATTRIBUTE_VALUE"],
    [{ properties: { mileage: 1.5 } }, "INVALID_ATTRIBUTE_VALUE"],
    [{ properties: { damage_codes: "FR-02" } }, "INVALID_ATTRIBUTE_VALUE"],
    [{ properties: { inspected_at: "soon" } }, "INVALID_ATTRIBUTE_VALUE"],
    [{ properties: { color: "red" } }, "ATTRIBUTE_NOT_FOUND"],
    [{ name: "" }, "INVALID_REQUEST"],
    [{ owner: "nobody@nw.example" }, "UNKNOWN_IDENTITY"],
  ] as const) {
    await refused("PATCH", path, body, 400, errorCode);
  }
  await refused("PATCH", path, { traits: { nw_none: { a: {} } } }, 404, "TRAIT_NOT_FOUND");
  // The same kind of request without properties fails, because this type requires a value.
  await refused(
    "POST",
    `${FILES}/nw_estimate`,
    { name: "x", renditions: [await upload()] },
    400,
    "ATTRIBUTE_REQUIRED",
  );
  await refused("POST", `${FILES}/nw_none`, { name: "x" }, 404, "TYPE_NOT_FOUND");
  // The blob was uploaded, but a rendition that leaves out its source counts as one whose blob
  // isn't found.
  await refused(
    "POST",
    `${FILES}/cms_file`,
    { name: "x", renditions: [{ ...(await upload()), source: undefined }] },
    404,
    "BLOB_NOT_FOUND",
  );
});

test("a new version has an id of its own, and only the latest can change", async () => {
  const first = await file("v.txt");
  const second = await ok(
    "POST",
    `${FILES}/cms_file/${first.id}/nextVersion`,
    { name: "v.txt", version_label: ["next"] },
    201,
  );
  expect(second.id).not.toBe(first.id);
  // The first version was 1.0, so the next is 2.0.
  expect(second).toMatchObject({ latest: true, version_no: "2.0" });
  // Making the second version must also change the first, which may no longer say it is the
  // latest.
  expect(await ok("GET", `${FILES}/cms_file/${first.id}`)).toMatchObject({ latest: false });
  await refused(
    "POST",
    `${FILES}/cms_file/${first.id}/nextVersion`,
    { name: "v.txt" },
    409,
    "VERSION_NOT_LATEST",
  );
  await refused("PATCH", `${FILES}/cms_file/${first.id}`, { name: "w.txt" }, 409, "VERSION_NOT_LATEST");
  const versions = await list(`${FILES}/cms_file/${second.id}/versions?sortby=version_no asc`);
  expect(versions.items.map(({ id }) => id)).toEqual([first.id, second.id]);
  const search = (filter: string) => list(`${FILES}/cms_file`, filter).then(({ total }) => total);
  // A search that says nothing about latest finds only the newest version. Naming both values
  // gives the older one too.
  expect(await search("name eq 'v.txt'")).toBe(1);
  expect(await search("(latest eq 'true' or latest eq 'false') and name eq 'v.txt'")).toBe(2);

  await ok("DELETE", `${FILES}/cms_file/${second.id}`, undefined, 204);
  // When the latest version is deleted, the one before it takes its place.
  expect(await ok("GET", `${FILES}/cms_file/${first.id}`)).toMatchObject({ latest: true });
});

test("a lock keeps others out until it is released", async () => {
  const { id } = await file("locked.txt");
  const path = `${FILES}/cms_file/${id}`;
  expect((await ok("PUT", `${path}/lock`, {})).lock_owner?.email).toBe("m.keller@nw.example");
  // The four refusals cover changing, locking, unlocking and deleting, all tried by somebody who
  // doesn't hold the lock.
  await refused("PATCH", path, { name: "x" }, 409, "OBJECT_LOCKED", colleague);
  await refused("PUT", `${path}/lock`, {}, 409, "OBJECT_LOCKED", colleague);
  await refused("DELETE", `${path}/lock`, {}, 409, "OBJECT_LOCKED", colleague);
  await refused("DELETE", path, undefined, 409, "OBJECT_LOCKED", colleague);
  await ok("PATCH", path, { name: "mine.txt" });
  // The holder may add a version, and the lock covers both: the old version can't be deleted, and
  // the new one has a lock to release.
  const next = `${FILES}/cms_file/${(await ok("POST", `${path}/nextVersion`, {}, 201)).id}`;
  await refused("DELETE", path, undefined, 409, "OBJECT_LOCKED", colleague);
  expect(await ok("DELETE", `${next}/lock`, {})).not.toHaveProperty("lock_owner");
  // Uses platform.call directly, because ok has no way to call as somebody else.
  expect(await platform.call("PATCH", next, { name: "x" }, colleague)).toMatchObject({ status: 200 });

  await platform.call("PUT", `${next}/lock`, {}, colleague);
  // The colleague holds this lock, yet m.keller may release it. The other way round was refused
  // above.
  await ok("DELETE", `${next}/lock`, {});
});

test("what was deleted comes back from the bin with all that it held", async () => {
  const top = await folder("Doomed");
  const inner = await folder("Inner", top.id);
  const [a, b] = [await file("a.txt", inner.id), await file("b.txt")];
  // Its source lies in the folder to be deleted and its target outside, so it shows what happens
  // when one end goes.
  const relation = await ok(
    "POST",
    "/cms/instances/relation/cms_relation",
    { name: "r", source: a.id, target: b.id },
    201,
  );
  await ok("DELETE", `${FOLDERS}/${top.id}?recycle=true`, undefined, 204);
  await refused("GET", `${FILES}/cms_file/${a.id}`, undefined, 404, "OBJECT_NOT_FOUND");
  // The relation went with its source, though its target is still there.
  await refused(
    "GET",
    `/cms/instances/relation/cms_relation/${relation.id}`,
    undefined,
    404,
    "OBJECT_NOT_FOUND",
  );
  // The bin lists only what was deleted itself. The filter names a.txt too, but that belongs to
  // the entry of its folder.
  expect((await list("/cms/deleted", "name eq 'Doomed' or name eq 'a.txt'")).items).toMatchObject([
    { id: top.id },
  ]);
  // The file can't come back alone while its folder is in the bin.
  await refused("PUT", `/cms/deleted/${a.id}/restore`, undefined, 409, "PARENT_NOT_FOUND");

  // The recursive restore brings back the inner folder, the file and the relation.
  await ok("PUT", `/cms/deleted/${top.id}/restore?recursive=true`);
  expect((await list(`${FOLDERS}/${inner.id}/items`)).items).toMatchObject([{ id: a.id }]);
  expect((await list("/cms/instances/relation/cms_relation", `source eq '${a.id}'`)).total).toBe(1);

  await ok("DELETE", `${FILES}/cms_file/${b.id}`, undefined, 204);
  // Without recycle=true a deletion is final and skips the bin.
  await refused("GET", `/cms/deleted/${b.id}`, undefined, 404, "OBJECT_NOT_FOUND");
});

test("the bin takes one version of a file or all, and gives back one or all", async () => {
  const first = await file("bin.txt");
  const second = await ok("POST", `${FILES}/cms_file/${first.id}/nextVersion`, {}, 201);
  const path = `${FILES}/cms_file/${second.id}`;
  await ok("DELETE", `${path}?recycle=true`, undefined, 204);
  // Only the second version went to the bin, so the first is the latest again.
  expect(await ok("GET", `${FILES}/cms_file/${first.id}`)).toMatchObject({ latest: true });
  // The number of the one in the bin stays taken.
  const third = await ok("POST", `${FILES}/cms_file/${first.id}/nextVersion`, {}, 201);
  await ok("PUT", `/cms/deleted/${second.id}/restore`);
  // The restored 2.0 slips in behind 3.0, which stays the latest.
  expect(await ok("GET", `${FILES}/cms_file/${third.id}`)).toMatchObject({ version_no: "3.0", latest: true });
  // Removes the third version for good, so the first two are left for the steps below.
  await ok("DELETE", `${FILES}/cms_file/${third.id}`, undefined, 204);
  await ok("DELETE", `${path}/all?recycle=true`, undefined, 204);
  await refused("GET", `${FILES}/cms_file/${first.id}`, undefined, 404, "OBJECT_NOT_FOUND");
  // Both versions are in the bin, but a file is listed there once, by its latest version.
  expect((await list("/cms/deleted", "name eq 'bin.txt'")).items).toMatchObject([{ id: second.id }]);
  await ok("PUT", `/cms/deleted/${second.id}/restore`);
  // Restoring without all-version brought back one version and left the first in the bin.
  expect((await list(`${path}/versions`)).items).toHaveLength(1);
  // Puts the second version back beside the first, so the next step can restore both at once.
  await ok("DELETE", `${path}?recycle=true`, undefined, 204);
  await ok("PUT", `/cms/deleted/${second.id}/restore?all-version=true`);
  expect((await list(`${path}/versions`)).items).toMatchObject([
    { id: first.id, latest: false },
    { latest: true },
  ]);
});

test("content goes with the last version that has it, also from the bin", async () => {
  const first = await file("gone.txt");
  const second = await ok("POST", `${FILES}/cms_file/${first.id}/nextVersion`, {}, 201);
  const other = await file("other.txt");
  // A missing link becomes an empty text, on which URL throws, so the test can't pass without an
  // address.
  const addressOf = (object: Content) =>
    new URL(object._links["urn:quennel:linkrel:download-media"]?.href ?? "");
  const statusOf = async (object: Content) => (await platform.call("GET", addressOf(object).pathname)).status;
  // The second version was made without renditions of its own and still has the content of the
  // first.
  await ok("DELETE", `${FILES}/cms_file/${first.id}`, undefined, 204);
  expect(await statusOf(second)).toBe(200);
  await ok("DELETE", `${FILES}/cms_file/${second.id}?recycle=true`, undefined, 204);
  // A version in the bin still counts as a user of its content.
  expect(await statusOf(second)).toBe(200);
  expect((await list(`/cms/deleted/${second.id}/all`)).items).toMatchObject([{ id: second.id }]);
  await ok("DELETE", `/cms/deleted/${second.id}`, undefined, 204);
  // The other file holds the same four bytes in its own blob, and that must stay.
  expect([await statusOf(second), await statusOf(other)]).toEqual([404, 200]);
});

test("a hold keeps an object, and lists it as retained", async () => {
  const { id } = await file("kept.txt");
  const path = `${FILES}/cms_file/${id}`;
  await ok("POST", `${path}/holds`, { id: "hold-01" }, 201);
  const [content] = (await list(`${path}/contents`)).items;
  // Deleting the version, all versions or just a rendition must each be refused, since each would
  // lose held content.
  for (const way of [path, `${path}/all`, `${path}/contents/${content?.id}`])
    await refused("DELETE", way, undefined, 409, "OBJECT_RETAINED");
  expect((await list("/cms/retention", "name eq 'kept.txt'")).items).toMatchObject([{ item_id: id }]);
  await ok("DELETE", `${path}/holds/hold-01`, undefined, 204);
  // The hold has been removed by now, so what follows concerns the policy alone.
  await ok("POST", `${path}/policies`, { id: "rp-claims" }, 201);
  const approval = {
    approved_state: "approved",
    approved_date: new Date().toISOString(),
    approver: "m.keller",
  };
  expect(await ok("PUT", `${path}/policies/rp-claims/approver`, approval, 201)).toMatchObject(approval);
  await ok("DELETE", `${path}/policies/rp-claims`, undefined, 204);
  // Object() gets round the type Content, which has no action_name.
  const actions = (await list(`${path}/history`)).items.map((event) => Object(event).action_name);
  // The history runs from newest to oldest, so these five are the steps above in reverse. The
  // slice leaves out older events.
  expect(actions.slice(0, 5)).toEqual([
    "delete_policy",
    "update_policy",
    "add_policy",
    "delete_hold",
    "add_hold",
  ]);
  // With the hold and the policy gone, the deletion that was refused before succeeds.
  await ok("DELETE", `${path}/all`, undefined, 204);
});

test("a hold on a folder keeps what lies in it, and one on a file keeps all versions until it ends", async () => {
  const folders = "/cms/instances/folder/cms_folder";
  // Hides the helper folder inside this test, which is why the request is written out.
  const folder = await ok("POST", folders, { name: "Lawsuit" }, 201);
  const first = await file("evidence.txt", folder.id);
  const second = await ok("POST", `${FILES}/cms_file/${first.id}/nextVersion`, {}, 201);
  // The first round holds the folder, the second only the newer version. Both must keep both
  // versions.
  for (const held of [`${folders}/${folder.id}`, `${FILES}/cms_file/${second.id}`]) {
    await ok("POST", `${held}/holds`, { id: "hold-01" }, 201);
    for (const { id } of [first, second])
      await refused("DELETE", `${FILES}/cms_file/${id}`, undefined, 409, "OBJECT_RETAINED");
    // Ended within the round, so the next one proves that its own hold is enough.
    await ok("DELETE", `${held}/holds/hold-01`, undefined, 204);
  }
  // Once the last hold has ended, the folder can go together with the file in it.
  await ok("DELETE", `${folders}/${folder.id}`, undefined, 204);
});

test("renditions are added, renamed, described and removed", async () => {
  const { id } = await file("r.txt");
  const path = `${FILES}/cms_file/${id}/contents`;
  const made = await ok<{ id: string }>(
    "POST",
    path,
    { ...(await upload("v.json")), rendition_type: "viewer_rendition" },
    201,
  );
  // The upload was sent as text/plain, yet this rendition reports the viewer's JSON type. The size
  // is that of "text".
  expect(made).toMatchObject({
    mime_type: "application/vnd.quennel+json",
    source: "FILE_ID",
    content_size: 4,
  });
  expect(await ok("PATCH", `${path}/${made.id}`, { name: "w" })).toMatchObject({ name: "w" });
  await refused("PATCH", `${path}/${made.id}`, { traits: { none: {} } }, 404, "TRAIT_NOT_FOUND");
  // The sort takes renditionType, although the field is called rendition_type in the requests.
  expect((await list(`${path}?sortby=renditionType asc`, "name eq 'w'")).total).toBe(1);
  await ok("DELETE", `${path}/${made.id}`, undefined, 204);
  // What remains is the primary rendition that the file was made with.
  expect((await list(path)).items).toHaveLength(1);
});

test("a folder's ACL replaces that of what lies in it only by force", async () => {
  const parent = await folder("Board");
  await file("agenda", parent.id);
  const own = await file("contract", parent.id);
  await ok("PUT", `${FILES}/cms_file/${own.id}/acl`, { id: "acl-legal" });
  // The round without force must come first, because the forced one overwrites the file's own
  // list.
  for (const [force, kept] of [
    [false, "acl-legal"],
    [true, "acl-everyone"],
  ]) {
    await ok("PUT", `${FOLDERS}/${parent.id}/acl?recursive=true&force=${force}`, { id: "acl-everyone" });
    const { items } = await list(`${FOLDERS}/${parent.id}/items?sortby=name asc`);
    // Sorted by name, agenda comes before contract. It had no list set on it, so it takes the
    // folder's in both rounds.
    expect(items.map(({ acl_id }) => acl_id)).toEqual(["acl-everyone", kept]);
  }
});

test("a link shows an object in a second folder, once", async () => {
  const [home, other] = [await folder("Home"), await folder("Other")];
  const { id } = await file("l.txt", home.id);
  const path = `${FILES}/cms_file/${id}/links`;
  await ok("POST", path, { link: other.id }, 201);
  // The same link a second time is refused, so the folder can't show the object twice.
  await refused("POST", path, { link: other.id }, 412, "INS_LINK_ALREADY_LINKED");
  expect((await list(`${FOLDERS}/${other.id}/items`)).items).toMatchObject([{ id }]);
  // A link is removed by the id of the folder it leads to.
  await ok("DELETE", `${path}/${other.id}`, undefined, 204);
  expect((await list(`${FOLDERS}/${other.id}/items`)).items).toEqual([]);
});

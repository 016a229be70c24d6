/*
 * Fills one subscription of the sandbox with a varied folder tree and reads such a tree back in a
 * form that can be compared. contentOf binds calls, uploads, downloads and markups to one
 * subscription; buildTree uses it to write, describeTree to read. The description leaves out or
 * replaces what differs between two subscriptions, such as ids, so that two equal trees give equal
 * values. A property that describeObject doesn't read is not compared, so whatever is added to
 * buildTree needs its counterpart there.
 */
import { createHash } from "node:crypto";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import type { openSandbox } from "#sandbox/testing";

type Sandbox = Awaited<ReturnType<typeof openSandbox>>;

/** Calls to one subscription of a sandbox that don't go through the app's code. */
export function contentOf(sandbox: Sandbox, { id, tenantId }: { id: string; tenantId: string }) {
  // The claims decide which subscription a call reaches. call hands them over as they are, while
  // download sends them signed, as the engine does with the same token.
  const claims = { sub: "m.keller", token_use: "access", tenant_id: tenantId, contract_id: id };
  const token = sandbox.tokens.sign(claims, 3600);
  // Throws on status 300 and above, with the body in the message, so callers don't check the
  // status.
  const call = async (method: string, path: string, body?: unknown): Promise<JsonRecord> => {
    const reply = await sandbox.call<JsonRecord>(method, path, body, { claims });
    if (reply.status >= 300) throw new Error(`${method} ${path}: ${JSON.stringify(reply.body)}`);
    return reply.body;
  };
  return {
    token,
    call,
    // One request without paging: whoever expects long lists must ask for a larger page in the
    // path.
    list: async (path: string, key = "collection") =>
      readList(readRecord((await call("GET", path))._embedded)[key]).map(readRecord),
    create: async (type: string, body: JsonRecord) =>
      readText((await call("POST", `/cms/instances/${type}`, body)).id),
    /** Stores content, and returns it as a rendition. */
    async store(name: string, content: string, rendition_type = "primary") {
      const form = new FormData();
      form.append("file", new Blob([content], { type: "text/plain" }), name);
      // Primary content goes to storage v3, other kinds to v2. The mark FILE_ID is set for v3
      // alone, and download tells the two apart by it.
      const isV2 = rendition_type !== "primary";
      const stored = await call(
        "POST",
        isV2 ? `/v2/tenant/${tenantId}/content` : "/v3/files/fromStream",
        form,
      );
      const blob_id = readRecord(readList(stored.entries)[0]).id;
      return { name, rendition_type, blob_id, ...(!isV2 && { source: "FILE_ID" }) };
    },
    async download({ blob_id, source }: JsonRecord) {
      const path = source ? `/v3/files/${blob_id}/stream` : `/v2/content/${blob_id}/download`;
      const answer = await fetch(sandbox.address + path, { headers: { authorization: `Bearer ${token}` } });
      return Buffer.from(await answer.arrayBuffer());
    },
    saveMarkups: (markups: JsonRecord[]) =>
      call("POST", "/markup/api/v1/graphql", {
        query: "mutation ($markups: [JSON!]!) { saveMarkups(input: { markups: $markups }) { saved { id } } }",
        variables: { markups: markups.map((markup) => ({ ...markup, type: "text" })) },
      }),
    async readMarkups(source: unknown) {
      const query = "query ($source: String!) { markups(source: $source) { id comment points parent root } }";
      const { data } = await call("POST", "/markup/api/v1/graphql", { query, variables: { source } });
      return readList(readRecord(data).markups).map(readRecord);
    },
  };
}

export type Content = ReturnType<typeof contentOf>;

export const any = (id: unknown) => `/cms/instances/any/cms_any/${id}`;

export const workspaceType = "/vrnk/api/v1/workspace/types/major_damage";

/** Builds a folder with one of everything that a migration copies. */
export async function buildTree(source: Content) {
  const { call, create, store } = source;
  const folder = (name: string, parent_folder_id?: string) =>
    create("folder/cms_folder", { name, parent_folder_id });
  const file = async (type: string, name: string, parent_folder_id: string, content: string, more = {}) =>
    create(`file/${type}`, { name, parent_folder_id, renditions: [await store(name, content)], ...more });

  const root = await folder("Move");
  // The apostrophe could end a quoted filter value early, the ampersand could split a query, and a
  // reserve of 0 is lost by a plain truth check.
  const claim = await create("folder/nw_claim", {
    name: "Claim O'Brien & Sons",
    parent_folder_id: root,
    properties: { claim_number: "K-1", reserve: 0, handler: "a.okafor" },
    traits: { nw_fraud: { check: { score: 7, indicators: ["late"] } } },
  });
  // Comes after the claim by name, so the claim's link points to a folder that is copied later
  // than the claim itself.
  const later = await folder("Yard", root);
  await call("PUT", `${any(claim)}/acl`, { id: "acl-legal" });
  await call("POST", `${any(claim)}/links`, { link: later });

  let estimate = await file("nw_estimate", "draft.txt", claim, "one", { properties: { workshop: "Brandt" } });
  const traits = { nw_fraud: { temporary: { score: 1 } } };
  for (const [content, more] of [
    ["two", { traits, version_label: ["checked"] }],
    ["three", { name: "Schätzung 3.txt", traits: { nw_fraud: { temporary: null } } }],
  ] as const) {
    const renditions = [await store(`Größe ${content}.txt`, content)];
    // Each round works on the id that the round before returned. Afterwards estimate is the third
    // and latest version, and what follows is attached to that one.
    estimate = readText((await call("POST", `${any(estimate)}/nextVersion`, { renditions, ...more })).id);
  }
  await call("PATCH", any(estimate), { owner: "p.raman@nw.example", description: "Final" });
  await call("PUT", `${any(estimate)}/acl`, { id: "acl-claims" });
  await call("POST", `${any(estimate)}/links`, { link: later });
  const contents = `${any(estimate)}/contents`;
  const summary = await call("POST", contents, await store("summary.txt", "short", "secondary"));
  await call("PATCH", `${contents}/${summary.id}`, { traits: { nw_payout: { first: { amount: 12.5 } } } });
  const viewer = JSON.stringify({
    policy: { namespace: "n", name: "SimpleCantrixView" },
    featureSettings: [],
  });
  await call("POST", contents, await store("viewer.json", viewer, "viewer_rendition"));
  // The reply comes before the note that it answers, so a copy can't rely on parents being listed
  // first.
  await source.saveMarkups([
    { id: "reply", source: estimate, comment: "Agreed", parent: "note", root: "note" },
    { id: "note", source: estimate, comment: "Too high", points: [[1, 2]] },
  ]);

  const letter = await file("nw_letter", "letter.txt", claim, "first of two");
  // Same name, type and folder as the letter; only the content tells the two apart.
  const twin = await file("nw_letter", "letter.txt", claim, "second of two");
  const [hold] = await source.list("/retention/v4/holds", "holds");
  await call("POST", `${any(letter)}/holds`, { id: hold?.holdId });
  await call("POST", `${any(letter)}/policies`, { id: "rp-policies" });
  // An empty file, and a number of 2^53 + 1: read as a JavaScript number it would become
  // 9007199254740992.
  await file("nw_telematics", "car.txt", root, "", { properties: { card_number: "9007199254740993" } });
  await create("object/nw_workshop", { name: "Brandt", parent_folder_id: root, properties: { rating: 4.5 } });
  await create("relation/nw_supersedes", { name: "replaces", source: estimate, target: letter });

  await call("PATCH", workspaceType, { workspace_type_locations: [{ id: later, include_subfolders: true }] });
  const { case_id } = await call("POST", `${workspaceType}/templates/fleet/instances`, {
    name: "Hail",
    parent_folder_id: root,
    properties: { claim_number: "W-1" },
  });
  await call("POST", `${any(case_id)}/roles/handler/members`, {
    identity: "a.okafor",
    identity_type: "user",
  });
  const [caseRoot] = await source.list(`${any(case_id)}/case-node-instance-children`);
  const [payments] = await source.list(`${any(caseRoot?.id)}/items`);
  // Nothing here creates this folder, it comes with the workspace; the new name has to be carried
  // over to the one that comes with the copy.
  await call("PATCH", any(payments?.id), { name: "Payouts" });
  await file("cms_file", "receipt.txt", readText(payments?.id), "paid");
  return { root, estimate, letter, twin };
}

/**
 * A key that the record lacks becomes undefined, which toEqual treats like a missing one.
 */
const pick = (record: JsonRecord, keys: string) =>
  Object.fromEntries(keys.split(" ").map((key) => [key, record[key]]));

/** All that a migration must keep of what lies in a folder: without ids and times, and with content as digests. */
export async function describeTree(content: Content, folderId: unknown): Promise<JsonRecord[]> {
  // The page size covers up to 1000 children, as list reads a single page.
  const filter = `parent_folder_id eq '${folderId}'&sortby=name asc&items-per-page=1000`;
  const children = await content.list(`/cms/instances/any/cms_any?filter=${filter}`);
  // Goes down into each child, files included, and ends where a listing is empty. Of versions 1, 2
  // and 3 the last is cut off, since it is the object itself, so earlier describes 1 and 2.
  const described = await Promise.all(
    children.map(async (object) => ({
      ...(await describeObject(content, object)),
      children: await describeTree(content, object.id),
      earlier: await Promise.all(
        (await content.list(`${any(object.id)}/versions?items-per-page=1000`))
          .slice(0, -1)
          .map((version) => describeObject(content, version)),
      ),
    })),
  );
  // Objects of the same name have no order of their own.
  return described.sort((a, b) => JSON.stringify(a.renditions).localeCompare(JSON.stringify(b.renditions)));
}

/**
 * Ids mean nothing in another subscription, so links, relations and ACLs are given by name, and
 * retention by title.
 */
async function describeObject(content: Content, object: JsonRecord) {
  const { call, list } = content;
  const path = any(object.id);
  const nameOf = async (id: unknown) => (await call("GET", any(id))).name;
  const titles = async (kind: string) => (await list(`${path}/${kind}`)).map(({ title }) => title);
  const acl = object.acl_id ? await call("GET", `/cms/permissions/${object.acl_id}`) : {};
  // Looked up from the source's side, so a relation is described once, with the object it starts
  // from.
  const relations = await list(`/cms/instances/relation/cms_relation?filter=source eq '${object.id}'`);
  const markups = await content.readMarkups(object.id);
  // Replaces a markup's id by its comment: the reply from buildTree is described with "Too high"
  // as parent and as root, the note with undefined.
  const commentOf = (id: unknown) => markups.find((markup) => markup.id === id)?.comment;
  return {
    ...pick(
      object,
      "category type name description properties traits version_no version_label mime_type case_node",
    ),
    owner: readRecord(object.owner).email,
    template: readRecord(object.case_instance).type,
    acl: [
      acl.name,
      readList(acl.permits).map((permit) => pick(readRecord(permit), "email group_name permissions")),
    ],
    retention: [await titles("policies"), await titles("holds")],
    roles: await list(`${path}/roles`, "urn:jxo:roles"),
    links: await Promise.all(readList(object.linked_parent_folder_ids).map(nameOf)),
    relations: await Promise.all(
      relations.map(async ({ type, name, target }) => [type, name, await nameOf(target)]),
    ),
    markups: markups.map(({ comment, points, parent, root }) => [
      comment,
      points,
      commentOf(parent),
      commentOf(root),
    ]),
    renditions: await Promise.all(
      (await list(`${path}/contents?sortby=name asc`)).map(async (rendition) => {
        // Reads the stored bytes themselves, so content that was lost or mixed up shows even where
        // the metadata agree.
        const bytes = await content.download(rendition);
        return {
          ...pick(rendition, "name rendition_type mime_type traits"),
          // A viewer rendition describes a publication, which the destination makes anew.
          content:
            rendition.rendition_type === "viewer_rendition"
              ? JSON.parse(bytes.toString()).policy.name
              : createHash("sha256").update(bytes).digest("hex"),
        };
      }),
    ),
  };
}

import "fake-indexeddb/auto";
import { afterAll, beforeEach, expect, test, vi } from "vitest";
import { withSamples } from "#sandbox/samples";
import { forms } from "#sandbox/services/forms";
import { openSandbox } from "#sandbox/testing";
import type { FormClientConfig } from "./config.ts";
import { FormClient } from "./form-client.ts";
import { generateUIRuntimeDef } from "./schema/scaffold.ts";
import { requireUsableForm } from "./schema/stored-form.ts";
import { FormServiceClient } from "./service/form-service-client.ts";
import { AclStore } from "./store/acl-store.ts";
import { DraftRegistry } from "./store/draft-registry.ts";
import { FormsIndexedDb } from "./store/forms-indexed-db.ts";
import { boundControls, definitionOf, grid, newForm, text } from "./testing/schemas.ts";

const sandbox = await openSandbox([forms].map(withSamples));
afterAll(() => sandbox.close());

/** Runs before each request is sent. */
let beforeRequest: (method: string) => unknown;

const config: FormClientConfig = {
  baseUrl: sandbox.address,
  themes: { Nordwind: { label: { en: "Nordwind" }, namespace: "claims" } },
  async request(url, { method = "GET", body, headers }) {
    await beforeRequest(method);
    const path = url.replace(sandbox.address, "");
    const reply = await sandbox.call(method, path, body, { headers: headers as Record<string, string> });
    return new Response(reply.body ? JSON.stringify(reply.body) : null, { status: reply.status });
  },
};

const client = new FormClient(config, { supportedLocales: ["en", "de"] });
/** Someone else, who has no drafts here. */
const colleague = new FormServiceClient(config);

beforeEach(() => {
  beforeRequest = () => {};
});

const goOffline = (method?: string) => {
  beforeRequest = (sent) => (!method || sent === method) && Promise.reject(new Error("No network"));
};
const read = async (localReference: string) => (await client.getForm({ localReference })).data;
const rename = (localReference: string, displayName: string) =>
  client.updateForm({ localReference, form: { displayName } });

async function createSaved(name: string) {
  const localReference = await client.createForm(newForm(name));
  const { id = "" } = await client.saveForm({ localReference });
  return { localReference, id };
}

test("a form is created, saved, published, changed in a new version and deleted", async () => {
  const german = { de: { schema: { properties: { title: { title: "Titel" } } } } };
  const more = { localizations: german, additionalSchemas: [{ $id: "row", properties: { name: text() } }] };
  const first = await client.createForm(newForm("life"));
  const parameters = newForm("life", definitionOf({ title: text(), items: grid("row") }, more));
  const localReference = await client.createForm({ ...parameters, versionLabels: "a,b" });
  expect(localReference).toBe(first);
  await expect(client.publishForm({ localReference })).rejects.toThrow(
    "Form must be saved before it is published",
  );

  const created = await read(localReference);
  const [{ id: definitionId = "" }] = await Promise.all([
    client.saveForm({ localReference }),
    client.saveForm({ localReference }),
  ]);
  await rename(localReference, "Published");
  const published = await client.publishForm({ localReference });
  expect(published.version).toMatchObject({
    status: "PUBLISHED",
    displayName: "Published",
    versionLabels: ["a", "b"],
  });

  await rename(localReference, "Next");
  const next = await client.saveForm({ localReference });
  expect(next.version.status).toBe("DRAFT");
  expect(await colleague.getFormVersionIds(definitionId, true)).toEqual([
    next.version.id,
    published.version.id,
  ]);
  expect(await client.listRemoteForms({ name: "life", size: 9 })).toMatchObject({
    total: 1,
    forms: [{ version: next.version }],
  });

  await client.deleteForm({ localReference });
  const loaded = await read(await client.loadForm({ namespace: "test", name: "life" }));
  expect(loaded).toMatchObject({ status: "PUBLISHED", hasUnsavedChanges: false, currentLocale: "en" });
  expect(loaded.content).toMatchObject(created.content);

  await expect(client.deleteRemoteForm({ definitionId })).rejects.toThrow("only be deleted with force");
  await client.deleteRemoteForm({ definitionId, allVersions: true, force: true });
  expect(await client.listLocalForms({ name: "life" })).toEqual([]);
  expect((await client.listRemoteForms({ name: "life" })).total).toBe(0);
});

test("a stale draft is neither saved nor published, and stays, until it may replace the newer version", async () => {
  const { localReference, id } = await createSaved("stale");
  await colleague.updateForm({ ...(await colleague.getFormById(id)), displayName: "Theirs" });
  await expect(client.publishForm({ localReference })).rejects.toThrow("was changed");
  await rename(localReference, "Mine");
  await expect(client.saveForm({ localReference })).rejects.toThrow("was changed");
  expect(await read(localReference)).toMatchObject({ displayName: "Mine", hasUnsavedChanges: true });
  const newer = await client.findNewerForm({ localReference });
  expect(newer?.version).toMatchObject({ displayName: "Theirs", status: "DRAFT" });
  const replacedUpdateTime = newer?.version.updateTime;
  await colleague.updateForm({ ...(await colleague.getFormById(id)), displayName: "Theirs again" });
  await expect(client.saveForm({ localReference, replacedUpdateTime })).rejects.toThrow("was changed");

  const latest = await client.findNewerForm({ localReference });
  await client.saveForm({ localReference, replacedUpdateTime: latest?.version.updateTime });
  expect(await client.findNewerForm({ localReference })).toBeUndefined();
  expect((await client.publishForm({ localReference })).version.displayName).toBe("Mine");
});

test("a write whose answer is lost counts, and the next one isn't stale", async () => {
  const forgetful = new FormClient({
    ...config,
    async request(url, init) {
      const response = await config.request?.(url, init);
      if (!response || init.method !== "GET") throw new Error("No answer");
      return response;
    },
  });
  const localReference = await forgetful.createForm(newForm("unanswered"));
  await forgetful.saveForm({ localReference });
  await rename(localReference, "Second");
  await forgetful.publishForm({ localReference });
  expect(await read(localReference)).toMatchObject({ status: "PUBLISHED", hasUnsavedChanges: false });
  await rename(localReference, "Third");
  goOffline("PATCH");
  await expect(forgetful.saveForm({ localReference })).rejects.toThrow("No network");
  beforeRequest = () => {};
  expect((await client.saveForm({ localReference })).version.displayName).toBe("Third");
});

test("a deletion that is repeated after a lost answer succeeds, and takes the draft along", async () => {
  let isAnswered = false;
  const forgetful = new FormClient({
    ...config,
    async request(url, init) {
      const response = await config.request?.(url, init);
      if (!response || (init.method === "DELETE" && !isAnswered)) throw new Error("No answer");
      return response;
    },
  });
  for (const which of [{ allVersions: true, force: true }, undefined]) {
    isAnswered = false;
    const { id: definitionId } = await createSaved("twice");
    const versionId = (await colleague.getFormById(definitionId)).versionId;
    const parameters = { definitionId, ...(which ?? { versionId }) };
    await expect(forgetful.deleteRemoteForm(parameters)).rejects.toThrow("No answer");
    isAnswered = true;
    await forgetful.deleteRemoteForm(parameters);
    expect(await client.listLocalForms({ name: "twice" })).toEqual([]);
    await expect(forgetful.deleteRemoteForm(parameters)).rejects.toThrow("not found");
  }
});

test("a draft that was loaded for one locale is saved with all its translations", async () => {
  const localizations = { de: { displayName: "Deutsch" }, fr: { displayName: "Français" } };
  const localReference = await client.createForm({ ...newForm("translated"), localizations });
  const { id: definitionId = "", version } = await client.saveForm({ localReference });
  for (const load of [client.loadForm, client.loadFormVersion]) {
    await load({ definitionId, versionId: version.id ?? "", locale: "de" });
    await client.saveForm({ localReference });
    expect((await colleague.getFormById(definitionId)).localizations).toEqual(localizations);
  }
});

test("a tenant neither sees, replaces nor saves the drafts of another", async () => {
  const [north, south] = [
    new FormClient({ ...config, tenant: "north" }),
    new FormClient({ ...config, tenant: "south" }),
  ];
  const localReference = await north.createForm(newForm("shared"));
  expect(await south.listLocalForms({})).toEqual([]);
  expect(await south.createForm(newForm("shared"))).not.toBe(localReference);
  await expect(south.saveForm({ localReference })).rejects.toThrow("No form found");
});

test("an edit made while a save runs stays unsaved, and the next save takes it", async () => {
  const localReference = await client.createForm(newForm("busy"));
  beforeRequest = () => rename(localReference, "Meanwhile");
  await client.saveForm({ localReference });
  expect(await read(localReference)).toMatchObject({ displayName: "Meanwhile", hasUnsavedChanges: true });
  beforeRequest = () => {};
  expect((await client.saveForm({ localReference })).version.displayName).toBe("Meanwhile");
});

test("a load replaces unsaved changes only when the user agrees", async () => {
  const { localReference, id: definitionId } = await createSaved("edited");
  await rename(localReference, "Mine");
  const load = (answer: boolean) =>
    new FormClient({ ...config, confirmReplaceDraft: () => answer }).loadForm({ definitionId });

  await expect(client.loadForm({ definitionId })).rejects.toThrow("unsaved changes");
  expect((await read(await client.loadForm({ definitionId, readOnly: true }))).displayName).toBe("edited");
  expect((await read(await load(false))).displayName).toBe("Mine");
  expect(await load(true)).toBe(localReference);
  expect(await read(localReference)).toMatchObject({ displayName: "edited", hasUnsavedChanges: false });
});

test("a form that is created again replaces unsaved changes only when the user agrees", async () => {
  const localReference = await client.createForm(newForm("again"));
  await rename(localReference, "Mine");
  const create = (answer: boolean) =>
    new FormClient({ ...config, confirmReplaceDraft: () => answer }).createForm(newForm("again"));
  expect([await create(false), (await read(localReference)).displayName]).toEqual([localReference, "Mine"]);
  expect([await create(true), (await read(localReference)).displayName]).toEqual([localReference, "again"]);
});

test("a draft outlives a failed deletion, and can't be deleted while a designer shows it", async () => {
  const { localReference, id: definitionId } = await createSaved("kept");
  const deletions = [
    () => client.deleteForm({ localReference }),
    () => client.deleteLocalForm({ localReference, deleteRemote: true }),
    () => client.deleteRemoteForm({ definitionId }),
  ];
  goOffline("DELETE");
  for (const remove of deletions) await expect(remove()).rejects.toThrow("No network");
  DraftRegistry.addDesignerForm(localReference, "host");
  for (const remove of deletions) await expect(remove()).rejects.toThrow("open in UI Designer");
  DraftRegistry.removeDesignerForm("host");
  await client.deleteLocalForm({ localReference });
  await expect(
    new FormsIndexedDb().updateForm(localReference, await colleague.getFormById(definitionId)),
  ).rejects.toThrow("No form found");
});

test("a broken schema or a taken name changes nothing", async () => {
  const localReference = await client.createForm(newForm("firm"));
  await client.createForm(newForm("taken"));
  const before = await read(localReference);
  for (const form of [{ schema: "5" }, { schema: {} }, { name: "taken" }])
    await expect(
      client.updateForm({ localReference, form: { ...form, displayName: "New" } }),
    ).rejects.toThrow();
  await expect(client.createForm(newForm("firm", { defaultLocale: "en" }))).rejects.toThrow(
    "Invalid form schema",
  );
  expect(await read(localReference)).toEqual(before);
});

test("damaged schemas can still be used and mended", async () => {
  const definition = definitionOf({ title: text(), lines: grid("row") });
  const additionalSchemas = [{ $id: "row", properties: { code: text(), gone: null as never } }];
  Object.assign(definition.schema ?? {}, { required: "title" });
  const localReference = await client.createForm(newForm("damaged", { ...definition, additionalSchemas }));
  await client.updateForm({
    localReference,
    form: { schema: { ...definitionOf({ lines: grid("row") }), additionalSchemas } },
  });
  expect(Object.keys(boundControls(await read(localReference)))).toEqual(["lines", "lines.code"]);
});

test("an import gives the exported form; a broken file or a failed lookup changes nothing", async () => {
  const source = await client.createForm(newForm("source"));
  const form = JSON.parse(JSON.stringify(await client.exportForm({ localReference: source })));
  const contents = [{ design: {} }, { additionalSchemas: [null] }, { localizations: { de: null } }];
  const broken = [
    ...contents.map((members) => ({ ...form.data, content: { ...form.data.content, ...members } })),
    { ...form.data, namespace: 1 },
    {},
  ];
  for (const data of broken)
    await expect(client.importForm({ form: { ...form, data }, name: "copy" })).rejects.toThrow(
      /^Invalid form/,
    );
  goOffline();
  await expect(client.importForm({ form, name: "copy" })).rejects.toThrow("No network");
  expect(await client.listLocalForms({ name: "copy" })).toEqual([]);

  goOffline("POST");
  await expect(client.importForm({ form, name: "copy" })).rejects.toThrow("No network");
  const unsaved = { localFormHasUnsavedChanges: true, localFormIsSame: true };
  expect(await client.preImportFormCheck({ form, name: "copy" })).toMatchObject(unsaved);

  beforeRequest = () => {};
  // The id in a file would address another form.
  const copy = await client.importForm({
    form: { ...form, data: { ...form.data, id: "fraud-report" } },
    name: "copy",
  });
  expect(await read(copy)).toMatchObject({ content: (await read(source)).content, hasUnsavedChanges: false });
  expect(await client.preImportFormCheck({ form, name: "copy" })).toMatchObject({
    remoteFormExists: true,
    remoteFormStatus: "DRAFT",
    isFormImportAuthorized: true,
    localFormExists: true,
    localFormHasUnsavedChanges: false,
  });
  await rename(copy, "Edited");
  expect(await client.preImportFormCheck({ form, name: "copy" })).toMatchObject({ localFormIsSame: false });
  await client.importForm({ form, namespace: "claims", name: "payout-approval" });
  expect(await colleague.getFormById("payout-approval")).toMatchObject({
    displayName: "source",
    aclId: "claims-team",
  });
});

test("a form's ACL is saved with it, loaded with it, and can't be deleted while the form uses it", async () => {
  const acl = await client.createAcl({ name: "team", permits: [{ identity: "clerks" }] });
  const localReference = await client.createForm({ ...newForm("guarded"), aclLocalReference: acl });
  const { id: definitionId, aclId: id } = await client.saveForm({ localReference });
  await client.updateAcl({ localReference: acl, acl: { displayName: "Team" } });
  expect((await read(await client.loadForm({ definitionId }))).aclId).toBe(acl);
  expect(await client.saveAcl({ localReference: acl })).toMatchObject({
    id,
    displayName: "Team",
    permits: [{ identity: "clerks" }],
  });
  await expect(client.deleteLocalAcl({ localReference: acl })).rejects.toThrow("currently mapped to a form");

  await client.updateForm({ localReference, form: { aclLocalReference: "" } });
  await client.saveForm({ localReference });
  await client.deleteRemoteAcl({ name: "team", deleteLocal: false });
  await client.deleteLocalAcl({ localReference: acl, deleteRemote: true });
  expect(await client.listLocalAcls({ name: "team" })).toEqual([]);
});

test("after a reload the drafts are there, with the ACLs that are saved or in use", async () => {
  const saved = await client.createAcl({ name: "purge", permits: [] });
  for (const localRef of ["used", "stray"])
    await new AclStore().save({ localRef, data: { name: "purge", permits: [], shared: false } });
  const localReference = await client.createForm({ ...newForm("reloaded"), aclLocalReference: "used" });

  vi.resetModules();
  const reloaded = new (await import("./form-client.ts")).FormClient();
  expect((await reloaded.listLocalAcls({ name: "purge" })).map((acl) => acl.localReference)).toEqual([
    saved,
    "used",
  ]);
  expect((await reloaded.getForm({ localReference })).data.name).toBe("reloaded");
  await expect(reloaded.saveForm({ localReference })).rejects.toThrow(
    "Form Service URL is required to save a form",
  );
});

test("checkpoints are limited in number, and restoring one drops the later ones", async () => {
  const table = new FormsIndexedDb();
  const localRef = await client.createForm(newForm("steps"));
  const draft = await read(localRef);
  for (const displayName of "abcd") await table.saveCheckpoint(localRef, { ...draft, displayName }, 3);
  const timestamp = (await table.getCheckpoints(localRef))[1]?.timestamp ?? "";
  expect((await table.getForm(localRef, timestamp)).data.displayName).toBe("c");
  await table.deleteCheckpoints(localRef, timestamp);
  expect((await table.getCheckpoints(localRef)).map(({ data }) => data.displayName)).toEqual(["b", "c"]);
});

test("the sample forms convert in German, and their theme and dictionary load", async () => {
  const data = await read(
    await client.loadForm({ namespace: "claims", name: "nw-claim-intake", versionLabel: "1.0" }),
  );
  expect(Object.keys(boundControls(data))).not.toContain("circumstances");
  expect(JSON.stringify(generateUIRuntimeDef(requireUsableForm(data), "de"))).toContain(
    '"text":"Schadenart"',
  );
  expect(await colleague.fetchDictionaries({ uri: `${sandbox.address}/ui/v2/dictionaries` })).toEqual([
    { text: "Types of damage", value: "damage-types" },
  ]);

  expect(await client.getThemeByName("Nordwind")).toHaveProperty("--kzr-input-label-color");
  goOffline();
  expect(await client.resolveAvailableTheme("Nordwind")).toBe("Nordwind");
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  expect(await new FormClient(config).resolveAvailableTheme("Nordwind")).toBe("RODevezoz");
});

/*
 * Exercises the definition routes through calls to one sandbox that the whole file shares. The
 * namespace harbor is created once, and the tests leave types and traits behind in it. Order
 * matters for that reason: the last test expects harbor to be in use, which it is because of what
 * the earlier tests defined. Most calls go through ok or refused, which check the status before a
 * test looks further.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { withSamples } from "#sandbox/samples";
import { openSandbox } from "#sandbox/testing";
import { contentMetadata } from "../index.ts";

/**
 * Joins the fields that the tests read from answers about types, attributes, objects and
 * namespaces. It only helps the compiler; a given answer has just some of them.
 */
interface Defined {
  id: string;
  name: string;
  system_name: string;
  search_name: string;
  system: boolean;
  acl_id: string;
  attributes: Defined[];
  _links: { self: { href: string } };
}

const TYPES = "/cms/type-definitions";
const TRAITS = "/cms/trait-definitions";

let platform: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  platform = await openSandbox([contentMetadata].map(withSamples));
  // The prefix hb goes in front of names defined in this namespace, which is why ship becomes
  // hb_ship below.
  await ok("POST", "/cms/namespaces", { name: "harbor", display_name: "Harbor", prefix: "hb" }, 201);
});
afterAll(() => platform.close());

async function ok<T = Defined>(method: string, path: string, body?: unknown, status = 200): Promise<T> {
  const answer = await platform.call<T>(method, path, body);
  // The body serves as the failure message, so an unexpected status shows the server's error next
  // to it.
  expect(answer.status, JSON.stringify(answer.body)).toBe(status);
  return answer.body;
}

async function refused(method: string, path: string, body: unknown, status: number, errorCode: string) {
  // Compares just the status and the error code, so the wording of messages can change freely.
  expect(await platform.call(method, path, body)).toMatchObject({ status, body: { errorCode } });
}

async function list(path: string) {
  return (await ok<{ _embedded: { collection: Defined[] } }>("GET", path))._embedded.collection;
}

/**
 * A valid type that the first test creates and the table of refusals copies with one part spoiled.
 * The size of 2 lets the flag DE through but not Germany.
 */
const ship = {
  name: "ship",
  namespace: "harbor",
  attributes: [
    { name: "imo", display_name: "IMO number", data_type: "integer", required: true, unique: true },
    { name: "flags", data_type: "string", repeating: true, size: 2 },
  ],
  indexes: [{ name: "by_imo", unique: true, columns: ["imo"] }],
};

test("a type inherits attributes, gives them to its objects, and goes with these when forced", async () => {
  expect(await ok("POST", `${TYPES}/object`, ship, 201)).toMatchObject({
    id: "hb_ship",
    system_name: "hb_ship",
  });
  await ok("POST", `${TYPES}/object`, { name: "tug", namespace: "harbor", parent: "hb_ship" }, 201);
  await ok("POST", `${TYPES}/hb_tug/attributes`, { name: "power", data_type: "double" }, 201);

  // The large page holds the platform's own attributes too, which the next line filters out before
  // the order is compared: inherited ones first, then the type's own.
  const attributes = await list(`${TYPES}/hb_tug/attributes-all?page=1&items-per-page=1000`);
  const names = attributes.filter(({ system }) => !system).map(({ name }) => name);
  expect(names).toEqual(["imo", "flags", "power"]);
  expect(attributes.find(({ name }) => name === "name")?.search_name).toBe(
    "cms_any.name_s,cms_any.name_txt_en_split",
  );

  const path = "/cms/instances/object/hb_tug";
  const made = await ok(
    "POST",
    path,
    { name: "Elbe", properties: { imo: 7, flags: ["DE"], power: 1.5 } },
    201,
  );
  // The name differs from Elbe, so the refusal comes from imo 7 alone. The unique rule set on
  // hb_ship holds for objects of hb_tug as well.
  await refused("POST", path, { name: "Elbe 2", properties: { imo: 7 } }, 409, "ATTRIBUTE_NOT_UNIQUE");
  // An object in the recycle bin doesn't reserve its unique values: the successor may take 7, and
  // then Elbe can't be restored until the successor is gone.
  await ok("DELETE", `${path}/${made.id}?recycle=true`, undefined, 204);
  const successor = await ok("POST", path, { name: "Elbe 2", properties: { imo: 7 } }, 201);
  await refused("PUT", `/cms/deleted/${made.id}/restore`, undefined, 409, "ATTRIBUTE_NOT_UNIQUE");
  await ok("DELETE", `${path}/${successor.id}`, undefined, 204);
  await ok("PUT", `/cms/deleted/${made.id}/restore`);
  // The number 8 is free, so what fails here is the flag, with seven characters where two are
  // allowed.
  await refused(
    "POST",
    path,
    { name: "Elbe 2", properties: { imo: 8, flags: ["Germany"] } },
    400,
    "INVALID_ATTRIBUTE_VALUE",
  );
  const power = attributes.find(({ name }) => name === "power")?.id;
  await ok("DELETE", `${TYPES}/hb_tug/attributes/${power}`, undefined, 204);
  // The object of type hb_tug is read through its parent type, and its inherited values have
  // survived the removal of power.
  expect(await ok("GET", `/cms/instances/object/hb_ship/${made.id}`)).toMatchObject({
    properties: { imo: 7, flags: ["DE"] },
  });

  // The clash is by name: a string imo is refused although the inherited one is an integer.
  const barge = {
    name: "barge",
    namespace: "harbor",
    parent: "hb_ship",
    attributes: [{ name: "imo", data_type: "string" }],
  };
  await refused("POST", `${TYPES}/object`, barge, 409, "NAME_EXISTS");
  // hb_ship can't go while hb_tug descends from it; hb_tug in turn is held by the restored Elbe
  // unless the deletion is forced.
  await refused("DELETE", `${TYPES}/hb_ship`, undefined, 409, "DEFINITION_IN_USE");
  await refused(
    "DELETE",
    `${TYPES}/hb_tug?force-delete-all-instances=false`,
    undefined,
    409,
    "DEFINITION_IN_USE",
  );
  await ok("DELETE", `${TYPES}/hb_tug?force-delete-all-instances=true`, undefined, 204);
  // Looking under cms_any shows that the object is gone altogether, not just out of reach through
  // its deleted type.
  await refused("GET", `/cms/instances/any/cms_any/${made.id}`, undefined, 404, "OBJECT_NOT_FOUND");
});

test("a trait that a type requires is there in every new object", async () => {
  await ok(
    "POST",
    TRAITS,
    { name: "crew", namespace: "harbor", attributes: [{ name: "count", data_type: "integer" }] },
    201,
  );
  await ok("POST", `${TYPES}/folder`, { name: "log", namespace: "harbor" }, 201);
  const required = { instance_name: "day", display_name: "Day crew", trait_name: "hb_crew" };
  const { id } = await ok("POST", `${TYPES}/hb_log/required-traits`, required, 201);
  // The request says nothing of traits, yet the required instance is there, empty.
  expect(await ok("POST", "/cms/instances/folder/hb_log", { name: "May" }, 201)).toMatchObject({
    traits: { hb_crew: { day: {} } },
  });
  await refused("DELETE", `${TRAITS}/hb_crew`, undefined, 409, "DEFINITION_IN_USE");
  await ok("PUT", `${TYPES}/hb_log/required-traits/${id}`, { ...required, instance_name: "night" });
  // An array matches only at equal length, so this also proves that night replaced day under the
  // same id instead of joining it.
  expect(await list(`${TYPES}/hb_log/required-traits`)).toMatchObject([{ id, instance_name: "night" }]);
  expect(await list(`${TRAITS}/hb_crew/attributes`)).toMatchObject([
    { search_name: "hb_crew.<instance>.count_i" },
  ]);
  // A trait can be switched off while hb_log still requires it, although deleting it was refused
  // above.
  expect(await ok("PATCH", `${TRAITS}/hb_crew`, { display_name: "Crew", active: false })).toMatchObject({
    active: false,
  });
});

test("a grant gives a definition an ACL of its own, which stays as long as that has it", async () => {
  const grant = [{ identity: "tenant_users", identity_type: "role_alias", permissions: ["browse"] }];
  // cms_file belongs to the platform: its ACL may be changed, while new attributes are refused
  // with SYSTEM_TYPE in the table below.
  const { id } = await ok("PATCH", `${TYPES}/cms_file/acl`, { grant });
  expect(await ok("GET", `${TYPES}/cms_file`)).toMatchObject({ acl_id: id });
  expect(await ok("GET", `/cms/permissions/${id}`)).toMatchObject({ permits: grant });
  await refused("DELETE", `/cms/permissions/${id}`, undefined, 409, "DEFINITION_IN_USE");
});

// A row holds a title, a path, a body and the expected status and error code. Rows that copy ship
// reuse a name the first test has taken, so their 400 and 404 answers also show that the body is
// checked before the name.
test.each([
  [
    "an unknown data type",
    `${TYPES}/file`,
    { ...ship, attributes: [{ name: "a", data_type: "text" }] },
    400,
    "INVALID_REQUEST",
  ],
  [
    "a name twice",
    `${TYPES}/file`,
    { ...ship, attributes: [ship.attributes[0], ship.attributes[0]] },
    409,
    "NAME_EXISTS",
  ],
  [
    "an index on nothing",
    `${TYPES}/file`,
    { ...ship, indexes: [{ name: "i", columns: ["none"] }] },
    400,
    "INVALID_REQUEST",
  ],
  ["an unknown namespace", `${TYPES}/file`, { ...ship, namespace: "none" }, 404, "NAMESPACE_NOT_FOUND"],
  ["a missing name", TRAITS, { namespace: "harbor" }, 400, "INVALID_REQUEST"],
  [
    "an inherited name",
    `${TYPES}/nw_photo/attributes`,
    { name: "claim_number", data_type: "string" },
    409,
    "NAME_EXISTS",
  ],
  [
    "a change of the platform's types",
    `${TYPES}/cms_file/attributes`,
    { name: "a", data_type: "string" },
    409,
    "SYSTEM_TYPE",
  ],
])("refuses %s", async (_, path, body, status, errorCode) => refused("POST", path, body, status, errorCode));

test("a namespace goes at the address it names, unless something is defined in it", async () => {
  const made = await ok(
    "POST",
    "/cms/namespaces",
    { name: "empty", display_name: "Empty", prefix: "em" },
    201,
  );
  await refused("DELETE", "/cms/namespaces/harbor", undefined, 409, "DEFINITION_IN_USE");
  // The link is an absolute address, while the sandbox is called with paths, so only its pathname
  // is used.
  await ok("DELETE", new URL(made._links.self.href).pathname, undefined, 204);
});

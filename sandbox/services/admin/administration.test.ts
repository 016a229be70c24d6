/*
 * Calls the admin service through one sandbox platform that all tests share, and checks the
 * statuses and bodies of its routes. State carries over from test to test: the first two take back
 * the member and the groups they add, while the third deletes t.brenner, so a later test can't
 * count on that user. Calls without claims pass the administrator checks; the last test sends
 * claims of its own to act as someone else.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { openSandbox } from "#sandbox/testing";
import { administration } from "./index.ts";

const TENANT = "/admin/api/v1/organizations/nordwind/tenants/nordwind-dev";
const SUBSCRIPTION = `${TENANT}/apps/claims`;
const amara = { id: "a.okafor", email: "a.okafor@nw.example", type: "user" };

let platform: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  platform = await openSandbox([administration]);
});
afterAll(() => platform.close());

test("a group takes one member and answers 200, a role takes a list and answers 204", async () => {
  const group = `${TENANT}/groups/nw-legal/members`;
  const role = `${SUBSCRIPTION}/roles/cl-operator/members`;
  // A group's members come as a bare list, a role's inside `items`, so callers hand over the list
  // itself.
  const ids = (members: unknown) => (members as { id: string }[]).map(({ id }) => id);

  // The refused list stores nothing, or the next call would answer 409 instead of 200.
  expect(await platform.call("POST", group, [amara])).toMatchObject({ status: 400 });
  expect(await platform.call("POST", group, amara)).toMatchObject({ status: 200 });
  expect(ids((await platform.call("GET", group)).body)).toContain("a.okafor");
  expect(await platform.call("POST", group, amara)).toMatchObject({ status: 409 });
  expect(await platform.call("DELETE", group, amara)).toMatchObject({ status: 200 });
  expect(ids((await platform.call("GET", group)).body)).not.toContain("a.okafor");

  expect(await platform.call("POST", role, amara)).toMatchObject({ status: 400 });
  expect(await platform.call("POST", role, [amara])).toMatchObject({ status: 204 });
  const listed = await platform.call<{ items: unknown }>("GET", role);
  expect(ids(listed.body.items)).toContain("a.okafor");
  expect(await platform.call("DELETE", role, [amara])).toMatchObject({ status: 204 });
});

test("a new group gets a number in a subscription and a text in a tenant, and goes with its memberships", async () => {
  for (const [scope, type] of [
    [TENANT, "string"],
    [SUBSCRIPTION, "number"],
  ] as const) {
    const { status, body } = await platform.call<{ id: unknown }>("POST", `${scope}/groups`, {
      name: "night",
    });
    expect([status, typeof body.id]).toEqual([201, type]);
    expect(await platform.call("POST", `${scope}/groups`, { name: "night" })).toMatchObject({ status: 409 });

    // The parent must already exist in the same scope; a tenant's groups have text ids, a
    // subscription's have numbers such as 7101.
    const parent = `${scope}/groups/${scope === TENANT ? "nw-claims" : 7101}/members`;
    await platform.call("POST", parent, { id: body.id, name: "night", type: "group" });
    expect(JSON.stringify((await platform.call("GET", parent)).body)).toContain("night");
    expect(await platform.call("DELETE", `${scope}/groups/${body.id}`)).toMatchObject({ status: 204 });
    // Nobody touched the parent itself: deleting a group also strips it from the members of
    // others.
    expect(JSON.stringify((await platform.call("GET", parent)).body)).not.toContain("night");
  }
});

test("unsubscribing a user leaves the tenant's user, deleting takes both", async () => {
  const emails = async (scope: string) =>
    JSON.stringify((await platform.call("GET", `${scope}/users?searchValue=brenner`)).body);

  // The subscription has to come first. Once the tenant's user is deleted, no record is left to
  // unsubscribe and this call would answer 404.
  await platform.call("DELETE", `${SUBSCRIPTION}/users/t.brenner`);
  expect(await emails(SUBSCRIPTION)).not.toContain("t.brenner");
  expect(await emails(TENANT)).toContain("t.brenner");
  await platform.call("DELETE", `${TENANT}/users/t.brenner`);
  expect(await emails(TENANT)).not.toContain("t.brenner");
});

test("groups of partitions are listed on request, and lists come in pages", async () => {
  const names = async (query: string) => {
    const { body } = await platform.call<{ _embedded: { groups: { name: string }[] } }>(
      "GET",
      `${TENANT}/groups?${query}`,
    );
    return body._embedded.groups.map(({ name }) => name);
  };
  expect(await names("")).not.toContain("workshops");
  const all = await names("include-partition-groups=true");
  expect(all).toContain("workshops");
  // Pages count from 1, so page 2 with 4 per page skips 4 names and holds indexes 4 to 7.
  expect(await names("include-partition-groups=true&page=2&items-per-page=4")).toEqual(all.slice(4, 8));
});

test("others than administrators read but change nothing, and other tenants stay closed", async () => {
  // This caller has no role but still belongs to nordwind-dev, or even the read would answer 403.
  const clerk = { claims: { sub: "a.okafor", role: [] } };
  expect(await platform.call("GET", `${TENANT}/groups`, undefined, clerk)).toMatchObject({ status: 200 });
  expect(await platform.call("DELETE", `${TENANT}/groups/nw-audit`, undefined, clerk)).toMatchObject({
    status: 403,
  });
  // This tenant exists in the same organization, hence 403; an unknown one would answer 404.
  const elsewhere = TENANT.replace("nordwind-dev", "nordwind-test");
  expect(await platform.call("GET", `${elsewhere}/groups`)).toMatchObject({ status: 403 });
});

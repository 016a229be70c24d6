/*
 * Runs the workspace routes together with the content service on one sandbox, which both tests
 * share and which is closed at the end. The first test goes from type to template to workspace,
 * then checks the resulting folders through the content service's own routes. The second changes a
 * type that is already present when the sandbox opens.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { withSamples } from "#sandbox/samples";
import { contentMetadata } from "#sandbox/services/cms";
import { openSandbox } from "#sandbox/testing";
import { workspaces } from "./index.ts";

const TYPES = "/vrnk/api/v1/workspace/types";

let platform: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  platform = await openSandbox([contentMetadata, workspaces].map(withSamples));
});
afterAll(() => platform.close());

/**
 * Gathers fields from several kinds of answers, so a given entry carries only some of them; types,
 * templates and content objects are all read through it.
 */
interface Entry {
  id: string;
  name: string;
  type: string;
  category: string;
  case_instance: { type: string };
  case_node: { name: string };
  root_folder_type: { system_name: string };
}

async function list(path: string): Promise<Entry[]> {
  const { status, body } = await platform.call<{ _embedded: { collection: Entry[] } }>("GET", path);
  // The body serves as the failure message, so a refused request shows its reason and not just a
  // status.
  expect(status, JSON.stringify(body)).toBe(200);
  return body._embedded.collection;
}

test("a workspace begins with the folders of its template", async () => {
  const type = { name: "hangar", attributes: [{ name: "hall", data_type: "integer", required: true }] };
  expect(await platform.call("POST", TYPES, type)).toMatchObject({ status: 201 });
  // Sent without a name, so the service has to derive `large_hall`, which the later paths rely on.
  // The Old node sits one level deeper, to exercise nesting.
  const template = {
    display_name: "Large hall",
    case_model: {
      root_case_node: { name: "root", child_nodes: [{ name: "Plans", child_nodes: [{ name: "Old" }] }] },
    },
  };
  expect(await platform.call("POST", `${TYPES}/hangar/templates?publish=true`, template)).toMatchObject({
    status: 201,
  });
  expect((await list(`${TYPES}?page=0&size=1000&expandAll=true`)).map(({ name }) => name)).toContain(
    "hangar",
  );
  const [made] = await list(`${TYPES}/hangar/templates?page=0&size=1000`);
  expect(made).toMatchObject({ name: "large_hall", root_folder_type: { attributes: [{ name: "hall" }] } });

  const path = `${TYPES}/hangar/templates/large_hall/instances`;
  const body = { name: "North", root_name: "North", root_display_name: "North", properties: { hall: 4 } };
  // Leaves out the required `hall`. The case is stored before its root folder is refused, so the
  // empty list that follows shows that the case was removed again.
  expect(await platform.call("POST", path, { ...body, properties: {} })).toMatchObject({ status: 400 });
  expect(await list("/cms/instances/case/ws_hangar")).toEqual([]);
  const created = await platform.call<{ case_id: string }>("POST", path, body);
  expect(created.status).toBe(201);

  const [root, ...others] = await list(
    `/cms/instances/case/cms_case/${created.body.case_id}/case-node-instance-children`,
  );
  // The case has exactly one direct child, its root folder; the template's folders hang below
  // that.
  expect(others).toEqual([]);
  expect(root).toMatchObject({
    name: "North",
    type: made?.root_folder_type.system_name,
    properties: { hall: 4 },
  });
  // The instance names the template's type, not the `ws_hangar` type of the case.
  expect(root?.case_instance.type).toBe("ws_hangar_large_hall");
  const items = `/cms/instances/folder/cms_folder/${root?.id}/items`;
  // Lists direct items only, so Old, inside Plans, is not expected here.
  expect(await list(items)).toMatchObject([{ name: "Plans" }]);

  const { case_id } = created.body;
  // Deletes to the recycle bin and restores, after which the same root folder id must still lead
  // to its contents.
  await platform.call("DELETE", `/cms/instances/case/cms_case/${case_id}?recycle=true`);
  await platform.call("PUT", `/cms/deleted/${case_id}/restore`);
  expect(await list(items)).toMatchObject([{ name: "Plans" }]);
});

test("the folders where a type is offered can be replaced", async () => {
  const locations = [{ id: "root-nw-claims-dev", include_subfolders: true }];
  // No test here creates `audit`, so this one depends on the samples loaded with the services.
  const patched = await platform.call("PATCH", `${TYPES}/audit`, { workspace_type_locations: locations });
  expect(patched).toMatchObject({ status: 200, body: { workspace_type_locations: locations } });
});

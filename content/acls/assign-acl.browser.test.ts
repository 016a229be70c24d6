import { expect, test } from "vitest";
import { type ContentObject, readContentObject } from "#content/objects";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { assignAcl, readAssigned } from "./assign-acl.ts";

test("an ACL goes to the version that somebody has added since the list was loaded", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const version = (id: string, latest: boolean) => ({ id, latest, category: "file", type: "cms_file" });
  const sent: string[] = [];
  answerCalls(({ line }) => {
    if (line.startsWith("PUT")) sent.push(line);
    if (line.includes("/versions?")) return { _embedded: { collection: [version("b", true)] } };
    return version(line.split("/").at(-1) ?? "", !line.endsWith("/a"));
  });
  const object = readContentObject({ ...version("a", true), name: "Report" }) as ContentObject;
  const acl = { id: "staff", name: "Staff", description: "" };
  expect(await assignAcl({ mode: "instance", object }, acl)).toBe(true);
  expect(sent).toEqual(["PUT /cms/instances/file/cms_file/b/acl"]);
});

test("the ACL that somebody has assigned since the list was loaded is the present one", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const folder = { id: "a", category: "folder", type: "cms_folder", name: "Contracts" };
  answerCalls(() => ({ ...folder, acl_id: "staff" }));
  const object = readContentObject({ ...folder, acl_id: "everyone" }) as ContentObject;
  const assigned = await readAssigned({ mode: "instance", object }, new AbortController().signal);
  expect(assigned).toMatchObject({ data: "staff" });
});

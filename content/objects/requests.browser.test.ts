import { expect, test } from "vitest";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { createObject, createVersion } from "./creation.ts";
import { changeObject } from "./requests.ts";

const file = { category: "file", type: "nw_claim", id: "a" };

test.each([
  ["change", () => changeObject(file, { name: "New" })],
  ["creation", () => createObject("file", "nw_claim", { name: "New" })],
  ["next version", () => createVersion(file, { name: "New" })],
])("a %s that is confirmed by its id alone gives the whole object", async (_, send) => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  answerCalls(({ line }) =>
    line === "GET /cms/instances/file/nw_claim/b" ? { ...file, id: "b", name: "New" } : { id: "b" },
  );
  expect(await send()).toMatchObject({ ok: true, data: { ...file, id: "b", name: "New" } });
});

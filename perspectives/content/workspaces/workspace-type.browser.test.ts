import { expect, test } from "vitest";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { loadTemplates, loadTypes } from "./workspace-type.ts";

test("all types and templates can be chosen, though the service tells neither a total nor a next page", async () => {
  updateAppContext({ baseUrl: "https://eu.api.kzr.example", token: "t", useProxy: false });
  const all = Array.from({ length: 2300 }, (_, index) => ({ name: `w${index}` }));
  answerCalls(({ url }) => {
    const page = Number(url.searchParams.get("page"));
    const size = Number(url.searchParams.get("size"));
    const collection = all.slice(page * size, (page + 1) * size);
    return Response.json(collection.length > 0 ? { _embedded: { collection } } : {});
  });
  const { signal } = new AbortController();
  const lists = await Promise.all([loadTypes(signal), loadTemplates("w1", signal)]);
  expect(lists.map((list) => list.ok && list.data.length)).toEqual([2300, 2300]);
});

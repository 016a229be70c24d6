import { expect, test } from "vitest";
import { readText } from "#base/json";
import { readAll } from "#content/workflow";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { readAllRows } from "./index.ts";

/** 2,500 rows, of which a service gives at most 1,000 at once. */
const all = Array.from({ length: 2500 }, (_, index) => `t${index}`);

test.each([
  ["a total", { total: all.length, page: { totalElements: all.length } }, {}],
  ["a total as text", { total: `${all.length}`, page: { totalElements: `${all.length}` } }, {}],
  ["links only", {}, { _links: { next: { href: "/next" } } }],
])("a list is read to its end with %s", async (_, counts, links) => {
  updateAppContext({ baseUrl: "https://eu.api.kzr.example", token: "t", useProxy: false });
  answerCalls(({ url }) => {
    const page = Number(url.searchParams.get("page") ?? 1) - 1;
    const start = Number(url.searchParams.get("offset") ?? page * 1000);
    const rows = all.slice(start, start + 1000);
    const isLast = start + rows.length >= all.length;
    return Response.json({ _embedded: { collection: rows, models: rows }, ...counts, ...(!isLast && links) });
  });
  expect(await readAllRows("/cms/type-definitions", readText)).toMatchObject({ ok: true, data: all });
  const models = "/workflow/v1/runtime/models?latestVersion=true";
  expect(await readAll(`${models}&offset=0&count=1000`, "models", readText)).toMatchObject({ data: all });
  expect(await readAll(`${models}&offset=0&count=10`, "models", readText)).toMatchObject({
    data: all.slice(0, 1000),
  });
});

test("a service that answers every page with the same rows is asked twice", async () => {
  updateAppContext({ baseUrl: "https://eu.api.kzr.example", token: "t", useProxy: false });
  const calls = answerCalls(() =>
    Response.json({ _embedded: { collection: ["a", "b"] }, _links: { next: { href: "/next" } } }),
  );
  expect(await readAllRows("/cms/namespaces", readText)).toEqual({ ok: true, data: ["a", "b"] });
  expect(calls).toHaveLength(2);
});

import { expect, test, vi } from "vitest";
import { newId } from "#base/id";
import type { RuntimeRequest } from "#forms/protocol";
import { definitionOf, grid, text } from "../testing/schemas.ts";
import { removeInvalidFormData, removeNullAndMissingProperties, validateFormData } from "./form-data.ts";
import { OptionLoader } from "./option-loader.ts";

const user = text({ qvFormat: { dataType: "user" } });
const definition = definitionOf(
  { title: text(), owner: user, rows: grid("row"), lost: grid("nowhere") },
  { additionalSchemas: [{ $id: "row", properties: { code: text() } }] },
);

test.each([
  [{ other: 1 }, "other in form data has no matching property in schema", {}],
  [
    { rows: [{ code: "a", other: 1 }] },
    /^rows.other in form data has no matching/,
    { rows: [{ code: "a" }] },
  ],
  [
    { lost: [], "qz5mc-row-id": "1" },
    "lost in form data has no matching additional",
    { "qz5mc-row-id": "1" },
  ],
])("%j is refused, and passes once it is cleaned", (data, message, cleaned) => {
  expect(() => validateFormData(data, definition)).toThrow(message);
  removeInvalidFormData(data, definition);
  expect(data).toEqual(cleaned);
  expect(validateFormData(data, definition)).toBe(true);
});

test("cleaning drops nulls and missing columns, and lists keep their length", () => {
  const data = { a: null, b: [1, null], c: { d: null }, rows: [{ code: 0, hidden: 1 }] };
  expect(removeNullAndMissingProperties(data, ["rows.hidden"], true)).toStrictEqual({
    b: [1, undefined],
    c: {},
    rows: [{ code: 0 }],
  });
});

/** Its service has `count` entries for each search, named after the search text. */
function createLoader(count: number) {
  const urls: string[] = [];
  const errorCallback = vi.fn();
  const request = async (url: string) => {
    urls.push(url);
    const { searchParams, pathname } = new URL(url, "http://service.test");
    const query = searchParams.get("q");
    if (url.includes("broken")) return new Response("", { status: 500 });
    if (query === null) return Response.json({ id: pathname.split("/").at(-1), name: "Found" });
    const list = Array.from({ length: count }, (_, at) => ({ id: `${query}${at}`, name: `${query}${at}` }));
    return Response.json({ list });
  };
  const dictionary = { valueSearchUri: "/{id}/{locale}?q={query}", valueDetailUri: "/{id}/{locale}/{value}" };
  const controlConfig = {
    dictionary: { ...dictionary, root: "list", errorCallback },
    dataSource: { users: { config: { uri: "/users?q=$query", idUri: "/users/$query", root: "list" } } },
  };
  const beforeOpenDropdownInterceptor = () => ({ qvOptions: [{ value: "1" }, { value: 2, text: "Two" }] });
  const config = { request, runtimeConfig: { controlConfig, beforeOpenDropdownInterceptor } };
  return { urls, errorCallback, loader: new OptionLoader(config, { primaryItemId: newId(), locale: "" }) };
}

test.each([
  [120, ["ab", "AB11"], 1, 11],
  [1, ["ab", "ab"], 1, 1],
  [499, ["ab", "ab1"], 2, 499],
  [499, ["", ""], 1, 499],
  [3, ["", "a"], 2, 3],
])("with %i hits, the dictionary searches %j make %i requests", async (hits, texts, requests, offered) => {
  const { loader, urls } = createLoader(hits);
  expect(await loader.fetchFromDictionary("d", "pre-render")).toEqual([]);
  let options: unknown[] = [];
  for (const typed of texts) options = await loader.fetchFromDictionary("d", "openDrop", typed);
  expect(urls[0]).toBe(`/d/en?q=${texts[0]}&items-per-page=499`);
  expect([urls.length, options.length]).toEqual([requests, offered]);
});

test("only a repeated user search is answered from the cache, and a failure gives no options", async () => {
  const { loader, urls, errorCallback } = createLoader(2);
  for (const typed of ["a&", "A&", "a&b"])
    await loader.fetchUserControlOptions({ target: { dataSource: "users" } }, user, "openDrop", typed);
  expect(urls).toEqual(["/users?q=a%26", "/users?q=a%26b"]);
  expect(await loader.fetchFromDictionary("broken", "openDrop")).toEqual([]);
  expect(errorCallback).toHaveBeenCalledOnce();
});

test("each value of the data is looked up once, also in grid rows, and then has its text", async () => {
  const { loader, urls } = createLoader(0);
  const qvExternalReferences = [
    { propertyPath: "owner", target: { dataSource: "users" } },
    { propertyPath: "rows.code", target: { dictionaryId: "d" } },
  ];
  const data = { owner: "u", rows: [{ code: "x" }, { code: "x" }, { code: "" }] };
  await loader.loadFormOptions(data, {
    ...definition,
    schema: { ...definition.schema, qvExternalReferences },
  });
  expect(urls).toEqual(["/users/u", "/d/en/x"]);
  expect(await loader.fetchFromDictionary("d", "pre-render")).toEqual([{ value: "x", text: "Found" }]);
});

test.each([
  ["select-box", ["One", "Two"]],
  ["user-control", ["One"]],
])("a %s with the host's options offers %j", async (type, texts) => {
  const request = { data: { config: { type }, propertyPath: "title" } } as RuntimeRequest;
  const options = await createLoader(0).loader.beforeOpenDropdownInterceptor(request, "item", [
    { value: 1, text: "One" },
  ]);
  expect(options.map(({ text }) => text)).toEqual(texts);
});

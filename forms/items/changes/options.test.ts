/*
 * Checks the option lists that a form answers when a drop-down opens, and what opening does to
 * later validation. Each test builds a form from a schema, data and host hooks, sends it requests,
 * and compares the answers with short strings. Order matters in several tests: opening a list, or
 * reading a grid's rows, can put the host's options into the schema the form works with, and a
 * later commit or validation is judged by that.
 */
import { expect, test, vi } from "vitest";
import type { JsonSchema } from "#forms/definition";
import { ROW_ID } from "#forms/protocol";
import { createTestForm } from "../testing/test-form.ts";

/**
 * Flattens an answer to `text=value` strings. Any answer other than `setOptions` gives an empty
 * list, so it fails against the non-empty lists expected here.
 */
const optionsOf = async (form: ReturnType<typeof createTestForm>, path: string, value?: string) => {
  const answer = await form.ask(path, { event: "openDrop", value });
  return answer?.action === "setOptions" ? answer.options.map(({ text, value }) => `${text}=${value}`) : [];
};
/**
 * The empty value stands last on purpose: the list must move it to the front and keep its text,
 * giving `None=` before `Ex=x`.
 */
const qvOptions = [
  { value: "x", text: "Ex" },
  { value: "", text: "None" },
];

// An empty enum entry has blank text, so `&nbsp;` stands in for it. With both keywords the enum
// wins. The empty option is left out for a required property with a minimum length, for a radio
// group, and for a type other than string.
test.each<[JsonSchema, string[]]>([
  [{ qvEnum: ["", "a"] }, ["&nbsp;=", "a=a"]],
  [{ qvOptions }, ["None=", "Ex=x"]],
  [{ qvEnum: ["a"], qvOptions }, ["&nbsp;=", "a=a"]],
  [{ qvEnum: ["a"], qvMinLength: 1 }, ["a=a"]],
  [{ qvEnum: ["a"], qvFormat: { presentationType: "radiogroup" } }, ["a=a"]],
  [{ qvEnum: [1], type: "integer" }, ["1=1"]],
])("a required property with %j lists %j", async (keywords, expected) => {
  // The keywords are spread last, so that `type: "integer"` can override the default type.
  const properties = { choice: { type: "string", ...keywords } };
  expect(await optionsOf(createTestForm({ schema: { properties, required: ["choice"] } }), "choice")).toEqual(
    expected,
  );
});

test("the host's list replaces the options and is then valid; a dictionary is searched instead", async () => {
  const beforeOpenDropdownInterceptor = vi.fn(() => [{ value: "h", text: "Host" }]);
  const form = createTestForm({
    schema: {
      properties: { own: { type: "string", qvOptions }, city: { type: "string", qvOptions } },
      qvExternalReferences: [{ propertyPath: "city", target: { dictionaryId: "cities" } }],
    },
    options: { city: ["Oslo", "Rome"].map((text) => ({ text, value: text })) },
    hooks: { beforeOpenDropdownInterceptor },
  });
  // The dictionary takes precedence over the property's own `qvOptions`, so neither `Ex` nor
  // `None` appears, and the list returns before the host's hook is reached.
  expect(await optionsOf(form, "city", "ro")).toEqual(["&nbsp;=", "Rome=Rome"]);
  expect(beforeOpenDropdownInterceptor).not.toHaveBeenCalled();
  await form.commit("own", "x");
  // The host's list is returned as it is, so it has no empty option unless the host keeps the one
  // it was given.
  expect(await optionsOf(form, "own")).toEqual(["Host=h"]);
  await form.commit("own", "h");
  expect(form.errors()).toEqual([]);
});

test("what the host adds to a list leaves the author's schema as it is, and goes with the next list", async () => {
  let city = "Oslo";
  const schema = {
    properties: {
      city: { type: "string", qvOptions },
      size: { type: "string", qvOptions: { propertyPath: "sizes", default: ["S"] } },
    },
  };
  const form = createTestForm({
    schema,
    hooks: {
      // The hook reads `city` at each call, so the second opening offers Rome. Oslo must not
      // linger, because every opening starts from the author's list and not from the one accepted
      // before.
      beforeOpenDropdownInterceptor: ({ data }, _itemId, options) =>
        data.propertyPath === "city" ? [...options, { value: city, text: city }] : options,
    },
  });
  expect(await optionsOf(form, "city")).toEqual(["None=", "Ex=x", "Oslo=Oslo"]);
  city = "Rome";
  expect(await optionsOf(form, "city")).toEqual(["None=", "Ex=x", "Rome=Rome"]);
  // `toBe` compares identity: even an equal copy in place of the author's array would fail.
  expect(schema.properties.city.qvOptions).toBe(qvOptions);

  // These `qvOptions` are an object, not an array, so the hook gets only the empty option.
  // Accepting that must not overwrite the reference to `sizes`: `S` stays valid and `XL` still
  // gives an error.
  await optionsOf(form, "size");
  await form.commit("size", "S");
  expect(form.errors()).toEqual([]);
  await form.commit("size", "XL");
  expect(form.errors()).toHaveLength(1);
});

test("a value that the host adds to an enumeration is valid, in a grid too, and keeps its text", async () => {
  const color: JsonSchema = { type: "string", qvEnum: ["red"], qvMinLength: 1 };
  const row = { $id: "row", required: ["color"], properties: { color } };
  const schema = {
    required: ["color"],
    properties: { color, rows: { type: "array", items: { $ref: "row" } } },
  };
  const form = createTestForm({
    schema,
    additionalSchemas: [row],
    data: { rows: [{ [ROW_ID]: "r" }] },
    hooks: {
      beforeOpenDropdownInterceptor: (_request, _itemId, options) => [
        ...options.filter(({ value }) => value !== "host"),
        { value: "host", text: "Host" },
      ],
    },
  });
  for (const [path, place] of [["color"], ["rows.color", { rowIndex: "r" }]] as const) {
    // The second opening runs against a schema that already took the host's option over, and must
    // still list `red` and `Host` once each.
    await optionsOf(form, path);
    expect(await optionsOf(form, path)).toEqual(["red=red", "Host=host"]);
    await form.commit(path, "host", place);
    expect(form.errors()).toEqual([]);
  }
});

test("a stored value in a grid that only the host offers is valid before its cell is opened", async () => {
  const color: JsonSchema = { type: "string", qvEnum: ["red"] };
  const beforeOpenDropdownInterceptor = vi.fn((_request, _itemId, options) => [
    ...options,
    { value: "host", text: "Host" },
  ]);
  // Every `size` is `red`, which the enum lists, so only the `color` column gives a reason to ask
  // the host.
  const form = createTestForm({
    schema: { properties: { rows: { type: "array", items: { $ref: "row" } } } },
    additionalSchemas: [{ $id: "row", properties: { color, size: color } }],
    data: { rows: ["red", "host"].map((value) => ({ [ROW_ID]: value, color: value, size: "red" })) },
    hooks: { beforeOpenDropdownInterceptor },
  });
  const answer = await form.ask("rows", { type: "getRows" });
  expect(answer).toMatchObject({ value: [{ color: { text: "red" } }, { color: { text: "Host" } }] });
  // One call serves both rows, since a column's options are looked up once per build.
  expect(beforeOpenDropdownInterceptor.mock.calls.map(([{ propertyPath }]) => propertyPath)).toEqual([
    "rows.color",
  ]);
  await form.validate();
  expect(form.errors()).toEqual([]);
});

test("relations list their candidates, report missing ones, and follow changes of other files", async () => {
  const target = { schemaId: "person" };
  const person = (id: string, name: string) => ({ id, schemaId: "person", data: { name } });
  const form = createTestForm({
    schema: {
      properties: { boss: { type: "string" }, team: { type: "array" } },
      qvReferences: [
        { label: "", propertyPath: "boss", target, cardinality: "toOne" },
        { propertyPath: "team", target, cardinality: "toMany" },
      ],
    },
    data: { boss: "gone", team: ["b", "a"] },
    relatedModels: [person("a", "Ann"), person("b", "Bob")],
  });
  // The candidates have no `text`, so their `name` labels them.
  expect(await optionsOf(form, "boss")).toEqual(["&nbsp;=", "Ann=a", "Bob=b"]);
  expect(await form.read("boss")).toMatchObject({
    value: "Invalid selection",
    errors: { errorCollection: ["must point to an existing model"] },
  });

  await form.ask("team.delete-action", { event: "click", rowIndex: "b" });
  await form.manager.handleUpdateFileEvent({ modelUri: "a.json", modelData: person("a", "Anna") });
  // `boss` holds `gone`, not `a`, yet it is rebound too: any model of the target schema is a
  // candidate, so its change alters the options.
  expect(form.commands.map(({ propertyPath }) => propertyPath)).toEqual(["boss", "team"]);
  // Arrays must match in length here, so this also proves that row `b` was removed.
  expect(await form.ask("team", { type: "getRows" })).toMatchObject({
    isRelationship: true,
    value: [{ [ROW_ID]: "a", name: { text: "Anna" } }],
  });
});

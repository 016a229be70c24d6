import { expect, test } from "vitest";
import { ComponentType, type FormContent, FormsCommon } from "#forms/definition";
import { createWorkingItem, type PropertySettings } from "../schema/index.ts";
import { buildForm, type ControlSpec, createTestContext, modelSchemaId } from "../testing/forms.ts";
import { boundControl, configOf, findProblems, storedForm } from "../testing/properties.ts";

function load(controls: ControlSpec[], content?: Partial<FormContent>) {
  const context = createTestContext(buildForm(controls, content));
  const { formSchemaManager: manager, itemManagerHelper: helper } = context;
  const config = (id: string) => configOf(context, id);
  const update = (id: string, changes: Partial<PropertySettings>, locale?: string) =>
    manager.updateProperty(config(id), changes, undefined, locale);
  const settings = (id: string, locale?: string) => manager.getSettings(config(id), locale);
  return { context, manager, helper, config, update, settings, stored: () => storedForm(context) };
}

const options = (...pairs: string[]) =>
  pairs.map((pair) => ({ value: pair.split(" ")[0], text: pair.split(" ")[1] ?? "" }));
const modelSchema = (properties: object, more = {}) => ({
  $id: modelSchemaId,
  type: "object",
  properties: { ...properties },
  ...more,
});

test("a property goes with its last control, and undo brings it back with its settings", async () => {
  const { manager, helper, update, settings, stored } = load([
    boundControl("name"),
    { ...boundControl("name"), id: "twin" },
  ]);
  await update("name", { qvMaxLength: 5 });
  await helper.removeControl("name", "first");
  expect(stored().content.formSchema?.properties).toEqual({ name: { type: "string", qvMaxLength: 5 } });
  await helper.removeControl("twin", "second");
  expect([stored().content.formSchema, manager.getPropertyModel("name")]).toEqual([undefined, undefined]);
  await helper.undo();
  expect([manager.isPropertyNameInUse("name"), settings("twin").qvMaxLength]).toEqual([true, 5]);
});

test("required controls need a value, also after loading again, and not once the setting is off", async () => {
  const ids = ["consent", "name", "tags", "code"];
  const required = { required: true };
  const { stored } = load(
    [
      boundControl("consent", "check-box", required),
      boundControl("name", undefined, required),
      boundControl("tags", "multi-select", required),
      boundControl("code", undefined, required),
      boundControl("note", "label"),
    ],
    { schema: modelSchema({ code: { type: "string" } }, { required: ["code"] }) },
  );
  const data = { consent: false, name: "", tags: [], code: "x" };
  expect(findProblems(stored(), data).map((problem) => problem.split(" ")[0])).toEqual([
    "/consent",
    "/name",
    "/tags",
  ]);
  expect(stored().content.formSchema?.required).toEqual(["consent", "name", "tags"]);

  const context = createTestContext(stored());
  expect(storedForm(context)).toEqual(stored());
  for (const id of ids) await context.itemManagerHelper.change("runtime.required", false, id);
  expect(findProblems(storedForm(context), data)).toEqual([]);
});

test.each<[string, object]>([
  ["no list", { schema: { properties: {}, qvExternalReferences: {} }, formSchema: { required: "a" } }],
  ["no object", { formSchema: { properties: "a" }, additionalFormSchemas: {}, localizations: { de: 5 } }],
  ["nothing", { schema: null, formSchema: null }],
])("a form whose schemas have %s where one belongs can be edited and stored", async (_, content) => {
  const context = createTestContext(buildForm([boundControl("a", undefined, { required: true })], content));
  await context.formSchemaManager.updateProperty(configOf(context, "a"), {
    default: "b",
    dataSource: "users",
  });
  expect(storedForm(context).content.formSchema).toMatchObject({
    properties: { a: { default: "b" } },
    required: ["a"],
    qvExternalReferences: [{ propertyPath: "a" }],
  });
});

test("a deleted option leaves the translations and the defaults of all locales, and one with a new value alone keeps its texts", async () => {
  const { update, settings } = load([
    boundControl("color", "select-box"),
    boundControl("tags", "multi-select"),
  ]);
  for (const id of ["color", "tags"]) await update(id, { qvOptions: options("r Red", "g Green", "b Blue") });
  await update("color", { default: "r" });
  await update("tags", { default: ["r", "g"] });
  await update("color", { qvOptions: options("r Rot", "g Grün"), default: "g" }, "de");
  for (const id of ["color", "tags"]) await update(id, { qvOptions: options("g Green", "b Navy") });
  expect([settings("color").default, settings("color", "de").default, settings("tags").default]).toEqual([
    undefined,
    "g",
    ["g"],
  ]);
  expect(settings("color", "de").qvOptions).toEqual(options("g Grün", "b Navy"));
  await update("color", { qvOptions: options("green Green", "b Navy") });
  expect(settings("color", "de").qvOptions).toEqual(options("green Grün", "b Navy"));
  await update("color", { qvOptions: options("y Yellow", "b Navy") });
  expect(settings("color", "de").qvOptions).toEqual(options("y Yellow", "b Navy"));
});

test("over a model property the form stores only what was changed, and keeps what it doesn't edit", async () => {
  const handwritten = { qvExpressions: { constraints: { odd: { type: "feel", expression: '? != "x"' } } } };
  const content = {
    schema: modelSchema({ city: { type: "string", default: "Bern" }, other: { type: "string" } }),
    formSchema: modelSchema({ other: { pattern: "^a" }, city: handwritten }),
    localizations: { en: { schema: { properties: { city: { default: "Berne" } } } } },
  };
  const { update, settings, stored } = load(
    [boundControl("city", undefined, { schemaId: modelSchemaId })],
    content,
  );
  expect([settings("city").default, stored().content.formSchema]).toEqual(["Berne", content.formSchema]);
  await update("city", { default: null, constraints: {} });
  expect(stored().content.schema).toEqual(content.schema);
  expect(FormsCommon.generateLocalizedSchemaDefinition(stored(), "en").schema?.properties?.city).toEqual({
    type: "string",
    default: "",
    ...handwritten,
  });
});

test("columns lie in their table's row schema, with their translations, also after a rename", async () => {
  const column = {
    ...boundControl("items.kind", "select-box", { required: true }),
    id: "kind",
    parentId: "items",
  };
  const { manager, config, update, stored } = load([boundControl("items", "table"), column]);
  await update("kind", { qvOptions: options("a Apple") });
  await update("kind", { qvOptions: options("a Apfel") }, "de");
  await manager.renameProperty(config("items"), "goods", "rename");
  expect(findProblems(stored(), { goods: [{ kind: "b" }, {}] })).toEqual([
    "/goods/0/kind must be one of the listed options",
    "/goods/1/kind is required",
  ]);
  const context = createTestContext(stored());
  expect(context.formSchemaManager.getSettings(configOf(context, "kind"), "de").qvOptions).toEqual(
    options("a Apfel"),
  );
  expect([storedForm(context), stored().content.additionalFormSchemas?.length]).toEqual([stored(), 1]);
});

test("constraints follow a renamed property, and one undo takes both back", async () => {
  const { manager, helper, config, update, stored } = load([boundControl("mail"), boundControl("again")]);
  const components = [
    { type: ComponentType.CONDITION, value: "is equal to" },
    { type: ComponentType.PROPERTY, value: "mail" },
  ];
  await update("again", {
    constraints: { same: { type: "feel", components } },
    constraintsErrorMessage: "differs",
  });
  const before = stored();
  await manager.renameProperty(config("mail"), "email", "rename");
  expect([
    findProblems(stored(), { email: "a", again: "a" }),
    findProblems(stored(), { email: "a", again: "b" }),
  ]).toEqual([[], ["/again differs"]]);
  await helper.undo();
  expect(stored()).toEqual(before);
  expect(["mail", "email", "constructor"].map((name) => manager.isPropertyNameInUse(name))).toEqual([
    true,
    false,
    true,
  ]);
});

test("a rename splits a shared property, and edits between renames can be undone", async () => {
  const { manager, helper, config, update, settings } = load([
    boundControl("a"),
    { ...boundControl("a"), id: "twin" },
  ]);
  await update("a", { qvMaxLength: 5 });
  await manager.renameProperty(config("twin"), "b", "split");
  await manager.renameProperty(config("twin"), "c", "there");
  await update("twin", { qvMaxLength: 7 });
  await manager.renameProperty(config("twin"), "b", "back");
  const lengths = () => ["a", "twin"].map((id) => settings(id).qvMaxLength);
  expect(lengths()).toEqual([5, 7]);
  for (let step = 0; step < 3; step++) await helper.undo();
  expect([config("twin").runtime.propertyPath, lengths()]).toEqual(["b", [5, 5]]);
});

test("a property follows its control's type, and loses nothing when that is undone", async () => {
  const { helper, update, stored } = load([boundControl("amount", "text-box", { dataType: "decimal" })]);
  const property = () => stored().content.formSchema?.properties?.amount;
  await update("amount", { precision: 5, default: "1.5" });
  await helper.change("runtime.repeating", true, "amount", "list");
  expect(property()).toMatchObject({
    type: "array",
    default: ["1.5"],
    qvFormat: { repeating: true, precision: 5 },
  });
  await helper.undo();
  await helper.change("runtime.dataType", "number", "amount", "number");
  expect(property()).toEqual({ type: "number" });
  await helper.undo();
  expect(property()).toMatchObject({ default: "1.5", qvFormat: { dataType: "decimal", precision: 5 } });
});

test("a stored integer that becomes a big integer loses the range of integers, but not its own limit", async () => {
  const properties = { count: { type: "integer", qvMinimum: 5, qvMaximum: 2 ** 31 - 1 } };
  const { helper, stored } = load(
    [boundControl("count", "text-box", { dataType: "integer", maxValue: null })],
    {
      formSchema: { properties },
    },
  );
  await helper.change("runtime.dataType", "bigint", "count");
  expect(stored().content.formSchema?.properties?.count).toEqual({
    type: "string",
    qvFormat: { dataType: "bigint" },
    qvMinimum: 5,
  });
});

test("users and dictionaries are stored as external references", async () => {
  const { update, stored } = load([
    boundControl("owner", "user-control"),
    boundControl("land", "select-box"),
  ]);
  await update("land", { dictionaryId: "countries" });
  expect(stored().content.formSchema?.qvExternalReferences).toEqual([
    { propertyPath: "owner", target: { dataSource: "users" } },
    { propertyPath: "land", target: { dictionaryId: "countries" } },
  ]);
});

test("the maximum length can't go below the longest default or option", async () => {
  const { manager, config, update } = load([boundControl("room", "combo-box")]);
  await update("room", { qvEnum: ["hall"] });
  await update("room", { default: "Keller" }, "de");
  expect(createWorkingItem(manager, config("room"), "item").workingSchema.properties).toMatchObject({
    qvMaxLength: { qvMinimum: 6 },
    default: { qvEnum: ["hall"] },
  });
});

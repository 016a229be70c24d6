/*
 * Checks the designer's schemas and value checks by running real data through the forms validator.
 * One test context supplies the schema service, the available controls and the upload presets for
 * all the tests. The schemas collected from it go to the validator beside the one under test, and
 * a case counts as valid when no problems come back.
 */
import { expect, test } from "vitest";
import { createFormsValidator, type JsonSchema } from "#forms/definition";
import { createTestContext } from "../testing/forms.ts";
import {
  type ValueCheck,
  validateDefaultValue,
  validateMaxLength,
  validatePropertyPath,
} from "./value-checks.ts";

const { baseSchemaService: service, availableComponents, configurationManager } = createTestContext();
const schemas = [
  ...service.getAllSchemas(configurationManager.presetsForFileUpload()),
  service.getLocalizationSchema(),
  service.getLocalizationObjectSchema(),
];
const problemsOf = (schema: JsonSchema, data: unknown) =>
  createFormsValidator(schema, schemas).validate(data);

test("the schemas know every member of every new control", () => {
  // A font's alignment starts unchosen.
  const isKnown = (pointer: string) => /\/(font|input)\/alignment$/.test(pointer);
  // One validator serves all the controls. Comparing the remaining problems with an empty list,
  // rather than counting them, makes a failure show which member was refused.
  const { validate } = createFormsValidator(service.getDesignerControl(), schemas);
  const problems = availableComponents.getComponents().flatMap((control) => validate(control));
  expect(problems.filter(({ propertyPath }) => !isKnown(propertyPath))).toEqual([]);
});

// The second row has no texts, so only its locale key can be refused; in the third the key is fine
// and the unknown member of the label is at fault.
test.each([
  ["zh-Hant-TW", { c1: { label: { text: "Name" } } }, true],
  ["en_US", {}, false],
  ["en", { c1: { label: { color: "red" } } }, false],
])("texts under %s as %j are valid: %s", (locale, texts, isValid) => {
  const definition = { defaultLocale: "en", design: { controls: [] }, localizations: { [locale]: texts } };
  expect(problemsOf(service.getControlSchema(), definition).length === 0).toBe(isValid);
});

test.each([
  ["", true],
  ["see https://example.com/a", true],
  ["ftp://example.com", false],
])("the address %j is valid: %s", (freeTextUrl, isValid) => {
  expect(problemsOf(service.getRuntimeUrlControlSchema(), { freeTextUrl }).length === 0).toBe(isValid);
});

/**
 * No check at all counts as passing, so a test that must tell the two apart has to look at the
 * check itself.
 */
const passes = (check: ValueCheck | undefined) =>
  !check || problemsOf(check.schema, check.model.data).length === 0;

test("property names", () => {
  const names = ["first_name", "a-b", "a/b", "", "-a", "a.b", "__proto__", "constructor"];
  expect(names.filter((name) => passes(validatePropertyPath(name)))).toEqual(["first_name", "a-b", "a/b"]);
});

// The limit comes as typed text: "2x" still counts as 2 and refuses the three characters of "abc",
// while "" and "x" set no limit. "ab" passes despite the minimum of 5.
test("a default may be shorter than the minimum, but not longer than the typed maximum", () => {
  const property = { type: "string", qvMinLength: 5 };
  const cases = [
    ["ab", ""],
    ["abc", "2x"],
    ["abc", "x"],
  ];
  expect(cases.map(([value, limit]) => passes(validateDefaultValue(property, value, limit)))).toEqual([
    true,
    false,
    true,
  ]);
  // A required box may start unticked, so its const is not held against the default.
  expect(validateDefaultValue({ type: "boolean", const: true }, false)).toBeUndefined();
  // A list is judged by its entries: "ab" fits the limit of 2, "abc" does not.
  expect(passes(validateMaxLength(["ab", "abc"], 2, true))).toBe(false);
});

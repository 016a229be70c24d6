/*
 * Runs a table of inputs through the parameter and configuration checks and compares the exact
 * sentence that comes back, then tests how a locale is resolved. A check returns its problem as
 * text and doesn't throw, with undefined for a valid value, whereas reading a bad locale map does
 * throw. The sentences start with the path of the offending field, so renaming a field or
 * rewording a rule breaks rows here.
 */
import { expect, test } from "vitest";
import { findSupportedLocale, readLocaleMap } from "../locales.ts";
import { newForm } from "../testing/schemas.ts";
import * as ParameterValidator from "./parameter-validator.ts";

/**
 * Spread into a plain object so that the table can name checks as strings, with the compiler still
 * rejecting a name that doesn't exist.
 */
const checks = { ...ParameterValidator };
/**
 * Valid as a start, but not enough for each check: rows add the fields that complete it or clash
 * with it.
 */
const form = { definitionId: "f" };
const host = { htmlElementId: "host" };
const presets = (...list: unknown[]) => ({ commonConfig: { controls: { upload: { presets: list } } } });
/**
 * The path carries no list index: in the row with two presets the second one fails, and the
 * message still reads "presets.extensions".
 */
const preset = "commonConfig.controls.upload.presets";

// Rows with undefined expect a valid value. The one for sortBy shows that the direction may be in
// capitals or left out: "name DESC, updateTime" passes, and "name up" doesn't.
test.each<[keyof typeof checks, unknown, string | undefined]>([
  ["isFormListLocalParameters", [], "the parameters must be an object"],
  ["isFormListRemoteParameters", { status: "draft", sortBy: "name DESC, updateTime" }, undefined],
  ["isFormListRemoteParameters", { size: null }, "size must be a number"],
  [
    "isAclListRemoteParameters",
    { sortBy: ["name up"] },
    "sortBy order must be one of asc, ascending, desc, descending",
  ],
  ["isFormCreateParameters", { ...newForm("a"), description: undefined }, "description must be a string"],
  [
    "isFormCreateParameters",
    { ...newForm("a"), schema: "{" },
    "schema must be an object or a stringified object",
  ],
  [
    "isFormUpdateParameters",
    { localReference: "a", form: { localizations: { de: { displayName: 1 } } } },
    "form.localizations.de.displayName must be a string",
  ],
  ["isFormLoadParameters", { ...form, name: "n", namespace: "n" }, "namespace must not be defined"],
  ["isFormLoadParameters", { ...form, name: "n", versionId: "v" }, undefined],
  [
    "isFormLoadParameters",
    { ...form, versionId: "v", status: "" },
    "versionId and status must not both be specified",
  ],
  [
    "isFormPublishParameters",
    { ...form, localReference: "a" },
    "definitionId and localReference must not both be specified",
  ],
  [
    "isFormDeleteRemoteParameters",
    { ...form, allVersions: true },
    "force must be true if allVersions is true",
  ],
  [
    "isFormDeleteRemoteParameters",
    { ...form, versionId: "v", allVersions: false },
    "versionId and allVersions must not both be specified",
  ],
  ["isFormGetDataParameters", host, "keepMaskedValues must be a boolean"],
  [
    "isFormActionDispatchParameters",
    { ...host, localReference: "a" },
    "htmlElementId and localReference must not both be specified",
  ],
  ["isValidAcl", { shared: true }, "name must be a non-empty string"],
  ["isValidAcl", { id: "a", shared: true }, "id and shared must not both be specified"],
  ["isAclCreateParameters", { name: "a" }, "permits must be a array of acl permits"],
  [
    "isAclUpdateParameters",
    { localReference: "a", acl: { name: "" } },
    "acl.name must be a non-empty string",
  ],
  ["isFormClientConfig", null, "the configuration must be an object"],
  ["isFormClientConfig", { commonConfig: null, runtimeConfig: null }, "runtimeConfig must be an object"],
  [
    "isFormClientConfig",
    presets({ name: "images", extensions: ["png"] }, { name: "documents" }),
    `${preset}.extensions must be an array`,
  ],
  [
    "isFormClientConfig",
    presets({ name: "films" }),
    `${preset}.name must match one of the default preset names`,
  ],
  [
    "isFormClientConfig",
    { runtimeConfig: { controlConfig: { dataSource: { people: { config: { uri: 1 } } } } } },
    "runtimeConfig.controlConfig.dataSource.people.config.uri must be a string",
  ],
  ["isFormClientConfig", { themes: { dark: {} } }, "themes.dark.label must be an object with string values"],
])("%s of %j gives %j", (name, value, problem) => {
  // The cast is needed because the name is known only at run time and rows pass deliberately
  // malformed values. With toBe, the whole sentence has to match, not just a part.
  expect((checks[name] as (value: unknown) => unknown)(value)).toBe(problem);
});

test("a locale finds itself, its entry in the map, its language, or a region of its language", () => {
  const supportedLocales = ["en", "de-DE", "es"];
  // Both entries are allowed since "pt" and "de-LI" aren't supported themselves, while their
  // targets "es" and "en" are.
  const localeMap = readLocaleMap({ pt: "es", "de-LI": "en" }, supportedLocales);
  const locales = {
    supportedLocales,
    localeMap,
    defaultLocale: "en",
    currentLocale: "en",
    localizationFolder: "",
  };
  // "de-AT" has no entry and falls to the region "de-DE". "de-LI" shows that the map wins over a
  // region of the same language. "en-GB" shortens to "en", and "pt-BR" to "pt", which the map
  // turns into "es". "constructor" makes sure that names inherited from Object.prototype aren't
  // taken for entries.
  const found = ["de-AT", "de-LI", "en-GB", "pt-BR", "fr", "constructor"].map((locale) =>
    findSupportedLocale(locales, locale),
  );
  expect(found).toEqual(["de-DE", "en", "en", "es", undefined, undefined]);
  // A supported locale can't be redirected, and a target has to be supported. Here toThrow looks
  // for the text anywhere in the message.
  expect(() => readLocaleMap({ es: "en" }, supportedLocales)).toThrow("mapped from must not be in the list");
  expect(() => readLocaleMap({ pt: "fr" }, supportedLocales)).toThrow("mapped to must be in the list");
});

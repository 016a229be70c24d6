/** Between the client's records and the service's bodies, in which schemas and designs travel as JSON texts. */
import { isRecord, type JsonRecord, readList, readRecord, readText } from "#base/json";
import {
  type FormContent,
  type FormDefinition,
  type LocaleOverlay,
  parseJsonFromString,
} from "#forms/definition";
import {
  type AclDefinition,
  type AclMetadata,
  type FormMetadata,
  mapFormDefinitionToFormMetadata,
  pick,
  type ThemeDefinition,
  type ThemeMetadata,
  toAclMetadata,
} from "../records.ts";

/** The members of content and overlays, with the test that each must pass once it is parsed. */
const contentMembers = Object.entries<(value: unknown) => boolean>({
  schema: isRecord,
  additionalSchemas: Array.isArray,
  formSchema: isRecord,
  additionalFormSchemas: Array.isArray,
  design: isRecord,
});

/**
 * Forms and themes are both read with this list, so a name added here is read for both.
 */
const nameMembers = ["id", "namespace", "name", "displayName", "description"] as const;

/**
 * Each overlay and the content itself pass through `writeContent`, which turns their members into
 * JSON texts. Display names per locale travel apart from the content, in the outer
 * `localizations`.
 */
export function mapFormDefinitionToFormServiceRequestV2(form: FormDefinition): JsonRecord {
  const { content, defaultLocale } = form;
  // The "{}" texts come before the spread, so they fill in only for a missing schema or design.
  // For example, `{ de: { design: { a: 1 } } }` becomes one entry with locale "de", schema "{}"
  // and design '{"a":1}'. An overlay without a valid member is left out.
  const overlays = Object.entries(content.localizations ?? {}).flatMap(([locale, overlay]) => {
    const texts = writeContent(overlay);
    return Object.keys(texts).length > 0 ? [{ locale, schema: "{}", design: "{}", ...texts }] : [];
  });
  const localizations = Object.entries(form.localizations ?? {}).map(([locale, texts]) => ({
    locale,
    ...pick(texts, ["displayName", "description"]),
  }));
  // `schema` must follow the spread of `writeContent`, because it replaces the bare schema text
  // with a wrapper that also carries the default locale. `getFormDefinitionContentV2` unwraps it
  // again.
  return {
    ...pick(form, ["namespace", "name", "displayName", "description", "defaultLocale", "aclId"]),
    versionLabels: form.versionLabels ?? [],
    status: form.status ?? "DRAFT",
    content: {
      ...writeContent(content),
      schema: JSON.stringify({ defaultLocale, schema: content.schema, localizations: {} }),
      localizations: overlays,
      ...(content.designSchemaId && { designSchemaId: content.designSchemaId }),
    },
    ...(localizations.length > 0 && { localizations }),
  };
}

export function mapFormServiceVersionResponseToFormDefinitionV2(answer: JsonRecord): FormDefinition {
  // The status is the second system label, so `["latest", "DRAFT"]` gives "DRAFT". With fewer
  // labels it is undefined, and `readTexts` below then leaves the key out.
  const status = readList(answer.systemVersionLabels)[1];
  return {
    ...readTexts(answer, [...nameMembers, "versionId", "createdBy", "createTime", "updatedBy", "updateTime"]),
    ...readTexts({ status, defaultLocale: answer.defaultLocale }, ["status", "defaultLocale"]),
    versionLabels: readList(answer.versionLabels).map(readText),
    localizations: readLocalizations(answer.localizations),
    aclId: readText(answer.aclId),
    content: getFormDefinitionContentV2(readRecord(answer.content)),
  };
}

/**
 * Goes through the full definition, so the content is parsed here too. `aclId` is taken out before
 * the conversion, and `owner`, which the definition doesn't read, is added from the answer.
 */
export function mapFormServiceVersionResponseToFormMetadataV2(answer: JsonRecord): FormMetadata {
  const { aclId: _, ...form } = mapFormServiceVersionResponseToFormDefinitionV2(answer);
  return { ...mapFormDefinitionToFormMetadata(form), ...readTexts(answer, ["owner"]) };
}

/**
 * Unlike a form's, a theme's status is read from a member of that name.
 */
export function mapThemeDefinitionResponseToThemeMetadata(answer: JsonRecord): ThemeMetadata {
  return {
    ...readTexts(answer, [...nameMembers, "aclId", "owner", "status"]),
    versionLabels: readList(answer.versionLabels).map(readText),
    localizations: readLocalizations(answer.localizations),
  };
}

/**
 * A theme text that yields no value leaves the `theme` key out instead of setting it to undefined.
 */
export function mapThemeDefinitionResponseToThemeDefinition(answer: JsonRecord): ThemeDefinition {
  const theme = parseJsonFromString(answer.theme);
  return { ...mapThemeDefinitionResponseToThemeMetadata(answer), ...(theme !== undefined && { theme }) };
}

/**
 * Adds `shared` to the body of an update, so a member added there is sent on creation as well.
 */
export function mapAclDefinitionToAclDefinitionRequest(acl: AclDefinition): JsonRecord {
  return { ...mapAclDefinitionToAclUpdateDefinitionRequest(acl), shared: acl.shared };
}

/** Whether an ACL is shared can't change. */
export function mapAclDefinitionToAclUpdateDefinitionRequest(acl: AclDefinition): JsonRecord {
  return pick(acl, ["name", "displayName", "description", "permits"]);
}

/**
 * `name`, `permits` and `shared` are set even if the answer lacks them, while the other members
 * are then absent. Anything but a literal `true` counts as not shared, and permits that aren't
 * records are dropped.
 */
export function mapAclDefinitionResponseToAclDefinition(answer: JsonRecord): AclDefinition {
  return {
    ...readTexts(answer, ["id", "displayName", "description", "updateTime"]),
    name: readText(answer.name),
    permits: readList(answer.permits).filter(isRecord),
    shared: answer.shared === true,
  };
}

export function mapAclDefinitionResponseToAclMetadata(answer: JsonRecord): AclMetadata {
  return toAclMetadata(mapAclDefinitionResponseToAclDefinition(answer));
}

function getFormDefinitionContentV2(content: JsonRecord): FormContent {
  // `readContent` picks only the content members, so the entry's locale serves as the key and
  // doesn't end up in the overlay. A locale whose texts all fail is dropped, but one with the
  // design "{}" stays.
  const overlays = readList(content.localizations)
    .map(readRecord)
    .map((entry) => [readText(entry.locale), readContent(entry)] as const)
    .filter(([, overlay]) => Object.keys(overlay).length > 0);
  const { schema = {}, design = {}, ...others } = readContent(content);
  return {
    ...others,
    // The text holds either the schema or a wrapper around it.
    schema: readRecord(schema.schema ?? schema),
    // Callers test the design before they use it.
    design: design as unknown as FormContent["design"],
    ...readTexts(content, ["designSchemaId"]),
    localizations: Object.fromEntries(overlays),
  };
}

/**
 * Members that fail their test are skipped, so `{ schema: {}, design: undefined }` gives only `{
 * schema: "{}" }`.
 */
function writeContent(content: FormContent | LocaleOverlay): Record<string, string> {
  const members = readRecord(content);
  const present = contentMembers.filter(([name, fits]) => fits(members[name]));
  return Object.fromEntries(present.map(([name]) => [name, JSON.stringify(members[name])]));
}

/**
 * The reverse of `writeContent`. The test runs on the parsed value, so the text "{}" is dropped
 * for `additionalSchemas`, which must be an array.
 */
function readContent(texts: JsonRecord): LocaleOverlay {
  return Object.fromEntries(
    contentMembers.flatMap(([name, fits]) => {
      const value = parseJsonFromString(texts[name]);
      return fits(value) ? [[name, value]] : [];
    }),
  );
}

/**
 * Turns the service's list into an object by locale. If a locale occurs twice, the later entry
 * wins.
 */
function readLocalizations(list: unknown): FormDefinition["localizations"] {
  return Object.fromEntries(
    readList(list)
      .map(readRecord)
      .map((entry) => [readText(entry.locale), readTexts(entry, ["displayName", "description"])]),
  );
}

/** The named members that are texts. */
function readTexts<Name extends string>(answer: JsonRecord, names: Name[]): Partial<Record<Name, string>> {
  // Null and numbers are dropped here, but an empty string is a text and stays.
  const present = names.filter((name) => typeof answer[name] === "string");
  return pick(answer, present) as Partial<Record<Name, string>>;
}

/** Reads the body with which a form is created or changed. */
import {
  asFields,
  type Fields,
  malformed,
  optionalList,
  optionalText,
  refuseUnknown,
  requireText,
} from "#sandbox/kernel";
import type { Status } from "./records.ts";

/**
 * These members hold JSON as text. checkJsonTexts both accepts them as known members and parses
 * them, in the content itself and in each of its localizations.
 */
const jsonMembers = ["schema", "design", "formSchema", "additionalSchemas", "additionalFormSchemas"];

export function readFormBody(body: Fields) {
  const form = {
    namespace: requireText(body, "namespace"),
    name: requireText(body, "name"),
    displayName: optionalText(body, "displayName") ?? "",
    description: optionalText(body, "description") ?? "",
    defaultLocale: requireText(body, "defaultLocale"),
    status: readStatus(body.status ?? "DRAFT"),
    aclId: optionalText(body, "aclId") || undefined,
    versionLabels: optionalList(body, "versionLabels").map((label) => requireText({ label }, "label")),
    localizations: readLocalizations(body, (entry) =>
      refuseUnknown(entry, ["locale", "displayName", "description"]),
    ),
    content: readContent(asFields(body.content, "content")),
  };
  // The keys of the result double as the list of allowed members, so a member added to form is
  // accepted in the body too. A key whose value is undefined, such as aclId when none is given,
  // still counts.
  refuseUnknown(body, Object.keys(form));
  return form;
}

function readStatus(status: unknown): Status {
  if (status === "DRAFT" || status === "PUBLISHED") return status;
  throw malformed("status must be DRAFT or PUBLISHED");
}

function readContent(content: Fields) {
  // These two are known members of the content but are not parsed as JSON texts.
  checkJsonTexts(content, ["designSchemaId", "localizations"]);
  return {
    ...content,
    localizations: readLocalizations(content, (entry) => checkJsonTexts(entry, ["locale"])),
  };
}

function readLocalizations(holder: Fields, check: (entry: Fields) => void) {
  return optionalList(holder, "localizations").map((value) => {
    const entry = asFields(value, "A localization");
    check(entry);
    return { ...entry, locale: requireText(entry, "locale") };
  });
}

/** The schema and the design are required. */
function checkJsonTexts(fields: Fields, otherMembers: string[]): void {
  refuseUnknown(fields, [...jsonMembers, ...otherMembers]);
  for (const name of jsonMembers) {
    // An absent schema or design goes on to requireText; the other members may be left out. Only
    // undefined counts as absent, so a null is still checked.
    if (fields[name] === undefined && name !== "schema" && name !== "design") continue;
    const text = requireText(fields, name);
    try {
      // Only the check matters: the parsed value is dropped and the content keeps its text.
      JSON.parse(text);
    } catch {
      throw malformed(`${name} must be a JSON text`);
    }
  }
}

import type { JsonRecord } from "#base/json";
import { isSameJson } from "#base/json";
import type { TaskChanges, TaskValues } from "./task-values.ts";

/** The popup's fields other than `documentUrl`, which is the edited property itself, and where each is stored. */
const otherIds = {
  docName: "docname",
  linkExpireDays: "linkexpiredays",
  autoExpireDays: "autoexpiredays",
  autoDeleteDays: "autodeletedays",
  fileName: "filename",
  fileContent: "filecontent",
  isBase64: "isbase64filecontent",
  eventsCallbackUrl: "eventscallbackurl",
  externalId: "externalid",
};

export const mandatoryFieldsMessage = "Fill in the required fields.";

/** The values of `docCreateType`. */
export const fromUrl = "1";
export const fromContent = "2";

/** The popup's fields. One that was never filled is `undefined`, and is saved without a value. */
export function readDocument(value: unknown, values: TaskValues): JsonRecord {
  const fields = Object.fromEntries(
    Object.entries(otherIds).map(([field, id]) => [field, values[id] || undefined]),
  );
  return {
    ...fields,
    documentUrl: value || undefined,
    isBase64: fields.isBase64 && fields.isBase64 !== "false" ? true : undefined,
    docCreateType: fields.fileName && fields.fileContent ? fromContent : fromUrl,
  };
}

/** Whether the fields of the chosen source are filled. */
export const isConfigured = ({ docCreateType, documentUrl, fileName, fileContent }: JsonRecord): boolean =>
  Boolean(docCreateType === fromUrl ? documentUrl : fileName && fileContent);

export function writeDocument(
  draft: JsonRecord,
  value: unknown,
  values: TaskValues,
): { value: unknown; otherProperties: TaskChanges } | { error: string } {
  if (!isConfigured(draft)) return { error: mandatoryFieldsMessage };
  if (isSameJson(draft, readDocument(value, values))) return { value, otherProperties: {} };
  const unused =
    draft.docCreateType === fromUrl ? { fileName: "", fileContent: "", isBase64: "" } : { documentUrl: "" };
  const fields: JsonRecord = { ...draft, ...unused };
  return {
    value: fields.documentUrl,
    otherProperties: Object.fromEntries(Object.entries(otherIds).map(([field, id]) => [id, fields[field]])),
  };
}

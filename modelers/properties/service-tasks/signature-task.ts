/*
 * Decides from the stored `signatureoperation` whether a field of a signature task is visible: the
 * variant's common fields and those of the operation are shown.
 */
import { readText } from "#base/json";
import type { EditorVariant } from "#modelers/frame";
import { ids, type TaskValues } from "./task-values.ts";

/** Never hidden. */
const mandatoryFields = [
  ...ids("generalgroupheader overrideid name detailsgroupheader"),
  ...ids("signaturedetailsgroupheader signaturedetailsheadersepeartor signatureoperation"),
];

const operations = new Map([
  ["getdocument", ids("documentid")],
  ["getsignature", ids("signatureid")],
  ["createdocument", ids("filefromurl eventscallbackurl externalid")],
  ["deletedocument", ids("documentid forcedelete")],
  ["sendforsignature", ids("signaturesigners documenturl signaturetriggerable")],
]);

/** Hidden fields keep their values: the popups store theirs in fields that are never shown. */
export function isSignatureFieldVisible(
  id: string,
  values: TaskValues,
  { signature }: EditorVariant,
): boolean | undefined {
  // The order of the checks matters. An empty string or "None" leaves the decision open for any
  // field, while a missing operation hides all but the mandatory ones. An unknown name still shows
  // the common fields.
  const operation = values.signatureoperation;
  if (operation === "" || operation === "None" || mandatoryFields.includes(id)) return undefined;
  if (!operation) return false;
  return [...signature.commonFields, ...(operations.get(readText(operation)) ?? [])].includes(id);
}

import { readText } from "#base/json";
import { ids, type VisibilityRule } from "./task-values.ts";

/** Never hidden. */
const mandatoryFields = [
  ...ids("generalgroupheader overrideid name detailsgroupheader"),
  ...ids("signaturedetailsgroupheader signaturedetailsheadersepeartor signatureoperation"),
];

/** Shown for every operation. */
const otherCommonFields = [
  ...ids("responsevariablename authenticationdetails"),
  ...ids("executionheaderseperator executiongroupheader executionlisteners"),
];

const operations = new Map([
  ["getdocument", ids("documentid")],
  ["getsignature", ids("signatureid")],
  ["createdocument", ids("filefromurl eventscallbackurl externalid")],
  ["deletedocument", ids("documentid forcedelete")],
  ["sendforsignature", ids("signaturesigners documenturl signaturetriggerable")],
]);

/** Hidden fields keep their values: the popups store theirs in fields that are never shown. */
export const isSignatureFieldVisible: VisibilityRule = (id, values) => {
  const operation = values.signatureoperation;
  if (operation === "" || operation === "None" || mandatoryFields.includes(id)) return undefined;
  if (!operation) return false;
  return [...otherCommonFields, ...(operations.get(readText(operation)) ?? [])].includes(id);
};

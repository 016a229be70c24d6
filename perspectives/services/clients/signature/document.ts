import { dayOf, formatDay } from "#base/date";
import { isRecord, type JsonRecord, readList, readRecord, readText } from "#base/json";
import { typedWhole } from "#base/number";

/** A document at the signature service. Texts that it lacks are "". */
export interface SignatureDocument {
  /** Its uuid. */
  id: string;
  name: string;
  url: string;
  status: string;
  created: string;
  /** The uuid of its request, and the request as the document embeds it. */
  signature_request: string;
  signaturedetails: JsonRecord | null;
  /** Addresses of the document and of its signing log. They need no token. */
  pdf: string;
  logPdf: string;
  fromEmail: string;
  /** The service's whole answer. */
  json: JsonRecord;
}

export function readDocument(json: JsonRecord): SignatureDocument {
  const request = readRecord(json.signature_request);
  return {
    id: readText(json.uuid),
    name: readText(json.name),
    url: readText(json.url),
    status: readText(json.status),
    created: readText(json.created),
    signature_request: readText(request.uuid),
    signaturedetails: isRecord(json.signature_request) ? request : null,
    pdf: readText(json.pdf),
    logPdf: readText(readRecord(json.signing_log).pdf),
    fromEmail: readText(request.from_email),
    json,
  };
}

export const statusLabels = new Map([
  ["ne", "New"],
  ["co", "Converting"],
  ["se", "Sent"],
  ["vi", "Viewed"],
  ["si", "Signed"],
  ["sd", "Signed and Downloaded"],
  ["de", "Declined"],
  ["ca", "Cancelled"],
  ["xp", "Expired"],
  ["fa", "Failed"],
  ["ec", "Error converting"],
]);

export const whoLabels = new Map([
  ["m", "Only the sender"],
  ["mo", "The sender and others"],
  ["o", "Only others"],
]);

export const signatureStatusLabel = (code: string): string => statusLabels.get(code) ?? code;

/** Whether nobody has been asked to sign yet. A new document can take a while to be converted. */
export const isUnsent = ({ status, signature_request }: SignatureDocument): boolean =>
  status === "ne" || (["", "co"].includes(status) && signature_request === "");

/** Whether somebody can still sign. */
export const isAwaited = ({ status }: SignatureDocument): boolean => status === "se" || status === "vi";

export const isSigned = ({ status }: SignatureDocument): boolean => status === "si" || status === "sd";

/** A cell of the document list. A column "<member>__<field>" shows a field of a member. */
export function renderDocumentCell({ json }: SignatureDocument, column: string): string {
  if (column === "signer_emails") return readList(json.signer_emails).map(readText).join("\n");
  const [member = "", field] = column.split("__");
  const text = readText(field === undefined ? json[member] : readRecord(json[member])[field]);
  if (column === "status") return signatureStatusLabel(text);
  return (field ?? member) === "who" ? (whoLabels.get(text) ?? text) : text;
}

const fieldNames: Record<string, string> = {
  s: "Signature",
  i: "Initials",
  n: "Name",
  t: "Text",
  d: "Date",
  c: "Check box",
};

/** A field that a signer has filled in, with its value. */
export const describeField = (field: JsonRecord): string =>
  (fieldNames[readText(field.type)] ?? readText(field.type)) + signerFieldText(field);

function signerFieldText({ type, text, date_value, checkbox_value }: JsonRecord): string {
  if (type === "d") return `, value: ${formatDay(dayOf(readText(date_value)) || date_value)}`;
  if (type === "c") return `, value: ${checkbox_value === true}`;
  return ["s", "i", "n", "t"].includes(readText(type)) && text ? `, text: ${text}` : "";
}

const mostLinkDays = 30;

/** The days after which the signers' links expire; undefined leaves it to the service. */
export function linkExpireDays(entered: string, isFixed: boolean): number | undefined {
  const days = isFixed ? 7 : typedWhole(entered);
  return days === undefined ? undefined : Math.min(days, mostLinkDays);
}

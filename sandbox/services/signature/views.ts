/*
 * Builds the JSON bodies that describe documents, requests and signers. A document's view contains
 * that of its request, which contains one view per signer; the request's view is also what a
 * workflow receives when signing ends. Missing optional values such as the phone become null,
 * since undefined properties would vanish from the JSON. Nothing here stores or changes data.
 */
import { type Answer, type Call, malformed, type Tokens } from "#sandbox/kernel";
import {
  DAY_SECONDS,
  isSigned,
  type SignatureDocument,
  type SignatureRequest,
  type Signer,
} from "./documents.ts";

export const API = "/api/v1";

/** The address of a document's files. It needs no access token, and works for a day. */
export const filesUrl = (origin: string, tokens: Tokens, { uuid }: SignatureDocument): string =>
  `${origin}/sign/files/${tokens.sign({ token_use: "signature-files", uuid }, DAY_SECONDS)}`;

export function documentView(document: SignatureDocument, origin: string, tokens: Tokens) {
  const { uuid, name, status, created, request } = document;
  // One key serves both the document and its signing log, so the two links expire together.
  const files = filesUrl(origin, tokens, document);
  return {
    uuid,
    url: `${origin}${API}/documents/${uuid}/`,
    name,
    status,
    created,
    external_id: document.externalId ?? null,
    link_expire_days: document.linkExpireDays ?? null,
    who: request ? whoOf(request) : null,
    signer_emails: request?.signers.flatMap(({ addresses }) => addresses) ?? [],
    pdf: status === "co" || status === "ec" ? null : `${files}/document.pdf`,
    signing_log: isSigned(document) ? { pdf: `${files}/signing_log.pdf` } : null,
    signature_request: request ? requestView(document, request) : null,
  };
}

export function requestView({ uuid, status }: SignatureDocument, request: SignatureRequest) {
  return {
    uuid: request.uuid,
    document_uuid: uuid,
    status,
    who: whoOf(request),
    from_email: request.sender.email,
    subject: request.subject,
    message: request.message,
    signers: request.signers.map(signerView),
  };
}

/** Who signs: m the sender, o others, mo both. */
function whoOf({ sender, signers }: SignatureRequest): string {
  // A group counts as others even if the sender is a member, so the sender plus such a group gives
  // "mo".
  const isSender = ({ addresses, groupName }: Signer) => !groupName && addresses[0] === sender.email;
  return (signers.some(isSender) ? "m" : "") + (signers.every(isSender) ? "" : "o");
}

function signerView({ order, role, addresses, fullName, groupName, phone, invited, viewed, answer }: Signer) {
  // A refusal is an answer too, so signed and inputs depend on this value and not on the answer
  // alone.
  const accepted = answer && !answer.declined;
  // The email of a group is null until a member answers, and then becomes that member's address.
  return {
    order,
    email: answer?.email ?? (groupName ? null : addresses[0]),
    full_name: answer?.name || fullName,
    group_name: groupName ?? null,
    phone: phone ?? null,
    approve_only: role === "approve",
    notify_only: role === "notify",
    emailed: invited === true,
    viewed: viewed === true,
    signed: Boolean(accepted),
    declined: answer?.declined === true,
    inputs: accepted
      ? [
          role === "sign" ? { type: "s", text: answer.name } : { type: "c", checkbox_value: true },
          { type: "d", date_value: answer.time },
        ]
      : [],
  };
}

/** One page of a list, by the query's `limit` and `page`. */
export function answerPage<Row>({ query }: Call, rows: Row[], view: (row: Row) => unknown): Answer {
  // Only a missing parameter takes the default. An empty one becomes 0 and is refused below, like
  // fractions and words.
  const [limit, page] = [Number(query.get("limit") ?? 10), Number(query.get("page") ?? 1)];
  if (![limit, page].every((number) => Number.isInteger(number) && number > 0)) {
    throw malformed("limit and page must be whole numbers from 1");
  }
  // With limit 10, page 3 covers the rows at index 20 to 29. A page past the end is empty, while
  // count stays the number of all rows.
  const results = rows.slice((page - 1) * limit, page * limit).map(view);
  return { status: 200, body: { count: rows.length, results } };
}

/*
 * Turns API calls into stored documents and signature requests, and answers with views of them. An
 * upload becomes a record and a PDF file that share one UUID; a signature request is later
 * attached to that record through `signing.send`. Lookups go through the caller's contract, so a
 * document of another contract looks as if it didn't exist. The handlers check their input before
 * they store anything, so a refused upload leaves no record behind.
 */
import { randomUUID } from "node:crypto";
import {
  asFields,
  bodyFields,
  type Call,
  type Fields,
  HttpError,
  isLoopbackAddress,
  malformed,
  optionalList,
  optionalText,
  passesAsTyped,
  type Route,
  readBase64,
  refuseUnknown,
  requireText,
  withoutCase,
} from "#sandbox/kernel";
import { Directory } from "#sandbox/services/admin";
import { isOpen, type SignatureDocument, withEvent } from "./documents.ts";
import { checkPlacements, convertToPdf } from "./pdfs.ts";
import { readSigner } from "./signers.ts";
import type { Signing } from "./signing.ts";
import { API, answerPage, documentView, requestView } from "./views.ts";

type View = ReturnType<typeof documentView>;
type Filters = Record<string, (document: View, value: string) => boolean>;

const listFilters: Filters = {
  external_id: ({ external_id }, value) => external_id === value,
  status: ({ status }, value) => status === value,
};

const searchFilters: Filters = {
  ...listFilters,
  who: ({ who }, value) => who === value,
  name: ({ name }, value) => name === value,
  // Matches a whole address, not a part of one. Only the searched value is put in lower case here,
  // so the row's addresses must be in lower case already.
  signer_emails: ({ signer_emails }, value) => signer_emails.includes(value.toLowerCase()),
  q: ({ uuid, name, signer_emails }, value) =>
    [uuid, name, ...signer_emails].some((text) =>
      passesAsTyped(text, (typed) => typed.includes(withoutCase(value))),
    ),
};

/** Documents and their signature requests. */
export function apiRoutes(signing: Signing): Route[] {
  const { documents, tokens, store } = signing;
  const view = (document: SignatureDocument, { origin }: Call) => documentView(document, origin, tokens);

  const listRoute = (name: string, filters: Filters): Route => ({
    method: "GET",
    path: `${API}/${name}`,
    answer(call) {
      refuseUnknown(Object.fromEntries(call.query), ["limit", "page", ...Object.keys(filters)]);
      // `list` applies expiry before the filters run, so `status=xp` also finds a request that has
      // just run out. `limit` and `page` have no filter and pass through `?? true`. A key given
      // twice must match both times: `status=se&status=vi` finds nothing.
      const rows = documents
        .list(call.caller)
        .map((document) => view(document, call))
        .filter((row) => [...call.query].every(([key, value]) => filters[key]?.(row, value) ?? true));
      return answerPage(call, rows, (row) => row);
    },
  });

  return [
    listRoute("documents", listFilters),
    listRoute("documents-search", searchFilters),
    {
      method: "POST",
      path: `${API}/documents`,
      async answer(call) {
        const fields = await bodyFields(call);
        let document = withEvent(
          readDocument(fields, call),
          `${call.caller.email || call.caller.userId} uploaded the document.`,
        );
        // A callback address elsewhere is no reason to refuse the upload. The document keeps it,
        // and the signing log says why no events arrive there.
        if (document.callbackUrl && !isLoopbackAddress(document.callbackUrl)) {
          document = withEvent(
            document,
            `No events go to ${document.callbackUrl}: the sandbox calls only this machine.`,
          );
        }
        const content = readBase64(fields, "file_from_content");
        // The record is stored only after the conversion and the file write have succeeded. The
        // other way round, a file that can't be converted would leave a listed document without a
        // PDF.
        await documents.writePdf(
          document.uuid,
          await convertToPdf(content, requireText(fields, "file_from_content_name")),
        );
        documents.put(document);
        return { status: 201, body: view(document, call) };
      },
    },
    {
      method: "GET",
      path: `${API}/documents/:uuid`,
      answer: (call) => ({ status: 200, body: view(documents.require(call.caller, call.params.uuid), call) }),
    },
    {
      method: "DELETE",
      path: `${API}/documents/:uuid`,
      async answer(call) {
        const { force_delete } = await bodyFields(call);
        const document = documents.require(call.caller, call.params.uuid);
        // Only the JSON value `true` forces the deletion; the text "true" doesn't. Documents that
        // aren't waiting, such as new or signed ones, need no force.
        if (isOpen(document) && force_delete !== true) {
          throw new HttpError(
            409,
            "The document still waits for signatures, so it can only be deleted by force",
          );
        }
        documents.delete(document.uuid);
        return { status: 204 };
      },
    },
    {
      method: "POST",
      path: `${API}/signature-requests`,
      async answer(call) {
        const { caller } = call;
        const fields = await bodyFields(call);
        refuseUnknown(fields, ["document", "from_email", "subject", "message", "signers", "trigger"]);
        // A caller whose token has no email takes the address from `from_email`. One who has an
        // email may leave the field out or repeat the same address, but can't send under another.
        const sender = { ...caller, email: caller.email || (optionalText(fields, "from_email") ?? "") };
        if ((fields.from_email || sender.email) !== sender.email)
          throw malformed("from_email must be the caller's address");
        // Takes a bare UUID as well as the document's URL, with or without a slash at the end:
        // `/api/v1/documents/abc/` gives `abc`.
        const uuid = requireText(fields, "document").split("/").filter(Boolean).pop();
        const signers = optionalList(fields, "signers").map((entry) =>
          readSigner(entry, sender, new Directory(store)),
        );
        // The document is looked up again for `send`, because it may have been sent, deleted or
        // changed while the placements were checked.
        await checkPlacements(documents, documents.require(caller, uuid), signers);
        const trigger = fields.trigger === undefined ? undefined : asFields(fields.trigger, "trigger");
        const sent = signing.send(documents.require(caller, uuid), {
          sender,
          signers,
          subject: optionalText(fields, "subject") ?? "",
          message: optionalText(fields, "message") ?? "",
          trigger: trigger && {
            executionId: requireText(trigger, "execution_id"),
            variable: optionalText(trigger, "variable") ?? "",
          },
        });
        return { status: 201, body: requestView(sent, sent.request) };
      },
    },
    {
      method: "GET",
      path: `${API}/signature-requests/:uuid`,
      answer({ caller, params: { uuid } }) {
        // Without a match, the sender's id is undefined and differs from the caller's, so an
        // unknown request and somebody else's get the same 404.
        const document = documents.list(caller).find(({ request }) => request?.uuid === uuid);
        // Others see a request only as a part of its document.
        if (document?.request?.sender.userId !== caller.userId) {
          throw new HttpError(404, `You have sent no signature request ${uuid}`, { errorCode: "NOT_FOUND" });
        }
        return { status: 200, body: requestView(document, document.request) };
      },
    },
  ];
}

function readDocument(fields: Fields, { caller }: Call): SignatureDocument {
  // `||` rather than `??` makes empty texts count as missing: an empty `name` falls back to the
  // file's name, and an empty callback address becomes undefined.
  return {
    uuid: randomUUID(),
    contractId: caller.contractId,
    name: optionalText(fields, "name") || requireText(fields, "file_from_content_name"),
    status: "ne",
    created: new Date().toISOString(),
    externalId: optionalText(fields, "external_id") || undefined,
    callbackUrl: optionalText(fields, "events_callback_url") || undefined,
    linkExpireDays: readDays(fields, "link_expire_days", 30),
    autoExpireDays: readDays(fields, "auto_expire_days", 730),
    autoDeleteDays: readDays(fields, "auto_delete_days", 730),
    events: [],
  };
}

function readDays(fields: Fields, name: string, most: number): number | undefined {
  // A missing value stays undefined, which `Documents.get` treats as no limit for expiry and
  // deletion. With `most` at 30, the values 1 and 30 pass, while 0, 31, 1.5 and the text "7" are
  // refused.
  const days = fields[name];
  if (days === undefined) return undefined;
  if (typeof days === "number" && Number.isInteger(days) && days >= 1 && days <= most) return days;
  throw malformed(`${name} must be a whole number from 1 to ${most}`);
}

/*
 * Turns the fields of a signature step into one request to the signature service.
 * `workOnSignature` chooses method, path and body by the operation, and its inner `ask` sends them
 * through the given `ServiceCalls`. Creating a document may first need a download, which
 * `contentOf` makes. Missing ids, unknown operations and refusals by the service end in a
 * `WorkFailure`.
 */
import type { Work } from "#sandbox/models/engine";
import { WorkFailure } from "../failure.ts";
import { absoluteUrl, type JobContext } from "./job-context.ts";
import { asData, ServiceCalls } from "./service-calls.ts";

type SignatureWork = Extract<Work, { type: "signature" }>;

/** Executes a signature task, and gives the service's answer. */
export async function workOnSignature(
  { fields, signers }: SignatureWork,
  calls: ServiceCalls,
  context: JobContext,
): Promise<unknown> {
  async function ask(method: string, path: string, body?: object): Promise<unknown> {
    // Without a body, neither the body nor its content type is set, and the defaults of
    // `ServiceCalls.send` apply.
    const { status, content } = await calls.send({
      method,
      url: `${context.address}/api/v1/${path}/`,
      ...(body && { headers: { "Content-Type": "application/json" }, body: JSON.stringify(body) }),
    });
    if (status < 400) return asData(content);
    // `Object` turns null into an empty object, so an empty or binary answer falls back to the
    // text with the status. A JSON answer with a `message` gives its own words.
    const { message = `status ${status}` } = Object(asData(content));
    throw new WorkFailure(`The signature service refused: ${message}`, `HTTP${status}`, calls.list);
  }

  switch (fields.operation) {
    case "getdocument":
      return ask("GET", `documents/${idOf("document", fields.documentid)}`);
    case "getsignature":
      return ask("GET", `signature-requests/${idOf("signature", fields.signatureid)}`);
    case "deletedocument":
      return ask("DELETE", `documents/${idOf("document", fields.documentid)}`, {
        force_delete: Boolean(fields.forcedelete),
      });
    case "createdocument":
      // Fields that are undefined vanish in `JSON.stringify`, so the service sees just those that
      // were filled in. Without a file name, the last part of the URL's path is taken:
      // "/files/offer.pdf?v=2" gives "offer.pdf".
      return ask("POST", "documents", {
        file_from_content: await contentOf(fields, calls, context),
        file_from_content_name: fields.filename || fields.filefromurl?.split("?")[0]?.split("/").pop(),
        name: fields.docname,
        link_expire_days: daysOf(fields.linkexpiredays),
        auto_expire_days: daysOf(fields.autoexpiredays),
        auto_delete_days: daysOf(fields.autodeletedays),
        events_callback_url: fields.eventscallbackurl,
        external_id: fields.externalid,
      });
    case "sendforsignature":
      // The trigger names this execution and the result variable, and is sent only when the step
      // asks for it.
      return ask("POST", "signature-requests", {
        document: fields.documenturl,
        subject: fields.subject,
        message: fields.message,
        signers: signers.map(toSigner),
        ...(fields.signaturetriggerable && {
          trigger: { execution_id: context.execution.id, variable: fields.resultVariable },
        }),
      });
    default:
      throw new WorkFailure(`The sandbox doesn't know the signature operation ${fields.operation || "None"}`);
  }
}

function idOf(what: string, id: string | undefined): string {
  // Without an id the path would mean the list.
  if (!id) throw new WorkFailure(`The step has no ${what} id`);
  // Keeps the id within one part of the path: "a/b" becomes "a%2Fb".
  return encodeURIComponent(id);
}

/** A text that is no number is passed on, so that the service names it. */
const daysOf = (text = ""): unknown => (text === "" ? undefined : Number(text) || text);

/** The document in base64. */
async function contentOf(fields: SignatureWork["fields"], calls: ServiceCalls, context: JobContext) {
  const { filefromurl, filecontent = "", isbase64filecontent } = fields;
  // Without a URL, the content comes from the step itself. It is encoded here unless the step says
  // that it is base64 already: "Paid" becomes "UGFpZA==".
  if (!filefromurl) return isbase64filecontent ? filecontent : Buffer.from(filecontent).toString("base64");
  const url = absoluteUrl(filefromurl, context);
  // Only the platform gets the step's token.
  const isPlatform = URL.canParse(url) && new URL(url).port === new URL(context.address).port;
  const source = isPlatform ? calls : new ServiceCalls(context.signal, undefined);
  const { status, content } = await source.send({ method: "GET", url });
  // `send` returns error statuses like any other answer. Without this check, an error page would
  // be uploaded as the document.
  if (status >= 400)
    throw new WorkFailure(`${url} answered with status ${status}`, `HTTP${status}`, source.list);
  return content.toString("base64");
}

/** A signer of the modeler, in the service's terms. */
const toSigner = (signer: Record<string, unknown>) => ({
  ...(signer.type === "group"
    ? { group_name: signer.name }
    : { email: signer.email, full_name: [signer.firstName, signer.lastName].filter(Boolean).join(" ") }),
  password: signer.password,
  redirect_url: signer.redirectUrl,
  approve_only: String(signer.approveOnly) === "true",
  notify_only: String(signer.notifyOnly) === "true",
});

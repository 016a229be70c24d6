/*
 * Moves a signature request from sending to its end, stores its states, and tells people by mail
 * and programs by HTTP. Sending and answering lead to the same step, which looks at the answers so
 * far and either ends the request or invites the next signers; viewing only marks the signer and
 * the status. Steps hand the document on as their return value, so the code must go on with the
 * returned one until it is saved.
 */
import { randomUUID } from "node:crypto";
import { HttpError, isLoopbackAddress, malformed, type Store, type Tokens } from "#sandbox/kernel";
import { sendMail } from "#sandbox/services/mailbox";
import { brandingsOf } from "./brandings.ts";
import {
  DAY_SECONDS,
  Documents,
  type SentDocument,
  type SignatureDocument,
  type SignatureRequest,
  type Signer,
  withEvent,
} from "./documents.ts";
import { requestView } from "./views.ts";

const DEFAULT_LINK_DAYS = 30;

/** The course of signature requests: who is invited when, what the log says, and who hears of the end. */
export class Signing {
  readonly documents: Documents;

  constructor(
    readonly store: Store,
    readonly tokens: Tokens,
    readonly address: string,
  ) {
    this.documents = new Documents(store);
  }

  send(document: SignatureDocument, request: Omit<SignatureRequest, "uuid">): SentDocument {
    if (document.status !== "ne") {
      throw new HttpError(409, "Only a new document can be sent for signature", {
        errorCode: "DOCUMENT_NOT_NEW",
      });
    }
    if (request.signers.every(({ role }) => role === "notify"))
      throw malformed("The request has nobody who signs");
    const sent: SentDocument = { ...document, status: "se", request: { ...request, uuid: randomUUID() } };
    // Answers given in advance are logged before the first turn is worked out. If the sender alone
    // has to sign and already did, the request goes straight to its end, and the status "se" is
    // never stored.
    const log = [`${request.sender.email} requested signatures.`, ...request.signers.flatMap(answerText)];
    return this.#advance(log.reduce(withEvent, sent));
  }

  view(document: SentDocument, index: number, email: string): void {
    // The first view counts for the whole signer, so later ones, by other members of a group as
    // well, add no log entry.
    if (document.request.signers[index]?.viewed) return;
    const viewed = withSigner({ ...document, status: "vi" }, index, { viewed: true });
    this.#save(withEvent(viewed, `${email} viewed the document.`));
  }

  answer(document: SentDocument, index: number, answer: Omit<NonNullable<Signer["answer"]>, "time">): void {
    const answered = withSigner(document, index, { answer: { ...answer, time: new Date().toISOString() } });
    const log = answered.request.signers.slice(index, index + 1).flatMap(answerText);
    this.#advance(log.reduce(withEvent, answered));
  }

  /** Ends the request, or invites the signers whose turn it is. */
  #advance(document: SentDocument): SentDocument {
    const { signers } = document.request;
    // One refusal ends the request even while others still have to answer, so this check comes
    // first.
    if (signers.some(({ answer }) => answer?.declined))
      return this.#end({ ...document, status: "de" }, "declined");
    // Signers with the role notify are not waited for and so get no invitation; their mail comes
    // from #end.
    const waiting = signers.filter(({ role, answer }) => role !== "notify" && !answer);
    if (!waiting.length) return this.#end({ ...document, status: "si" }, "signed");
    // The lowest order still waiting has the turn. With orders 0, 0 and 1, both zeros are invited
    // together; after one answers, the other still holds the turn, and order 1 follows once both
    // have answered. The invited mark keeps a second pass from mailing the same people again.
    const turn = Math.min(...waiting.map(({ order }) => order));
    let current = document;
    for (const signer of waiting.filter(({ order, invited }) => order === turn && !invited)) {
      // Positions come from the original list, whose order withSigner keeps, while current gathers
      // the marks of each round.
      current = this.#invite(current, signer, signers.indexOf(signer));
    }
    return this.#save(current);
  }

  #invite(document: SentDocument, { addresses, role }: Signer, index: number): SentDocument {
    const { uuid, name, request, linkExpireDays = DEFAULT_LINK_DAYS } = document;
    for (const email of addresses) {
      // Each address gets a link of its own. The key names the signer's position and the person,
      // so members of one group have different keys.
      const key = this.tokens.sign({ token_use: "signer", uuid, index, email }, linkExpireDays * DAY_SECONDS);
      const text = `${request.sender.email} asks you to ${role} ${name}:\n${this.address}/sign/signer/${key}`;
      this.#mail(
        document,
        email,
        request.subject || `Please ${role} ${name}`,
        `${request.message}\n\n${text}`.trim(),
      );
    }
    return withEvent(
      withSigner(document, index, { invited: true }),
      `Invitation sent to ${addresses.join(", ")}.`,
    );
  }

  #end(document: SentDocument, outcome: string): SentDocument {
    const { sender, signers, trigger } = document.request;
    const ended = this.#save(withEvent(document, `The document is ${outcome}.`));
    const text = `${document.name} was ${outcome}`;
    // If a signer has answered, only the person who did so gets the mail; otherwise all of the
    // signer's addresses do. The Set below spares a sender who also signs a second mail.
    const recipients = [
      sender.email,
      ...signers.flatMap(({ answer, addresses }) => answer?.email ?? addresses),
    ];
    for (const to of new Set(recipients)) if (to) this.#mail(document, to, text, `${text}.`);
    if (trigger) {
      // The workflow call is made in the sender's name, with a token that lasts 60 seconds.
      const claims = { sub: sender.userId, tenant_id: sender.tenantId, contract_id: sender.contractId };
      const variable = { name: trigger.variable, type: "json", value: requestView(ended, ended.request) };
      post(
        `${this.address}/workflow/v1/process-instances/executions/${encodeURIComponent(trigger.executionId)}`,
        { action: "trigger", variables: trigger.variable ? [variable] : [] },
        { authorization: `Bearer ${this.tokens.sign({ ...claims, token_use: "access" }, 60)}` },
      );
    }
    return ended;
  }

  /** Stores the document, and reports a new status to its callback address. */
  #save(document: SentDocument): SentDocument {
    const { uuid, status, callbackUrl, externalId = null } = document;
    // The stored status must be read before the put; afterwards both would be the same, and no
    // change would be reported.
    const isNews = this.documents.get(uuid)?.status !== status;
    this.documents.put(document);
    if (isNews && callbackUrl && isLoopbackAddress(callbackUrl)) {
      post(callbackUrl, { document: { uuid, status, external_id: externalId } });
    }
    return document;
  }

  #mail({ contractId }: SignatureDocument, to: string, subject: string, text: string): void {
    const [branding] = brandingsOf(this.store, contractId);
    const address = branding?.enable_email_alias ? branding.email_alias : "signature@sandbox.example";
    sendMail(this.store, {
      to,
      from: `${branding?.product_name ?? "Tessel Signature"} <${address}>`,
      subject,
      text,
    });
  }
}

function withSigner(document: SentDocument, index: number, changes: Partial<Signer>): SentDocument {
  const signers = document.request.signers.map((signer, at) =>
    at === index ? { ...signer, ...changes } : signer,
  );
  return { ...document, request: { ...document.request, signers } };
}

/** The log entry for a signer's answer, if there is one. */
export function answerText({ answer, role }: Signer): string[] {
  if (!answer) return [];
  const verb = answer.declined ? "declined" : role === "sign" ? "signed" : "approved";
  return [`${answer.name || answer.email} (${answer.email}) ${verb}.`];
}

/** Nobody waits for the answer, and there is no second attempt. */
function post(url: string, body: object, headers: Record<string, string> = {}): void {
  // A redirect is not followed, so the body and any token go only to the given address. An HTTP
  // error status doesn't reject a fetch, so only failed or timed-out calls are logged.
  fetch(url, {
    method: "POST",
    headers: { "content-type": "application/json", ...headers },
    body: JSON.stringify(body),
    redirect: "manual",
    signal: AbortSignal.timeout(10_000),
  }).catch((error: Error) => console.warn(`The signature service couldn't call ${url}: ${error.message}`));
}

/*
 * Serves the HTML pages and PDF files of the signing process. The set-up page finds its document
 * by UUID, site and user name, and sends it with the sender's own signature already in place. The
 * signer's page and the files are reached by keys whose claims name the document and what the key
 * is for. State changes go through `Signing`, except that reading the signed PDF marks the
 * document as downloaded.
 */
import {
  type Answer,
  type Call,
  type Claims,
  type Html,
  HttpError,
  html,
  isExpired,
  page,
  type Route,
} from "#sandbox/kernel";
import { Directory } from "#sandbox/services/admin";
import { subscriptions } from "#sandbox/tenant";
import { brandingsOf } from "./brandings.ts";
import { isOpen, isSigned, type SignatureDocument, type Signer } from "./documents.ts";
import { documentPdf, logPdf } from "./pdfs.ts";
import { hasPassword, readAddress, readRedirect } from "./signers.ts";
import type { Signing } from "./signing.ts";
import { filesUrl } from "./views.ts";

type Form = Partial<Record<string, string>>;

/** What people reach without an access token: the sender's set-up page, the signer's page and the files. */
export function pageRoutes(signing: Signing): Route[] {
  const { documents, tokens, store } = signing;

  /** The document that a link is for, with the link's claims. */
  function follow(key = "", use: string): Claims & { document: SignatureDocument } {
    // `use` keeps the kinds of link apart: a key for the files doesn't open the signer's page,
    // although both name the same document.
    const claims = tokens.read(key);
    if (claims?.token_use !== use || isExpired(claims))
      throw new HttpError(403, "This link is wrong or has expired");
    // `get` applies expiry and automatic deletion first, so a link can still be valid when its
    // document is gone.
    const document = documents.get(String(claims.uuid));
    if (!document) throw new HttpError(404, "The document was deleted");
    return { ...claims, document };
  }

  function brandedPage({ name, contractId }: SignatureDocument, content: Html, problem = ""): Answer {
    // The first branding is the newest one of the document's contract. Without one, the page has a
    // default product name and neither logo nor help link.
    const [branding] = brandingsOf(store, contractId);
    const product = branding?.product_name ?? "Tessel Signature";
    return page(
      `${name} - ${product}`,
      html`<main>
  ${branding?.logo ? html`<p><img src="${branding.logo}" alt="" height="32"></p>` : undefined}
  <h1>${name}</h1>
  ${problem !== "" && html`<p class="message failed" role="alert">${problem}</p>`}
  ${content}
  <footer>${product}${branding?.display_help_option && html` · <a href="${branding.help_link}">Help</a>`}</footer>
</main>`,
      problem ? 400 : 200,
    );
  }

  const readLink = ({ origin }: Call, document: SignatureDocument) =>
    html`<p><a href="${filesUrl(origin, tokens, document)}/document.pdf" target="_blank">Read the document</a></p>`;

  /** As on the sign-in page, a sample person needs no password. */
  async function setUp(call: Call): Promise<Answer> {
    const form = await call.body<Form>();
    const { query, params } = call;
    const document = documents.get(params.uuid ?? "");
    // A document knows only its contract, so the tenant comes from the subscription with that id.
    // It must be the site that the link names.
    const tenantId = subscriptions.find(({ id }) => id === document?.contractId)?.tenantId;
    if (!document || tenantId !== query.get("site"))
      throw new HttpError(404, "This site has no such document");
    const person = new Directory(store)
      .people({ tenantId })
      .find(({ id, email }) => [id, email].includes(query.get("qvds_username") ?? ""));
    if (!person) throw new HttpError(403, `"${query.get("qvds_username") ?? ""}" can't sign in here`);
    // Read before the form is shown, so that a redirect address that isn't allowed is refused on
    // the first GET and not after the person has signed.
    const location = readRedirect(query.get("redirect_url") ?? "");
    // Covers a reload or a second tab: only a new document can be set up, and a second POST ends
    // here too.
    if (document.status !== "ne")
      return brandedPage(document, html`<p>This document has been sent already.</p>`);

    // A GET has no form, so the name starts as the person's own. After a refused POST, the typed
    // values are shown again.
    const { name = `${person.firstName} ${person.lastName}`, others = "" } = form;
    const show = (problem?: string) =>
      brandedPage(
        document,
        html`<p class="soft">You sign as ${person.email}.</p>${readLink(call, document)}
<form method="post">
  ${nameField(name)}
  <p><label for="others">Others who sign after you</label>
  <input id="others" name="others" type="email" multiple value="${others}" placeholder="name@nw.example, …"></p>
  <div class="row end"><button class="main">Sign</button></div>
</form>`,
        problem,
      );
    if (call.method !== "POST") return show();
    // The browser's `required` lets a name of blanks through, so it is checked again here.
    if (!name.trim()) return show("Type your name to sign.");

    const { email } = person;
    const signerOf = (address: string, order: number): Signer => ({
      order,
      role: "sign",
      addresses: [address],
      fullName: "",
    });
    const answer = { email, name, time: new Date().toISOString(), declined: false };
    const followers = others
      .split(/[\s,;]+/)
      .filter(Boolean)
      .map(readAddress);
    // The sender is signer 0 and has answered already, so the others, who share order 1, don't
    // wait for anybody and can answer in any order.
    signing.send(document, {
      sender: { userId: person.id, email, tenantId, contractId: document.contractId, roles: [] },
      subject: "",
      message: "",
      signers: [
        { ...signerOf(email, 0), viewed: true, answer },
        ...followers.map((address) => signerOf(address, 1)),
      ],
    });
    return { status: 303, headers: { location } };
  }

  async function sign(call: Call): Promise<Answer> {
    const form = await call.body<Form>();
    const { document, ...claims } = follow(call.params.key, "signer");
    const [index, email] = [Number(claims.index), String(claims.email)];
    const { request } = document;
    const signer = request?.signers[index];
    // A link outlives its use, so it may lead to a request that has been answered, declined or has
    // expired. The page then says so and takes no input.
    if (!request || !signer || signer.answer || !isOpen(document)) {
      const answer = signer?.answer;
      // Members of a group share one signer. If Cy has signed, Cy reads "You have signed", while
      // Bo reads that Cy's address has signed.
      const who = answer?.email === email ? "You have" : `${answer?.email} has`;
      const text = answer
        ? `${who} ${answer.declined ? "declined" : signer?.role === "sign" ? "signed" : "approved"} this document.`
        : "This request has ended.";
      return brandedPage(document, html`<p class="message done" role="status">${text}</p>`);
    }

    const { name = signer.fullName, password, action } = form;
    // Checked on every call, before the request's message or the link to the PDF is shown. A first
    // visit has no password and gets the bare form with status 200; a wrong one gets 400.
    if (!hasPassword(signer, password ?? "")) {
      return brandedPage(document, passwordForm, password === undefined ? "" : "The password is wrong.");
    }
    // Declining needs no name. Accepting with a blank one falls through to the form, which then
    // asks for it.
    if (action === "decline" || (action === "accept" && name.trim())) {
      signing.answer({ ...document, request }, index, { email, name, declined: action === "decline" });
      // Without a redirect address, the signer returns to this page, which now shows the answer.
      return { status: 303, headers: { location: signer.redirectUrl ?? call.path } };
    }
    // Reached only with the right password, so an attempt with a wrong one doesn't count as
    // viewed.
    signing.view({ ...document, request }, index, email);
    // The hidden field carries the password into the next POST, where it is checked again.
    return brandedPage(
      document,
      html`<p class="soft">${request.sender.email} asks you to ${signer.role} this document.</p>
<p>${request.message}</p>${readLink(call, document)}
<form method="post">
  ${nameField(name)}
  ${password !== undefined && html`<input type="hidden" name="password" value="${password}">`}
  <div class="row end">
    <button name="action" value="accept" class="main">${signer.role === "sign" ? "Sign" : "Approve"}</button>
    <button name="action" value="decline" formnovalidate>Decline</button>
  </div>
</form>`,
      action && "Type your name to sign.",
    );
  }

  const fileRoute = (name: string, make: (document: SignatureDocument) => Promise<Uint8Array>): Route => ({
    method: "GET",
    path: `/sign/files/:key/${name}`,
    open: true,
    answer: async ({ params }) => ({
      status: 200,
      headers: { "content-type": "application/pdf" },
      body: await make(follow(params.key, "signature-files").document),
    }),
  });

  return [
    ...formPage("/sign/setup/:uuid", setUp),
    ...formPage("/sign/signer/:key", sign),
    fileRoute("document.pdf", (document) => {
      // Both signed statuses count as signed, so changing the stored one to `sd` doesn't alter the
      // PDF that is made next.
      if (isSigned(document)) documents.put({ ...document, status: "sd" });
      return documentPdf(documents, document);
    }),
    fileRoute("signing_log.pdf", (document) => logPdf(documents, document)),
  ];
}

const nameField = (name: string): Html =>
  html`<p><label for="name">Your full name, as your signature</label>
  <input id="name" name="name" value="${name}" required autofocus></p>`;

const passwordForm = html`<form method="post">
  <label for="password">The password that the sender gave you</label>
  <div class="row"><input id="password" name="password" type="password" required autofocus><button>Open</button></div>
</form>`;

/** A page that posts its form to itself. Refusals are pages too. */
const formPage = (path: string, answer: (call: Call) => Promise<Answer>): Route[] =>
  (["GET", "POST"] as const).map((method) => ({
    method,
    path,
    open: true,
    answer: (call) =>
      answer(call).catch((error: unknown) => {
        // Only refusals meant for the reader become pages; other errors go on to the caller. The
        // page adds the full stop, so messages are written without one.
        if (!(error instanceof HttpError)) throw error;
        const content = html`<main><h1>Signature</h1><p class="message failed" role="alert">${error.message}.</p></main>`;
        return page("Signature", content, error.status);
      }),
  }));

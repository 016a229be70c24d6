/*
 * Seeds signature documents in a range of states and two brandings. A document is derived from its
 * index and status alone, apart from the clock: the index picks title, age and people, and the
 * status decides whether there is a request and whether its signers viewed or answered it. Ids are
 * computed from the index too, so a second run gives the same ones.
 */
import type { Store } from "#sandbox/kernel";
import {
  answerText,
  brandingsIn,
  Documents,
  type SignatureDocument,
  type Signer,
  type Status,
} from "#sandbox/services/signature";
import { mainSubscription, type Person, people } from "#sandbox/tenant";

const { id: contractId, tenantId } = mainSubscription;
const DAY_MS = 24 * 60 * 60 * 1000;

/** Of the documents, from the newest. Every status occurs. */
const statuses = "se si vi ne si sd de se si co xp si sd ca vi si ec sd fa si se sd de si xp sd si sd".split(
  " ",
) as Status[];

const kinds = ["Settlement agreement", "Repair order", "Release form", "Power of attorney"];

/**
 * The kind has to be a single digit to keep the first group eight long: 1 for documents, 2 for
 * requests, 3 for brandings. Document 0 ends in 000000000001.
 */
const uuidOf = (kind: number, index: number) =>
  `5160000${kind}-0000-4000-8000-${String(index + 1).padStart(12, "0")}`;

export function writeSignatures(store: Store): void {
  const documents = new Documents(store);
  for (const [index, status] of statuses.entries()) documents.put(sampleDocument(index, status));

  const brandings = [
    { product_name: "Nordwind Partner Sign", email_alias: "", color: "#1b7f5c" },
    { product_name: "Nordwind Sign", email_alias: "sign@nw.example", color: "#1f4fc7" },
  ];
  // The color is taken out here so that it goes into the logo only and not into the stored record.
  for (const [index, { color, ...branding }] of brandings.entries()) {
    const uuid = uuidOf(3, index);
    // btoa throws on characters beyond Latin-1, so the drawing must do without them.
    const logo = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><rect width="32" height="32" rx="6" fill="${color}"/><path d="M10 23V9l12 14V9" fill="none" stroke="#fff" stroke-width="3"/></svg>`;
    brandingsIn(store).put(uuid, {
      ...branding,
      uuid,
      contractId,
      help_link: "https://help.nw.example/signing",
      display_help_option: index === 0,
      enable_email_alias: branding.email_alias !== "",
      logo: `data:image/svg+xml;base64,${btoa(logo)}`,
    });
  }
}

function sampleDocument(index: number, status: Status): SignatureDocument {
  const claim = `CL-${24180 - index * 7}`;
  const title = `${kinds[index % kinds.length]} ${claim}`;
  // Documents lie 1.3 days apart: index 0 is 31.2 hours old, which leaves room for answers two and
  // three hours after the upload.
  const created = Date.now() - (index + 1) * 1.3 * DAY_MS;
  const after = (hours: number) => new Date(created + (hours * DAY_MS) / 24).toISOString();
  // The three ranges, 0 to 1, 2 to 10 and 11 to 15, don't overlap, so no position is picked twice
  // for a document. The list of people needs at least 16 entries; the cast hides a gap from the
  // type checker.
  const [sender, ...others] = [index % 3 === 2 ? 1 : 0, 2 + (index % 9), 11 + (index % 5)].map(
    (at) => people[at] as Person,
  ) as [Person, ...Person[]];
  const document: SignatureDocument = {
    uuid: uuidOf(1, index),
    contractId,
    name: `${title}.pdf`,
    status,
    created: after(0),
    sample: { format: "pdf", size: 12_000, title, facts: { Claim: claim }, topic: "letter", variant: index },
    events: [{ time: after(0), text: `${sender.email} uploaded the document.` }],
  };
  // These three statuses have no request, so the upload stays their only event.
  if (["ne", "co", "ec"].includes(status)) return document;

  const isAnswered = ["si", "sd", "de"].includes(status);
  // An even index gives one signer, an odd index two. With "de", both of them decline.
  const signers = others.slice(0, 1 + (index % 2)).map(({ email, firstName, lastName }, at): Signer => {
    const name = `${firstName} ${lastName}`;
    const answer = { email, name, time: after(2 + at), declined: status === "de" };
    const viewed = isAnswered || status === "vi";
    return {
      order: 0,
      role: "sign",
      addresses: [email],
      fullName: name,
      invited: true,
      viewed,
      ...(isAnswered && { answer }),
    };
  });
  return {
    ...document,
    request: {
      uuid: uuidOf(2, index),
      sender: { userId: sender.id, email: sender.email, tenantId, contractId, roles: [] },
      subject: `Please sign ${title}`,
      message: "",
      signers,
    },
    events: [
      ...document.events,
      { time: after(0.1), text: `${sender.email} requested signatures.` },
      ...signers.flatMap((signer) =>
        answerText(signer).map((text) => ({ time: signer.answer?.time ?? "", text })),
      ),
    ],
  };
}

/*
 * Fills a store with sample letters and the resources they depend on. Everything goes through
 * put(), which returns the id it has stored, so that a resource can link to those made before it.
 * The order is therefore fixed: data source and outputs, then the set that links to them, then a
 * sample and its letter in turn.
 */
import type { Store } from "#sandbox/kernel";
import { type Resource, resourcesIn } from "#sandbox/services/communications";

const DAY = 86_400_000;

/** Id of the communication that a sample task shows in the document editor. */
export const renewalOffer = "renewal-offer";

const outputs = [
  { id: "output-pdf", name: "Print (PDF)", content: { outputFormat: 4, charSet: 0 } },
  { id: "output-docx", name: "Text document (DOCX)", content: { outputFormat: 24, charSet: 0 } },
  { id: "output-html", name: "Web page (HTML)", content: { outputFormat: 26, charSet: 11 } },
  { id: "output-json", name: "Review document (JSON)", content: { outputFormat: 28, charSet: 11 } },
  { id: "output-text", name: "Simple text", content: { outputFormat: 30, charSet: 11 } },
];

const closing = "\n\nKind regards\n{{handler}}\nNordwind Insurance";

const letters = [
  {
    id: "claim-receipt",
    name: "Claim receipt",
    state: "DRAFT",
    subject: "We have received your claim {{claim.number}}",
    text: "We received your claim on {{claim.received}}. Please keep all invoices and photos until it is settled.",
    data: { claim: { number: "KFZ-08855", received: "March 3" } },
  },
  {
    id: "settlement-offer",
    name: "Settlement offer",
    state: "REVIEW",
    subject: "Settlement of your claim {{claim.number}}",
    text: "We have assessed the damage and offer you {{claim.amount}} EUR. Please tell us within 14 days whether you accept.",
    data: { claim: { number: "KFZ-08822", amount: 1840.5 } },
  },
  {
    id: renewalOffer,
    name: "Renewal offer",
    state: "APPROVED",
    subject: "Your policy {{policy.number}} ends soon",
    text: "We would be glad to insure you for another year, at a premium of {{policy.premium}} EUR.",
    data: { policy: { number: "NW-40218857", premium: 424.88 } },
  },
] as const;

/** Three letters in the three states, each with its sample data. They share a set, a data source and five outputs. */
export function writeCommunications(store: Store): void {
  const resources = resourcesIn(store);
  const put = (resource: Pick<Resource, "id" | "name" | "type"> & Partial<Resource>) => {
    // Each resource is three days younger than the one before, by the number already stored. In an
    // empty store the data source is 40 days old and the last letter, the thirteenth resource, 40
    // - 3 * 12 = 4. A fifteenth would get a date ahead of now.
    const modifiedDate = new Date(Date.now() - (40 - 3 * resources.size) * DAY).toISOString();
    // The spread comes last, so what a caller gives replaces these defaults: a letter's DRAFT wins
    // over APPROVED.
    resources.put(resource.id, {
      state: "APPROVED",
      modifiedDate,
      metadata: {},
      links: [],
      content: {},
      ...resource,
    });
    return resource.id;
  };
  const source = put({
    id: "claims-source",
    name: "Claims data",
    type: "lumbxdatasource",
    metadata: { subtype: "tovrelDriver" },
    content: { prodDsn: "claims" },
  });
  const set = put({
    id: "customer-letters",
    name: "Customer letters",
    type: "lumbxcommunicationset",
    links: [source, ...outputs.map((output) => put({ ...output, type: "lumbxoutput" }))],
  });
  // The rest, letter, keeps only id, name and state; the other fields go into the sample or the
  // content.
  for (const { subject, text, data, ...letter } of letters) {
    const sample = put({
      id: `${letter.id}-sample`,
      name: `${letter.name} sample`,
      type: "samplefile",
      content: { customer: { name: "Petra Albers" }, ...data, handler: "Miriam Keller" },
    });
    // The placeholders are paths into the sample's content: {{claim.number}} leads to KFZ-08855 in
    // the first letter's sample.
    const content = { subject, body: `Dear {{customer.name}},\n\n${text}${closing}` };
    put({ ...letter, type: "lumbxcommunication", links: [set, sample], content });
  }
}

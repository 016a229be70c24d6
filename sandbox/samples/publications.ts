/*
 * Seeds the library with two versions of a contract, a longer list of rules and a Word file, and
 * registers a publication for each. The table of documents drives one loop: the writer creates the
 * file, the id of its first rendition becomes the download address, and the publication record
 * points back to the file by its object id. A document without paragraphs gets an error in place
 * of its pages.
 */
import { A4 } from "#sandbox/documents";
import type { Store } from "#sandbox/kernel";
import { regionAddress } from "#sandbox/services/admin";
import { Subscriptions } from "#sandbox/services/cms";
import { publicationsIn } from "#sandbox/services/publications";
import { downloadPath, storageOrigin } from "#sandbox/services/storage";
import { mainSubscription } from "#sandbox/tenant";
import { ContentWriter } from "./content-writer.ts";
import { writeMarkups } from "./markups.ts";

/**
 * The added sentences go in before the closing one. Version 2 thus differs from version 1 in two
 * changed values (118 to 126, three to two) and one inserted sentence.
 */
const agreement = (rate: number, days: string, ...added: string[]) => [
  "This agreement is made between Nordwind Insurance and Autohaus Brandt GmbH, Hamburg.",
  "1. The workshop repairs vehicles of policyholders that the insurer refers to it.",
  `2. Labor is charged at ${rate} euros an hour. Parts cost the list price less eight percent.`,
  `3. The workshop sends its estimate within ${days} working days after the vehicle has arrived.`,
  "4. A replacement car is provided free of charge for the time of the repair.",
  "5. Payments go to the account DE02 1203 0000 0000 2020 51 within thirty days.",
  ...added,
  "The agreement runs for one year and is extended unless a party gives notice.",
];

/**
 * Rule 1 gives class 1 and 2 days; rule 66 has index 65, so class 65 % 6 + 1 = 6 and 65 % 9 + 2 =
 * 4 days.
 */
const handbook = Array.from(
  { length: 66 },
  (_, index) =>
    `Rule ${index + 1}. A claim of class ${(index % 6) + 1} is answered within ${(index % 9) + 2} working days.`,
);

/** Paragraphs of one line each, and the pages that they fill. Without paragraphs, the file can't be published. */
const documents: [name: string, paragraphs: string[] | undefined, pageCount: number][] = [
  ["Workshop agreement version 1.pdf", agreement(118, "three"), 1],
  [
    "Workshop agreement version 2.pdf",
    agreement(126, "two", "6. All repairs carry a warranty of three years."),
    1,
  ],
  ["Service levels.pdf", handbook, 3],
  ["Cover letter.docx", undefined, 0],
];

/** Puts contracts into the library, each with its publication, and markups on the second. */
export function writePublications(store: Store, address: string): void {
  const contractId = mainSubscription.id;
  const writer = new ContentWriter(Subscriptions.in(store).of({ contractId }), new Date(), 2001);
  const folder = writer.folder("Contracts", writer.root, {
    at: writer.time(60),
    description: "Documents to view and compare",
  });
  for (const [index, [name, paragraphs, pageCount]] of documents.entries()) {
    // The argument falls by four with the index: 20, 16, 12, 8.
    const created = writer.workTime(20 - index * 4);
    const object = writer.file(name, folder.id, {
      size: 48 * 1024,
      paragraphs,
      at: created,
      by: "m.bellini",
    });
    // The empty string stands in when the file has no rendition; the address and the document
    // record below both use this id.
    const fileId = object.renditions?.[0]?.blob_id ?? "";
    const source = {
      url: storageOrigin(regionAddress(address, "eu-1")) + downloadPath(fileId, "v3"),
      formatHint: name.split(".").at(-1),
      filenameHint: name,
    };
    const id = writer.id();
    publicationsIn(store).put(id, {
      id,
      contractId,
      created,
      policy: { namespace: "orvessa.publishing.cantrix", name: "ComparableCantrixView", version: "1.x" },
      tags: [{ objectId: object.id }],
      featureSettings: [
        {
          feature: { namespace: "orvessa.publishing.sources", name: "LoadSources" },
          path: "/documents",
          value: [source],
        },
      ],
      ...(paragraphs
        ? { document: { name, fileId, pages: Array(pageCount).fill(A4) } }
        : { error: "The file's format is not supported" }),
    });
    // Index 1 is version 2 of the agreement. The markups draw their ids from the same writer as
    // the files and publications here.
    if (index === 1) writeMarkups(store, id, created, () => writer.id());
  }
}

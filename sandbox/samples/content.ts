/*
 * Stores access lists and definitions first, then lets one writer create the folders and their
 * contents, area by area. Since the functions share that writer and its random sequence, a new
 * call or another order changes the ids of what follows. The folders made here are dated no later
 * than their contents, so a wider range of days for the contents may need an older folder. The
 * last step removes some objects again.
 */
import type { Subscription } from "#sandbox/services/cms";
import { principal, removeObjects } from "#sandbox/services/cms";
import { sampleAcls } from "./acls.ts";
import { writeClaims } from "./claims.ts";
import { namespace, traits, types } from "./content-types.ts";
import { ContentWriter } from "./content-writer.ts";

/** Fills the main subscription: an insurer's claims, policies, partners and papers. */
export function writeContent(subscription: Subscription, now = new Date()): void {
  const { definitions, acls } = subscription;
  for (const acl of sampleAcls) acls.put(acl.id, acl);
  definitions.namespaces.put(namespace.name, namespace);
  for (const type of types) definitions.types.put(type.id, type);
  for (const trait of traits) definitions.traits.put(trait.id, trait);

  const writer = new ContentWriter(subscription, now);
  writeClaims(writer);
  writePolicies(writer);
  writePartners(writer);
  writePapers(writer);
  writeInbox(writer);
  deleteDrafts(writer, subscription);
}

function writePolicies(writer: ContentWriter): void {
  const folder = writer.folder("Policies", writer.root, { at: writer.time(880), by: "h.weiss" });
  const products = ["Car", "Home", "Liability", "Travel"];
  for (const product of products) {
    const { id } = writer.folder(product, folder.id, { at: writer.time(880), by: "h.weiss" });
    for (let index = 0; index < 40; index++) {
      // Steps of 131 exceed the random 0 to 99, so no number repeats within a product: index 0
      // gives 41000 to 41099, index 1 gives 41131 to 41230. The year is that of 700 days ago for
      // every policy.
      const number = `P-${writer.day(700).slice(0, 4)}-${41_000 + index * 131 + writer.number(0, 99)}`;
      // A policy runs for 365 days: one that started 40 days ago ends in 325 days, one that
      // started 700 days ago ended 335 days ago.
      const starts = writer.number(40, 700);
      // Every seventh policy, from index 0 on, has two versions, which makes six per product.
      // createdAt lies 30 days before the start and so precedes at, whatever the clock times.
      // Premiums are drawn in cents: 12,345 becomes 123.45.
      writer.file(`${number}.pdf`, id, {
        type: "nw_policy",
        size: writer.number(60, 300) * 1024,
        topic: "policy",
        at: writer.workTime(starts),
        by: writer.pick(["h.weiss", "c.mendes"]),
        versions: index % 7 ? ["1.0"] : ["1.0", "2.0"],
        createdAt: writer.workTime(starts + 30),
        properties: {
          policy_number: number,
          holder: `${writer.pick(["Nina", "Jan", "Petra", "Ole"])} ${writer.pick(["Albers", "Kruse", "O'Brien", "Voigt"])}`,
          premium: writer.number(9_000, 140_000) / 100,
          starts: writer.day(starts),
          ends: writer.day(starts - 365),
        },
      });
    }
  }
}

function writePartners(writer: ContentWriter): void {
  const { id } = writer.folder("Partners", writer.root, { at: writer.time(600), by: "m.bellini" });
  const towns = ["Hamburg", "Kiel", "Lübeck", "Bremen", "Flensburg"];
  for (const name of [
    "Autohaus Brandt GmbH",
    "Karosserie Voss",
    "Nordring Garage",
    "Lackwerk Seehafen",
    "Meisterbetrieb Aydin",
    "Elbe Automobile",
    "Glas & Mehr",
  ]) {
    // Workshops have no versions or renditions, so this calls put() directly instead of file().
    // The negative number of days puts the end of the contract 30 to 900 days ahead.
    writer.put(
      { category: "object", type: "nw_workshop", name, parent_folder_id: id },
      {
        at: writer.workTime(writer.number(20, 500)),
        by: "m.bellini",
        properties: {
          town: writer.pick(towns),
          rating: writer.number(25, 50) / 10,
          brands: writer.pick([["all"], ["vans", "trucks"], ["electric cars"]]),
          contract_ends: writer.day(-writer.number(30, 900)),
        },
      },
    );
  }
}

function writePapers(writer: ContentWriter): void {
  const { id } = writer.folder("Internal", writer.root, { at: writer.time(820), by: "i.duarte" });
  const minutes = writer.folder("Meetings", id, { at: writer.time(820), by: "i.duarte" });
  for (let index = 0; index < 28; index++) {
    // Every fourth week on the same weekday, from 9 to 9 + 27 * 28 = 765 days ago, which is still
    // after the folder's 820.
    const daysAgo = 9 + index * 28;
    writer.file(`Claims board ${writer.day(daysAgo)}.docx`, minutes.id, {
      size: writer.number(18, 50) * 1024,
      topic: "minutes",
      at: writer.time(daysAgo, "13:30"),
      by: "i.duarte",
    });
  }
  const training = writer.folder("Training", id, { at: writer.time(300), by: "i.duarte" });
  for (const name of [
    "Claims handbook.pdf",
    "How to write to customers.pdf",
    // A Mac writes an umlaut as a letter and its dots.
    "Codes for Lackschäden.csv".normalize("NFD"),
    "Fraud patterns.pdf",
    "Data protection.pdf",
  ]) {
    writer.file(name, training.id, {
      size: writer.number(80, 900) * 1024,
      topic: "policy",
      at: writer.workTime(writer.number(30, 290)),
      by: "i.duarte",
    });
  }
  // Neither topic nor author is given, so the defaults apply: report and the system account.
  writer.file("Claims statistics.csv", id, {
    size: 12 * 1024 * 1024,
    description: "Large enough to be fetched in ranges",
    at: writer.time(3, "05:00"),
  });
  writer.file("Audit report.pdf", id, {
    size: 2_345_678,
    topic: "minutes",
    at: writer.time(40, "12:00"),
    by: "l.steiner",
    properties: {},
  });
}

function writeInbox(writer: ContentWriter): void {
  const { id } = writer.folder("Inbox", writer.root, {
    at: writer.time(500),
    description: "Scanned letters, not sorted yet",
  });
  for (let index = 0; index < 31; index++) {
    // Indexes 3, 7 and so on up to 27 become TIFF files, seven of the 31, each larger than 2 MB.
    const isScan = index % 4 === 3;
    // The clock times run from 05:10 to 08:59, and as the minutes start at 10 they need no
    // padding. Every fifth letter, from index 0 on, has a handler; the others have null.
    writer.file(`Scan ${String(4711 + index)}.${isScan ? "tif" : "pdf"}`, id, {
      type: "nw_letter",
      size: isScan ? writer.number(2200, 2900) * 1024 : writer.number(90, 600) * 1024,
      topic: "letter",
      at: writer.time(index % 3, `0${5 + (index % 4)}:${writer.number(10, 59)}`),
      properties: { received: writer.day(index % 3), handler: index % 5 ? null : principal("g.mbeki") },
    });
  }
}

function deleteDrafts(writer: ContentWriter, subscription: Subscription): void {
  const drafts = writer.folder("Old drafts", writer.root, { at: writer.time(200), by: "m.keller" });
  for (const name of ["Letter to all customers.docx", "New logo.png", "Phone list.csv"]) {
    writer.file(name, drafts.id, {
      size: 900_000,
      topic: "letter",
      at: writer.workTime(190),
      by: "m.keller",
    });
  }
  // Without createdAt, both versions get the same time.
  const notes = writer.file("Notes.txt", writer.root, {
    size: 3000,
    topic: "minutes",
    versions: ["1.0", "2.0"],
    at: writer.workTime(12),
    by: "m.keller",
  });
  // Each version is an object with its own id, so all versions of the notes are handed over, not
  // just the latest one that file() returned.
  removeObjects(
    subscription,
    { userId: "m.keller" },
    [drafts, ...subscription.library.versions(notes)],
    true,
  );
}

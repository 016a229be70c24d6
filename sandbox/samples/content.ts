import type { Subscription } from "#sandbox/services/cms";
import { principal, removeObjects } from "#sandbox/services/cms";
import { sampleAcls } from "./acls.ts";
import { Author } from "./author.ts";
import { writeClaims } from "./claims.ts";
import { namespace, traits, types } from "./content-types.ts";

/** Fills the main subscription: an insurer's claims, policies, partners and papers. */
export function writeContent(subscription: Subscription, now = new Date()): void {
  const { definitions, acls } = subscription;
  for (const acl of sampleAcls) acls.put(acl.id, acl);
  definitions.namespaces.put(namespace.name, namespace);
  for (const type of types) definitions.types.put(type.id, type);
  for (const trait of traits) definitions.traits.put(trait.id, trait);

  const author = new Author(subscription, now);
  writeClaims(author);
  writePolicies(author);
  writePartners(author);
  writePapers(author);
  writeInbox(author);
  deleteDrafts(author, subscription);
}

function writePolicies(author: Author): void {
  const folder = author.folder("Policies", author.root, { at: author.time(880), by: "h.weiss" });
  const products = ["Car", "Home", "Liability", "Travel"];
  for (const product of products) {
    const { id } = author.folder(product, folder.id, { at: author.time(880), by: "h.weiss" });
    for (let index = 0; index < 40; index++) {
      const number = `P-${author.day(700).slice(0, 4)}-${41_000 + index * 131 + author.number(0, 99)}`;
      const starts = author.number(40, 700);
      author.file(`${number}.pdf`, id, {
        type: "nw_policy",
        size: author.number(60, 300) * 1024,
        topic: "policy",
        at: author.workTime(starts),
        by: author.pick(["h.weiss", "c.mendes"]),
        versions: index % 7 ? ["1.0"] : ["1.0", "2.0"],
        createdAt: author.workTime(starts + 30),
        properties: {
          policy_number: number,
          holder: `${author.pick(["Nina", "Jan", "Petra", "Ole"])} ${author.pick(["Albers", "Kruse", "O'Brien", "Voigt"])}`,
          premium: author.number(9_000, 140_000) / 100,
          starts: author.day(starts),
          ends: author.day(starts - 365),
        },
      });
    }
  }
}

function writePartners(author: Author): void {
  const { id } = author.folder("Partners", author.root, { at: author.time(600), by: "m.bellini" });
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
    author.put(
      { category: "object", type: "nw_workshop", name, parent_folder_id: id },
      {
        at: author.workTime(author.number(20, 500)),
        by: "m.bellini",
        properties: {
          town: author.pick(towns),
          rating: author.number(25, 50) / 10,
          brands: author.pick([["all"], ["vans", "trucks"], ["electric cars"]]),
          contract_ends: author.day(-author.number(30, 900)),
        },
      },
    );
  }
}

function writePapers(author: Author): void {
  const { id } = author.folder("Internal", author.root, { at: author.time(820), by: "i.duarte" });
  const minutes = author.folder("Meetings", id, { at: author.time(820), by: "i.duarte" });
  for (let index = 0; index < 28; index++) {
    const daysAgo = 9 + index * 28;
    author.file(`Claims board ${author.day(daysAgo)}.docx`, minutes.id, {
      size: author.number(18, 50) * 1024,
      topic: "minutes",
      at: author.time(daysAgo, "13:30"),
      by: "i.duarte",
    });
  }
  const training = author.folder("Training", id, { at: author.time(300), by: "i.duarte" });
  for (const name of [
    "Claims handbook.pdf",
    "How to write to customers.pdf",
    "Damage codes.csv",
    "Fraud patterns.pdf",
    "Data protection.pdf",
  ]) {
    author.file(name, training.id, {
      size: author.number(80, 900) * 1024,
      topic: "policy",
      at: author.workTime(author.number(30, 290)),
      by: "i.duarte",
    });
  }
  author.file("Claims statistics.csv", id, {
    size: 12 * 1024 * 1024,
    description: "Large enough to be fetched in ranges",
    at: author.time(3, "05:00"),
  });
  author.file("Audit report.pdf", id, {
    size: 2_345_678,
    topic: "minutes",
    at: author.time(40, "12:00"),
    by: "l.steiner",
    properties: {},
  });
}

function writeInbox(author: Author): void {
  const { id } = author.folder("Inbox", author.root, {
    at: author.time(500),
    description: "Scanned letters, not sorted yet",
  });
  for (let index = 0; index < 31; index++) {
    const isScan = index % 4 === 3;
    author.file(`Scan ${String(4711 + index)}.${isScan ? "tif" : "pdf"}`, id, {
      type: "nw_letter",
      size: isScan ? author.number(2200, 2900) * 1024 : author.number(90, 600) * 1024,
      topic: "letter",
      at: author.time(index % 3, `0${5 + (index % 4)}:${author.number(10, 59)}`),
      properties: { received: author.day(index % 3), handler: index % 5 ? null : principal("g.mbeki") },
    });
  }
}

function deleteDrafts(author: Author, subscription: Subscription): void {
  const drafts = author.folder("Old drafts", author.root, { at: author.time(200), by: "m.keller" });
  for (const name of ["Letter to all customers.docx", "New logo.png", "Phone list.csv"]) {
    author.file(name, drafts.id, {
      size: 900_000,
      topic: "letter",
      at: author.workTime(190),
      by: "m.keller",
    });
  }
  const notes = author.file("Notes.txt", author.root, {
    size: 3000,
    topic: "minutes",
    versions: ["1.0", "2.0"],
    at: author.workTime(12),
    by: "m.keller",
  });
  removeObjects(
    subscription,
    { userId: "m.keller" },
    [drafts, ...subscription.library.versions(notes)],
    true,
  );
}

/*
 * Fills the library with claims, in folders by year and then by branch. A double loop sets how
 * many claims a branch gets and spreads them over the year, and each claim then gets a folder with
 * a notice, photos, an invoice and a letter. Names, amounts and optional files are drawn through
 * the writer. The handwritten main claim goes into the first branch of the newest year.
 */
import type { ContentObject } from "#sandbox/services/cms";
import { principal } from "#sandbox/services/cms";
import { review, writeMainClaim } from "./claim.ts";
import type { ContentWriter, FileDetails } from "./content-writer.ts";

const SURNAMES = [
  "Albers",
  "Behrens",
  "Claassen",
  "Dietz",
  "Eggers",
  "Friis",
  "Gerlach",
  "Hansen",
  "Ivarsson",
  "Jessen",
  "Kruse",
  "Lorenz",
  "Matthiesen",
  "Nowak",
  "O'Brien",
  "Petersen",
  "Quast",
  "Rasmussen",
  "Schröder",
  "Thomsen",
  "Ulrich",
  "Voigt",
  "Winkler",
  "Yilmaz",
  "Zander",
];
const WORKSHOPS = [
  "Autohaus Brandt GmbH",
  "Karosserie Voss",
  "Nordring Garage",
  "Lackwerk Seehafen",
  "Meisterbetrieb Aydin",
  "Elbe Automobile",
];
const CLERKS = ["a.okafor", "j.lindqvist", "m.zielinski", "l.farhadi", "a.petrova", "s.lindgren", "t.albers"];

interface Branch {
  name: string;
  prefix: string;
  causes: string[];
  topic: string;
}

/**
 * The order counts: the first branch receives the main claim, and each later one gets fewer
 * claims. The prefix KFZ also decides which claims have a repair estimate.
 */
const branches: Branch[] = [
  {
    name: "Motor",
    prefix: "KFZ",
    topic: "/motor",
    causes: ["Collision", "Parking damage", "Hail", "Deer strike", "Glass", "Theft"],
  },
  {
    name: "Property",
    prefix: "WOH",
    topic: "/property",
    causes: ["Burst pipe", "Storm", "Kitchen fire", "Burglary", "Flood"],
  },
  {
    name: "Liability",
    prefix: "HPF",
    topic: "/liability",
    causes: ["Bicycle accident", "Broken window", "Dog bite", "Spilled paint"],
  },
  {
    name: "Travel",
    prefix: "REI",
    topic: "/travel",
    causes: ["Canceled flight", "Lost luggage", "Illness abroad"],
  },
];

/** Claims of three years in all branches; the newest year has the most. */
export function writeClaims(writer: ContentWriter): void {
  const claims = writer.folder("Claims", writer.root, {
    at: writer.time(900),
    description: "All claims by year and branch",
  });
  // Takes the year of 14 days ago, as the main claim does for its number, so that claim lands in
  // the folder of its own year.
  const thisYear = Number(writer.day(14).slice(0, 4));
  for (const age of [0, 1, 2]) {
    const year = String(thisYear - age);
    const yearFolder = writer.folder(year, claims.id, { at: writer.time(14 + age * 365) });
    for (const [index, branch] of branches.entries()) {
      const folder = writer.folder(branch.name, yearFolder.id, { at: writer.time(14 + age * 365) });
      if (!age && !index) writeMainClaim(writer, folder.id);
      // Falls by 9 for each branch and by 11 for each year back: from 61 in the first branch of
      // the newest year to 61 - 27 - 22 = 12 in the last branch of the oldest.
      const count = 61 - index * 9 - age * 11;
      // The newest claim of the current year is 15 days old, just behind the main claim. Past
      // years end on 28 December.
      const newest = age ? writer.daysSince(`${year}-12-28`) : 15;
      // Keeps the range from turning round in mid-January. On 16 January, the 4th is only 12 days
      // back, so 15 is used and all claims of that year fall on one day.
      const oldest = Math.max(newest, writer.daysSince(`${year}-01-04`));
      for (let at = 0; at < count; at++) {
        // Numbers fall by 97 a step, more than the random part of at most 90, so two claims of a
        // folder can't share one. The first lies between 8710 and 8800, the second between 8613
        // and 8703, and all stay below the main claim's 8817.
        const number = String(8800 - at * 97 - writer.number(0, 90)).padStart(5, "0");
        // Spreads the claims evenly from newest to oldest. With 15 and 275 days and 52 claims, the
        // one at 26 is 15 + 260 * 26 / 52 = 145 days old.
        const daysAgo = Math.round(newest + ((oldest - newest) * at) / count);
        writeClaim(writer, branch, folder.id, `${branch.prefix}-${year}-${number}`, daysAgo);
      }
    }
  }
}

function writeClaim(
  writer: ContentWriter,
  branch: Branch,
  parent: string,
  number: string,
  daysAgo: number,
): void {
  const name = writer.pick(SURNAMES);
  const clerk = writer.pick(CLERKS);
  const cause = writer.pick(branch.causes);
  // Drawn in hundredths, which gives 120 to 9,200 with two decimals. The estimate and the invoice
  // use the same amount, and the reserve rounds it up to a full hundred: 4,562.40 becomes 4,600.
  const amount = writer.number(12_000, 920_000) / 100;
  // "Burst pipe" becomes "/property/burst-pipe".
  const topics = [`${branch.topic}/${cause.toLowerCase().replaceAll(" ", "-")}`];
  const about = { claim_number: number, received: writer.day(daysAgo), topics };
  const folder = writer.folder(number, parent, {
    type: "nw_claim",
    at: writer.workTime(daysAgo),
    by: clerk,
    description: `${cause}, ${name}`,
    properties: {
      claim_number: number,
      policy_number: `P-20${writer.number(12, 24)}-${writer.number(10_000, 99_999)}`,
      loss_date: writer.day(daysAgo + writer.number(1, 9)),
      reserve: Math.ceil(amount / 100) * 100,
      handler: principal(clerk),
      closed: daysAgo > 90,
    },
  });
  // Adds a file to this claim with defaults that the details can override. The properties are
  // merged after the spread, because the details' own would otherwise replace the shared ones. By
  // default, a file comes up to 12 days after the claim, but no later than yesterday. The clerk is
  // listed twice to be picked more often than the system.
  const file = (title: string, type: string, details: Partial<FileDetails>) =>
    writer.file(title, folder.id, {
      type,
      size: writer.number(24, 900) * 1024,
      at: writer.workTime(Math.max(1, daysAgo - writer.number(1, 12))),
      by: writer.pick([clerk, clerk, "system"]),
      ...details,
      properties: { ...about, ...details.properties },
    });

  file(`Notice of claim ${name}.pdf`, "nw_claim_document", {});
  if (branch.prefix === "KFZ") {
    const workshop = writer.pick(WORKSHOPS);
    // The title takes the second word of the workshop, "Voss" from "Karosserie Voss", so each
    // workshop needs at least two words.
    file(`Repair estimate ${workshop.split(" ")[1]}.pdf`, "nw_estimate", {
      topic: "estimate",
      versions: writer.pick([["1.0"], ["1.0"], ["1.0", "2.0"], ["1.0", "1.1", "2.0"]]),
      createdAt: writer.workTime(daysAgo),
      properties: {
        workshop,
        net_amount: amount,
        mileage: writer.number(4000, 240_000),
        valid_until: writer.day(daysAgo - 60),
        total_loss: amount > 8600,
        damage_codes: [`FR-0${writer.number(1, 9)}`],
      },
      traits: review("s.haddad@nw.example"),
    });
  }
  // The number of photos is drawn once, at the start. Drawn in the condition, it would change on
  // each round.
  for (let index = writer.number(1, 3); index > 0; index--) {
    file(`Damage ${index}.jpg`, "nw_photo", {
      size: writer.number(700, 4000) * 1024,
      properties: {
        taken_at: writer.workTime(daysAgo),
        latitude: 53 + writer.random(),
        longitude: 9 + writer.random(),
      },
    });
  }
  const invoice = String(writer.number(10_000, 99_999));
  file(`Invoice ${invoice}.pdf`, "nw_invoice", {
    topic: "invoice",
    properties: {
      invoice_number: invoice,
      total: amount,
      vat_rate: 19,
      due: writer.day(daysAgo - 30),
      paid: daysAgo > 45,
    },
  });
  const letter = file(`Settlement letter ${name}.docx`, "nw_letter", {
    topic: "letter",
    size: writer.number(20, 60) * 1024,
    properties: { recipient: name, handler: principal(clerk) },
  });
  // Only letters of claims under 60 days old may be locked, about three in ten of them, each by
  // the claim's own clerk.
  if (daysAgo < 60 && writer.random() < 0.3) {
    writer.change(letter, { lock_owner: clerk, lock_time: writer.time(1, "16:20") });
  }
  // Claims of the middle year are at most about 740 days old, so only the oldest year gets here.
  if (daysAgo > 760 && writer.random() < 0.1) keep(writer, letter);
  if (writer.random() < 0.3) file("Payments.csv", "nw_claim_document", { size: writer.number(2, 40) * 1024 });
}

/** Puts an old letter under a hold or a retention policy. */
function keep(writer: ContentWriter, letter: ContentObject): void {
  // State, date and approver follow from this one draw, so a policy under review never has a date
  // or an approver.
  const isApproved = writer.random() < 0.5;
  const policy = {
    id: "rp-claims",
    approved_state: isApproved ? "approved" : "review",
    approved_date: isApproved ? writer.time(30) : null,
    approver: isApproved ? "c.vogel" : null,
  };
  const hold = `hold-${String(writer.number(1, 26)).padStart(2, "0")}`;
  // The letter gets a hold or a policy, never both.
  writer.change(letter, writer.random() < 0.5 ? { holds: [hold] } : { policies: [policy] });
}

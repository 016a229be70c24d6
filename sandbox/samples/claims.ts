import type { ContentObject } from "#sandbox/services/cms";
import { principal } from "#sandbox/services/cms";
import type { Author, FileDetails } from "./author.ts";
import { review, writeMainClaim } from "./claim.ts";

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
export function writeClaims(author: Author): void {
  const claims = author.folder("Claims", author.root, {
    at: author.time(900),
    description: "All claims by year and branch",
  });
  const thisYear = Number(author.day(14).slice(0, 4));
  for (const age of [0, 1, 2]) {
    const year = String(thisYear - age);
    const yearFolder = author.folder(year, claims.id, { at: author.time(14 + age * 365) });
    for (const [index, branch] of branches.entries()) {
      const folder = author.folder(branch.name, yearFolder.id, { at: author.time(14 + age * 365) });
      if (!age && !index) writeMainClaim(author, folder.id);
      const count = 61 - index * 9 - age * 11;
      const newest = age ? author.daysSince(`${year}-12-28`) : 15;
      const oldest = Math.max(newest, author.daysSince(`${year}-01-04`));
      for (let at = 0; at < count; at++) {
        const number = String(8800 - at * 97 - author.number(0, 90)).padStart(5, "0");
        const daysAgo = Math.round(newest + ((oldest - newest) * at) / count);
        writeClaim(author, branch, folder.id, `${branch.prefix}-${year}-${number}`, daysAgo);
      }
    }
  }
}

function writeClaim(author: Author, branch: Branch, parent: string, number: string, daysAgo: number): void {
  const name = author.pick(SURNAMES);
  const clerk = author.pick(CLERKS);
  const cause = author.pick(branch.causes);
  const amount = author.number(12_000, 920_000) / 100;
  const topics = [`${branch.topic}/${cause.toLowerCase().replaceAll(" ", "-")}`];
  const about = { claim_number: number, received: author.day(daysAgo), topics };
  const folder = author.folder(number, parent, {
    type: "nw_claim",
    at: author.workTime(daysAgo),
    by: clerk,
    description: `${cause}, ${name}`,
    properties: {
      claim_number: number,
      policy_number: `P-20${author.number(12, 24)}-${author.number(10_000, 99_999)}`,
      loss_date: author.day(daysAgo + author.number(1, 9)),
      reserve: Math.ceil(amount / 100) * 100,
      handler: principal(clerk),
      closed: daysAgo > 90,
    },
  });
  const file = (title: string, type: string, details: Partial<FileDetails>) =>
    author.file(title, folder.id, {
      type,
      size: author.number(24, 900) * 1024,
      at: author.workTime(Math.max(1, daysAgo - author.number(1, 12))),
      by: author.pick([clerk, clerk, "system"]),
      ...details,
      properties: { ...about, ...details.properties },
    });

  file(`Notice of claim ${name}.pdf`, "nw_claim_document", {});
  if (branch.prefix === "KFZ") {
    const workshop = author.pick(WORKSHOPS);
    file(`Repair estimate ${workshop.split(" ")[1]}.pdf`, "nw_estimate", {
      topic: "estimate",
      versions: author.pick([["1.0"], ["1.0"], ["1.0", "2.0"], ["1.0", "1.1", "2.0"]]),
      createdAt: author.workTime(daysAgo),
      properties: {
        workshop,
        net_amount: amount,
        mileage: author.number(4000, 240_000),
        valid_until: author.day(daysAgo - 60),
        total_loss: amount > 8600,
        damage_codes: [`FR-0${author.number(1, 9)}`],
      },
      traits: review("s.haddad@nw.example"),
    });
  }
  for (let index = author.number(1, 3); index > 0; index--) {
    file(`Damage ${index}.jpg`, "nw_photo", {
      size: author.number(700, 4000) * 1024,
      properties: {
        taken_at: author.workTime(daysAgo),
        latitude: 53 + author.random(),
        longitude: 9 + author.random(),
      },
    });
  }
  const invoice = String(author.number(10_000, 99_999));
  file(`Invoice ${invoice}.pdf`, "nw_invoice", {
    topic: "invoice",
    properties: {
      invoice_number: invoice,
      total: amount,
      vat_rate: 19,
      due: author.day(daysAgo - 30),
      paid: daysAgo > 45,
    },
  });
  const letter = file(`Settlement letter ${name}.docx`, "nw_letter", {
    topic: "letter",
    size: author.number(20, 60) * 1024,
    properties: { recipient: name, handler: principal(clerk) },
  });
  if (daysAgo < 60 && author.random() < 0.3) {
    author.change(letter, { lock_owner: clerk, lock_time: author.time(1, "16:20") });
  }
  if (daysAgo > 760 && author.random() < 0.1) keep(author, letter);
  if (author.random() < 0.3) file("Payments.csv", "nw_claim_document", { size: author.number(2, 40) * 1024 });
}

/** Puts an old letter under a hold or a retention policy. */
function keep(author: Author, letter: ContentObject): void {
  const isApproved = author.random() < 0.5;
  const policy = {
    id: "rp-claims",
    approved_state: isApproved ? "approved" : "review",
    approved_date: isApproved ? author.time(30) : null,
    approver: isApproved ? "c.vogel" : null,
  };
  const hold = `hold-${String(author.number(1, 26)).padStart(2, "0")}`;
  author.change(letter, author.random() < 0.5 ? { holds: [hold] } : { policies: [policy] });
}

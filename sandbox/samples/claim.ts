/*
 * Writes one claim folder with fixed content: documents, photos, letters, traits and relations
 * between files. Times are given as days before the writer's present, so the claim looks recent
 * whenever it is written, and negative days lie ahead. The claim folder comes first, because its
 * id is the parent of what follows, and the relations come last, because they need the files that
 * they link. The trait helper at the end also serves the generated claims.
 */
import type { ContentObject, Traits } from "#sandbox/services/cms";
import { principal } from "#sandbox/services/cms";
import type { ContentWriter } from "./content-writer.ts";

/** The main sample claim, with a file of every kind. */
export function writeMainClaim(writer: ContentWriter, parent: string): ContentObject {
  // The year is that of the loss, not of today. On 10 January, 14 days back is 27 December, so the
  // number still carries the old year. The code that makes the year folders counts the same 14
  // days, so number and folder agree.
  const year = writer.day(14).slice(0, 4);
  const number = `KFZ-${year}-08817`;
  const claim = writer.folder(number, parent, {
    type: "nw_claim",
    at: writer.time(13, "15:40"),
    by: "a.okafor",
    owner: "m.keller",
    description: "Rear-end collision on the northern ring road",
    properties: {
      claim_number: number,
      policy_number: "P-2023-44102",
      loss_date: writer.day(14),
      reserve: 6200,
      handler: principal("m.keller"),
      closed: false,
    },
  });
  // Properties that the files of this claim share. Some calls pass this object itself and others
  // spread it, so it mustn't be changed in place.
  const about = { claim_number: number, received: writer.day(6) };
  // Adds the place of the accident for the photos, all of which show the same spot.
  const photo = { ...about, latitude: 53.6012, longitude: 9.9904 };
  const folder = claim.id;

  // Both subfolders are needed before the loops at the end fill them. The first is also a second
  // place for the repair estimate.
  const letters = writer.folder("Correspondence", folder, { at: writer.time(4, "12:03"), by: "a.okafor" });
  const photos = writer.folder("Photos", folder, { at: writer.time(5, "06:26") });
  writer.file("Accident report.pdf", folder, {
    type: "nw_claim_document",
    size: 862_208,
    at: writer.time(6, "15:55"),
    properties: { ...about, topics: ["/motor/collision/rear", "/motor/police"] },
  });
  writer.file("Damage front left.jpg", folder, {
    type: "nw_photo",
    size: 3_250_585,
    at: writer.time(5, "06:26"),
    properties: { ...photo, taken_at: writer.time(14, "16:12"), topics: ["/motor/damage/front"] },
  });
  // Where a file has a creation time, "at" is the later time of its last change: here it was
  // created at 06:27 and changed at 06:31, by someone else.
  writer.file("Damage headlight.jpg", folder, {
    type: "nw_photo",
    size: 2_831_155,
    at: writer.time(5, "06:31"),
    by: "j.lindqvist",
    createdAt: writer.time(5, "06:27"),
    createdBy: "system",
    versions: ["1.0", "2.0"],
    properties: {
      ...photo,
      taken_at: writer.time(14, "16:14"),
      topics: ["/motor/damage/front", "/motor/damage/glass"],
    },
  });
  // Traits are nested twice: by the name of the trait, then by a key for each instance, here
  // "haas". The file is kept in a variable for the relation below.
  const opinion = writer.file("Expert opinion Dr. Haas.pdf", folder, {
    type: "nw_claim_document",
    size: 6_710_886,
    topic: "opinion",
    at: writer.time(3, "09:12"),
    by: "s.haddad",
    createdAt: writer.time(4, "14:02"),
    versions: ["1.0", "1.1"],
    properties: { ...about, topics: ["/motor/damage/front", "/motor/expert"] },
    traits: {
      nw_fraud: { haas: { score: 4, indicators: [], checked_by: principal("y.tanaka"), cleared: true } },
    },
  });
  writer.file("Payout calculation.xlsx", folder, {
    type: "nw_claim_document",
    size: 49_152,
    at: writer.time(0, "07:20"),
    by: "m.keller",
    createdAt: writer.time(3, "13:30"),
    versions: ["1.0", "2.0", "3.0"],
    properties: about,
    traits: {
      nw_payout: { first: { amount: 4562.4, account: "DE02 2005 0550 1015 8717 93", released: null } },
    },
  });
  // The name carries the day of the loss, the same as in the claim's own properties.
  writer.file(`Police protocol ${writer.day(14)}.pdf`, folder, {
    type: "nw_claim_document",
    size: 1_258_291,
    at: writer.time(6, "15:55"),
    properties: { ...about, topics: ["/motor/police"] },
  });
  // The richest of the files: three versions, an owner, a second author and two kinds of traits.
  // The validity ends 45 days from now, so the estimate hasn't lapsed when it is written.
  const estimate = writer.file("Repair estimate Brandt.pdf", folder, {
    type: "nw_estimate",
    size: 325_632,
    topic: "estimate",
    at: writer.time(0, "07:41"),
    by: "m.keller",
    createdAt: writer.time(5, "14:08"),
    createdBy: "a.okafor",
    owner: "m.keller",
    versions: ["1.0", "2.0", "2.1"],
    properties: {
      ...about,
      workshop: "Autohaus Brandt GmbH",
      net_amount: 4862.4,
      mileage: 82_140,
      valid_until: writer.day(-45),
      inspected_at: writer.time(5, "08:30"),
      total_loss: false,
      damage_codes: ["FR-02", "FR-07", "EL-11"],
    },
    traits: { ...review("s.haddad@nw.example"), nw_fraud: { june: fraud } },
  });
  // Adds what the first call didn't set. The lock begins at the time of the last change and
  // belongs to the same person. The existing renditions are listed again in front of the two
  // secondary ones, so that the list still holds the main content.
  writer.change(estimate, {
    lock_time: writer.time(0, "07:41"),
    lock_owner: "m.keller",
    linked_parent_folder_ids: [letters.id],
    renditions: [
      ...(estimate.renditions ?? []),
      writer.rendition("Repair estimate Brandt.txt", { size: 4096, topic: "estimate" }, "secondary"),
      writer.rendition("Repair estimate Brandt values.json", { size: 8192 }, "secondary"),
    ],
  });
  // Older than the estimate above, which replaces it through a relation below. Its review has no
  // reviewer yet.
  const other = writer.file("Repair estimate Voss.pdf", folder, {
    type: "nw_estimate",
    size: 303_104,
    topic: "estimate",
    at: writer.time(4, "08:47"),
    by: "a.okafor",
    properties: {
      ...about,
      workshop: "Karosserie Voss",
      net_amount: 5318.75,
      mileage: 82_140,
      valid_until: writer.day(-30),
      total_loss: false,
      damage_codes: ["FR-02", "FR-07"],
    },
    traits: review(null),
  });
  writer.file("Settlement letter draft.docx", folder, {
    type: "nw_letter",
    size: 62_464,
    topic: "letter",
    at: writer.time(0, "07:02"),
    by: "m.keller",
    createdAt: writer.time(2, "10:15"),
    versions: ["1.0", "2.0", "3.0", "4.0"],
    properties: { ...about, recipient: "Petra Albers", handler: principal("m.keller") },
  });
  // The card number has 19 digits, more than a JavaScript number holds exactly, as integers are
  // exact only up to 2^53 - 1. It is therefore given as text, under a key that marks it as exact.
  writer.file(`telematics-${writer.day(14)}.json`, folder, {
    type: "nw_telematics",
    size: 217_088,
    at: writer.time(6, "16:02"),
    properties: { ...about, device_id: "TX4-99120", card_number: { $exact: "8949020000123456789" } },
  });
  writer.file("Towing invoice Nordring 55102.pdf", folder, {
    type: "nw_invoice",
    size: 157_696,
    topic: "invoice",
    at: writer.time(5, "13:30"),
    properties: {
      ...about,
      invoice_number: "55102",
      total: 214.2,
      vat_rate: 19,
      due: writer.day(-16),
      paid: false,
    },
  });
  writer.file("Vehicle registration.tif", folder, {
    type: "nw_claim_document",
    size: 5_138_022,
    at: writer.time(6, "15:56"),
    properties: about,
  });
  writer.file("Witness statement Albers.txt", folder, {
    type: "nw_letter",
    size: 6_144,
    at: writer.time(3, "14:44"),
    by: "a.okafor",
    properties: { ...about, recipient: "Claims department", handler: principal("a.okafor") },
  });

  // The const assertion keeps each pair a tuple. Without it, name and days would both have the
  // type "string | number", and the arithmetic below wouldn't compile.
  for (const [name, daysAgo] of [
    ["First notice", 13],
    ["Request for documents", 11],
    ["Reminder", 6],
    ["Answer of the other insurer", 4],
  ] as const) {
    // The size depends on the age, so the four letters differ: the first has 40,960 + 13 * 512 =
    // 47,616 bytes.
    writer.file(`${name}.pdf`, letters.id, {
      type: "nw_letter",
      size: 40_960 + daysAgo * 512,
      topic: "letter",
      at: writer.workTime(daysAgo),
      by: "a.okafor",
      properties: { ...about, recipient: "Petra Albers" },
    });
  }
  // Twelve photos, of which numbers 4, 8 and 12 are PNG files and the others JPEG.
  for (let index = 1; index <= 12; index++) {
    // Serves as the end of the file name and as the minute of the shot, both of which need two
    // digits: photo 3 is IMG_4803, taken at 16:03.
    const position = String(index).padStart(2, "0");
    writer.file(`IMG_48${position}.${index % 4 ? "jpg" : "png"}`, photos.id, {
      type: "nw_photo",
      size: 900_000 + index * 37_411,
      at: writer.time(5, "06:26"),
      properties: { ...photo, taken_at: writer.time(14, `16:${position}`) },
    });
  }
  // The direction matters: the newer estimate comes first, then the one it supersedes.
  writer.relation("nw_supersedes", "Newer estimate", estimate, other, { reason: "Includes the paint" });
  writer.relation("cms_relation", "Opinion on the estimate", opinion, estimate);
  return claim;
}

/**
 * Can stand below its use, because the function runs only after the module has loaded.
 */
const fraud = {
  score: 12,
  indicators: ["workshop seen often"],
  checked_by: principal("y.tanaka"),
  cleared: true,
};

/**
 * An open review: not accepted, with no date or remark. Null stands for a reviewer who isn't
 * chosen yet. Each call makes new objects, so files don't share a trait.
 */
export function review(reviewer: string | null): Traits {
  return { nw_review: { first: { reviewer, accepted: false, reviewed_at: null, remark: null } } };
}

/*
 * Supplies sample invoices as library files, and the stored records that sample runs of the
 * capture process refer to. The exported variables and the stored records take their ids from the
 * same constants, so a run finds its source file and its result. The library files go through the
 * content writer, while the run's file and result are put straight into their collections under
 * fixed ids.
 */
import type { Invoice } from "#sandbox/files";
import type { Store } from "#sandbox/kernel";
import { sampleResultsIn } from "#sandbox/services/capture";
import { Subscriptions } from "#sandbox/services/cms";
import { mainSubscription } from "#sandbox/tenant";
import { ContentWriter } from "./content-writer.ts";

const SIZE = 160 * 1024;

const towing: Invoice = {
  supplier: ["Nordring Garage GmbH", "Nordring 48", "24118 Kiel, Germany"],
  number: "55140",
  date: "14.03.2026",
  currency: "EUR",
  taxPercent: 19,
  items: [
    ["Call-out at night", 1, 9_500],
    ["Recovery with crane truck", 1.5, 14_800],
    ["Towing per kilometer", 38, 240],
    ["Road cleaning", 1, 6_400],
    ["Storage per day", 4, 1_850],
    ["Replacement car per day", 3, 4_900],
  ],
};

/**
 * The list is split at its commas, so no part name may contain one.
 */
const parts =
  "Front bumper,Bumper bracket,Left headlight,Left fender,Wheel arch liner,Radiator grille,Parking sensor,Fog lamp,Hood hinge,Washer tank,Wiring harness,Mirror housing,Door seal,Clips and screws,Primer,Base coat,Clear coat,Body work per hour,Painting per hour,Wheel alignment,Sensor calibration,Test drive,Final cleaning,Waste disposal";

/**
 * Makes 24 items without chance, so they are the same at each start. The second value cycles
 * through 1, 2 and 3. The third is a multiple of 95 added to 1,250: for index 1, 7,919 % 380 =
 * 319, and 1,250 + 319 * 95 = 31,555. As 7,919 and 380 share no factor, no two parts get the same
 * third value.
 */
const repair: Invoice = {
  supplier: ["Harbour Bodyworks Ltd", "7 Dock Street", "Hull HU1 3DZ, United Kingdom"],
  number: "20417",
  date: "09/03/2026",
  currency: "GBP",
  taxPercent: 20,
  items: parts.split(",").map((part, index) => [part, 1 + (index % 3), 1_250 + ((index * 7_919) % 380) * 95]),
};

const glass: Invoice = {
  supplier: ["Alpenglas AG", "Seestrasse 21", "8002 Zurich, Switzerland"],
  number: "77310",
  date: "2026-02-27",
  currency: "CHF",
  taxPercent: 8.1,
  items: [
    ["Windshield with rain sensor", 1, 86_000],
    ["Adhesive set", 1, 7_400],
    ["Trim strip", 2, 3_150],
    ["Labor per hour", 2.5, 14_500],
    ["Camera calibration", 1, 21_000],
  ],
};

/**
 * The repair invoice appears twice, as a PDF and as a scan, so that the same content can be tried
 * in two formats.
 */
const invoices: Record<string, Invoice> = {
  "Towing invoice Nordring 55140.pdf": towing,
  "Repair invoice Harbour 20417.pdf": repair,
  "Repair invoice Harbour 20417 scan.tif": repair,
  "Glass invoice Alpenglas 77310.pdf": glass,
};

/**
 * The value is the id under which the file is stored below, and the name matches the towing
 * invoice in the library.
 */
const file = {
  name: "Towing invoice Nordring 55140.pdf",
  value: "invoice-55140.PDF",
  contentType: "application/pdf",
  fileType: "pdf",
};

/** The variables of the sample runs of the capture process. */
export const captureRun = {
  requestItems: [{ nodeId: 1, values: null, files: [file] }],
  fileId: file.value,
  fileName: file.name,
  resultFileId: "result-55140.DAT",
};

/** Puts invoices into the library, and the files of the sample runs into the capture service. */
export function writeCapture(store: Store): void {
  const subscription = Subscriptions.in(store).of({ contractId: mainSubscription.id });
  const writer = new ContentWriter(subscription, new Date(), 2201);
  const folder = writer.folder("Supplier invoices", writer.root, {
    at: writer.time(60),
    description: "Invoices to try capture on",
  });
  for (const [name, invoice] of Object.entries(invoices)) {
    writer.file(name, folder.id, { size: SIZE, invoice, at: writer.workTime(6), by: "m.keller" });
  }
  // Put directly, because the record needs exactly the id that the run variables name. Its content
  // is the same towing invoice as in the library.
  subscription.files.put({
    id: file.value,
    name: file.name,
    mimeType: file.contentType,
    size: SIZE,
    generation: "v3",
    sample: {
      format: "pdf",
      size: SIZE,
      title: "",
      facts: {},
      topic: "invoice",
      variant: 0,
      invoice: towing,
    },
  });
  // Stores which service was asked and with what, under the id that the runs name as their result.
  // The request reuses the run's own items, so both point to the same file.
  sampleResultsIn(store).put(captureRun.resultFileId, {
    service: "classifyextractdocument",
    request: { requestItems: captureRun.requestItems },
  });
}

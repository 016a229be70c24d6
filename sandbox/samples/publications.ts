import { A4 } from "#sandbox/documents";
import type { Store } from "#sandbox/kernel";
import { Subscriptions } from "#sandbox/services/cms";
import { markupsIn, publicationsIn } from "#sandbox/services/publications";
import { downloadPath, storageOrigin } from "#sandbox/services/storage";
import { mainSubscription } from "#sandbox/tenant";
import { ContentWriter } from "./content-writer.ts";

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
    const created = writer.workTime(20 - index * 4);
    const object = writer.file(name, folder.id, {
      size: 48 * 1024,
      paragraphs,
      at: created,
      by: "m.bellini",
    });
    const fileId = object.renditions?.[0]?.blob_id ?? "";
    const source = {
      url: storageOrigin(address) + downloadPath(fileId, "v3"),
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
    if (index !== 1) continue;
    const seconds = Math.floor(Date.parse(created) / 1000);
    for (const [order, markup] of reviewMarkups(() => writer.id()).entries()) {
      const time = { createdTimeStamp: seconds + order * 60, modifiedTimeStamp: seconds + order * 60 };
      const whole = {
        id: writer.id(),
        version: "1-0-0",
        source: id,
        author: "m.bellini",
        ...time,
        ...markup,
      };
      markupsIn(store, contractId).put(whole.id, whole);
    }
  }
}

/** Markups in the service's form, in world units. The agreement's paragraphs have their baselines at 706, 676 and so on. */
function reviewMarkups(newId: () => string): { type: string; [field: string]: unknown }[] {
  const [note, question] = [newId(), newId()];
  const stroke = { color: "#d92d20ff", width: 0.2, style: "solid" };
  const path = (...numbers: number[]) =>
    numbers.flatMap((x, index) => (index % 2 ? [] : [{ x, y: numbers[index + 1] }]));
  const box = (left: number, bottom: number, width: number, height: number) => [
    width,
    0,
    left,
    0,
    height,
    bottom,
  ];
  const run = (left: number, right: number, baseline: number) => {
    const points = path(left, baseline - 3, right, baseline - 3, right, baseline + 10, left, baseline + 10);
    return { points, rectangles: [points] };
  };
  const drawn = [
    { type: "textHighlight", id: note, ...run(155, 237, 646), color: "#ffd44780" },
    { type: "textUnderline", ...run(244, 321, 616), color: "#1a7846ff" },
    { type: "textStrike", ...run(201, 264, 586), color: "#d92d20ff" },
    { type: "redaction", ...run(193, 334, 556), redactionColor: "#000000", reasons: ["Bank details"] },
    { type: "cloudRectangle", matrix: box(48, 518, 226, 24), stroke, fill: "#ffffff00" },
    { type: "line", points: path(280, 530, 340, 530), stroke },
    {
      type: "text",
      points: path(346, 539, 520, 539, 520, 520, 346, 520),
      matrix: box(0, 0, 1, 1),
      text: "New in this version",
      font: "sans-serif",
      size: 0.14,
      foregroundColor: "#d92d20",
      backgroundColor: "#ffffff00",
    },
    { type: "rectangle", matrix: box(56, 380, 80, 50), stroke, fill: "#d92d2022" },
    { type: "ellipse", matrix: box(156, 380, 80, 50), stroke, fill: "#ffffff00" },
    { type: "polygon", points: path(256, 380, 336, 380, 296, 430), stroke, fill: "#1f4fc722" },
    {
      type: "polyline",
      points: path(356, 380, 376, 430, 406, 390, 436, 430),
      stroke: { ...stroke, style: "dash" },
    },
    { type: "highlight", matrix: box(56, 300, 80, 50), fill: "#ffd44780" },
    { type: "cloudPolygon", points: path(156, 300, 236, 300, 196, 350), stroke, fill: "#ffffff00" },
    {
      type: "sketch",
      points: path(256, 305, 266, 335, 281, 348, 296, 325, 311, 302, 326, 315, 336, 345),
      stroke,
    },
    { type: "scratchout", matrix: box(356, 300, 80, 50), stroke },
    { type: "crossout", matrix: box(456, 380, 80, 50), stroke },
  ];
  const pageExtents = { llx: 0, lly: 0, urx: A4.width, ury: A4.height };
  return [
    ...drawn.map((markup) => ({ ...markup, page: 0, pageExtents })),
    { type: "comment", id: question, root: note, comment: "The rate was 118 euros last year." },
    {
      type: "comment",
      root: note,
      parent: question,
      author: "m.keller",
      comment: "The board has agreed to it.",
    },
  ];
}

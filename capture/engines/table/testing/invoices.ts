/** Invoices as OCR would read them, with their true rows. The same seed gives the same invoice. */
import { randomNumbers } from "../../../../diagram/testing/random.ts";
import type { TableItemType } from "../columns/column-description.ts";
import type { OcrWord } from "../page/fulltext.ts";

/**
 * The words in `rows` are the same objects as those in `pages`, so the truth contains the
 * misreadings too.
 */
export interface Invoice {
  pages: OcrWord[][];
  /** The columns that a user would capture. */
  types: Record<string, TableItemType>;
  /**
   * `page` counts from 0. `cells` has no key for a column that the row lacks, but keeps the
   * columns that `types` leaves out.
   */
  rows: { page: number; cells: Record<string, OcrWord[]> }[];
}

export interface InvoiceOptions {
  rows?: number;
  /** Height of a page, at 300 dpi. */
  pageHeight?: number;
}

/**
 * Each `words` list holds the nine column headers in the order of `columnKinds`, then the labels
 * for subtotal, carry, total and page. `goods` is split at blanks into single words.
 */
const countries = [
  {
    locale: "de-DE",
    currency: "EUR",
    words:
      "Pos.|Art.-Nr.|Datum|Bezeichnung|Menge|Einheit|Preis|MwSt.|Betrag|Zwischensumme|Übertrag|Gesamtbetrag|Seite",
    goods:
      "Schraube verzinkt Kabel grau Montage vor Ort Papier weiß Lieferung Dichtung aus Gummi Wartung Gehäuse mit Deckel",
  },
  {
    locale: "en-US",
    currency: "USD",
    words: "No.|Item|Date|Description|Qty|Unit|Unit price|Tax|Amount|Subtotal|Carried forward|Total due|Page",
    goods:
      "Copy paper toner black service on site cable gray hinge spare part license annual support cover as agreed",
  },
  {
    locale: "fr-FR",
    currency: "EUR",
    words: "N°|Réf.|Date|Désignation|Qté|Unité|Prix HT|TVA|Montant|Sous-total|Report|Total TTC|Page",
    goods:
      "Vis inox câble gris pose sur place papier à lettres joint en caoutchouc entretien boîtier avec couvercle",
  },
  {
    locale: "de-CH",
    currency: "CHF",
    words:
      "Pos|Artikel|Datum|Leistung|Anzahl|Einh.|Ansatz|MWST|Total|Zwischentotal|Übertrag|Rechnungstotal|Seite",
    goods:
      "Beratung Reinigung Storen Ersatz von Filter gross Kleinmaterial Transport nach Aufwand Miete Gerüst",
  },
  {
    locale: "sv-SE",
    currency: "SEK",
    words: "Rad|Artikelnr|Datum|Benämning|Antal|Enhet|À-pris|Moms|Belopp|Delsumma|Transport|Att betala|Sida",
    goods: "Skruv rostfri kabel grå montering på plats papper vitt packning av gummi service låda med lock",
  },
];

/** In the order of the countries' header words. Widths are in ems; the description takes what is left. */
const columnKinds = [
  { name: "position", share: 0.6, width: 2, type: "Number", aligns: ["left", "right"] },
  { name: "article", share: 0.5, width: 5.5, type: "Generic", aligns: ["left"], mayLack: true },
  { name: "date", share: 0.2, width: 6, type: "Date", aligns: ["left"], mayLack: true },
  { name: "description", share: 1, width: 0, type: "Description", aligns: ["left"] },
  {
    name: "quantity",
    share: 1,
    width: 3.2,
    type: "Number",
    aligns: ["right", "right", "center"],
    mayLack: true,
  },
  { name: "unit", share: 0.5, width: 3, type: "Generic", aligns: ["left", "center"], mayLack: true },
  { name: "price", share: 0.9, width: 6, type: "Amount", aligns: ["right"], mayLack: true },
  { name: "tax", share: 0.3, width: 3, type: "Number", aligns: ["right"], mayLack: true },
  { name: "amount", share: 1, width: 7.5, type: "Amount", aligns: ["right"] },
] as const;

const misreadings: Record<string, string> = {
  0: "O",
  1: "l",
  5: "S",
  8: "B",
  e: "c",
  i: "l",
  o: "0",
  ",": ".",
};
const [pageLeft, pageRight] = [180, 2330];

/**
 * Lays the invoice out from top to bottom in unscaled pixels. Every choice draws from one random
 * sequence, so adding, removing or reordering a draw changes all that follows for the same seed.
 */
export function generateInvoice(seed: number, options: InvoiceOptions = {}): Invoice {
  const random = randomNumbers(seed);
  const between = (low: number, high: number) => low + random() * (high - low);
  const integer = (low: number, high: number) => Math.floor(between(low, high + 1));
  // Repeated entries act as weights: `[1, 2, 4, 4]` gives 4 half of the time. The list must not be
  // empty.
  const pick = <T>(list: readonly T[]) => list[integer(0, list.length - 1)] as T;

  const country = pick(countries);
  const labels = country.words.split("|");
  const [subtotalLabel = "", carryLabel = "", totalLabel = "", pageLabel = ""] = labels.slice(
    columnKinds.length,
  );
  // Labels are attached before the filter, while the index still matches the country's words. A
  // share of 1 always passes, so description, quantity and amount are always there.
  const kinds = columnKinds
    .map((kind, index) => ({ ...kind, label: labels[index] ?? "" }))
    .filter(({ share }) => random() < share);
  const gutter = between(1.1, 1.8);
  const fixedWidth = kinds.reduce((total, { width }) => total + width + gutter, 0);
  // The cap leaves the description at least 15 em. With all nine columns and a gutter of 1.5, the
  // fixed width is 36.2 + 13.5 = 49.7 em, so em is at most 2150 / 64.7 = 33 px.
  const em = Math.min(between(34, 44), (pageRight - pageLeft) / (fixedWidth + 15));
  let x = pageLeft;
  const columns = kinds.map((kind) => {
    const left = x;
    // Only the description has width 0 and so takes the rest of the page.
    const right = left + (kind.width * em || pageRight - pageLeft - fixedWidth * em);
    x = right + gutter * em;
    return { ...kind, left, right, align: pick(kind.aligns) };
  });
  const pitch = em * between(1.15, 1.4);
  const padding = pick([0, 0.3, 0.6, 1]) * em;
  // Where the single-line cells stand in a row of several lines: 0 is the first line, 0.5 the
  // middle, 1 the last. Tightly set rows always use the first.
  const numbersAt = padding > em / 2 ? pick([0, 0, 0, 0, 0.5, 1]) : 0;
  const maxLines = pick([1, 2, 4, 4]);
  // Applied only when `print` makes a box; all other lengths here, `pageHeight` included, stay
  // unscaled.
  const scale = pick([1, 1, 2 / 3, 0.32]);
  const pageHeight = options.pageHeight ?? 3500;
  const money = new Intl.NumberFormat(
    country.locale,
    random() < 0.3
      ? { style: "currency", currency: country.currency }
      : { minimumFractionDigits: 2, maximumFractionDigits: 2 },
  );
  const dates = new Intl.DateTimeFormat(country.locale, { dateStyle: "short", timeZone: "UTC" });

  // `print` adds to the last page and `startPage` creates it, so nothing may be printed before the
  // first `startPage`. `y` is the baseline of the next text, not its top.
  const pages: OcrWord[][] = [];
  let scan = { skew: 0, shift: 0 };
  let y = 0;
  // "Item" is 0.28 + 0.28 + 0.54 + 0.7 = 1.8 em wide. The narrow letters are tested first, so "I"
  // doesn't count as a wide capital.
  const widthOf = (text: string) =>
    [...text].reduce(
      (total, letter) => total + (/[\s.,'’iljtI]/.test(letter) ? 0.28 : /[A-Zmw%]/.test(letter) ? 0.7 : 0.54),
      0,
    ) * em;
  /** Boxes are as tight as OCR draws them: they depend on ascenders and descenders. */
  const print = (text: string, place: { left: number; right?: number; align?: string }, baseline = y) => {
    const room = (place.right ?? place.left) - place.left - widthOf(text);
    let left = place.left + (place.align === "right" ? room : place.align === "center" ? room / 2 : 0);
    // `\s` also matches the no-break spaces by which some locales group digits, so one amount can
    // become several words.
    return text.split(/\s/).map((word) => {
      const ascent = (/[^acegmnopqrsuvwxyz.,]/.test(word) ? 0.73 : 0.53) * em;
      const descent = (/[gjpqy,]/.test(word) ? 0.2 : 0) * em;
      // The modulo keeps the sideways drift within 0.006 × 3500 = 21 px, however tall the page is.
      // Misreadings change the text only; the box keeps the size of the true word.
      const box = {
        text: [...word].map((letter) => (random() < 0.004 && misreadings[letter]) || letter).join(""),
        left: Math.round(scale * (left + scan.shift - scan.skew * (baseline % 3500) + between(-1, 1))),
        top: Math.round(scale * (baseline - ascent + scan.skew * left + between(-1, 1))),
        width: Math.round(scale * (widthOf(word) - 2)),
        height: Math.round(scale * (ascent + descent)),
      };
      left += widthOf(`${word} `);
      pages.at(-1)?.push(box);
      return box;
    });
  };
  // Adds words while the text stays narrower than `width`, in pixels. The first word is kept even
  // if it is too wide.
  const phrase = (width: number) => {
    const word = () =>
      random() < 0.1 ? `${integer(2, 500)}${pick(["", "mm", "x20"])}` : pick(country.goods.split(" "));
    let text = pick(country.goods.split(" "));
    for (let more = word(); widthOf(`${text} ${more}`) < width; more = word()) text += ` ${more}`;
    return text;
  };
  const labelPlace = pick([
    columns.find(({ name }) => name === "description"),
    { left: 0, right: columns.at(-2)?.right, align: "right" },
  ]) ?? { left: 0 };
  // Moves `y` on but never starts a page.
  const printSum = (label: string, value: number) => {
    print(label, labelPlace);
    print(money.format(value), columns.at(-1) ?? labelPlace);
    y += pitch + padding;
  };
  // The page must be pushed first, since `print` and the page number depend on it. The foot has
  // its own baseline and leaves `y` alone; at the end, `y` is the baseline of the first row.
  const startPage = () => {
    pages.push([]);
    scan = { skew: between(-0.006, 0.006), shift: between(-12, 12) };
    for (y = 200; y < (pages.length > 1 ? 350 : 900); y += 1.5 * pitch) {
      print(`${phrase(500)} ${integer(1, 99999)}`, { left: pageLeft });
      print(pick([dates.format(0), `${integer(1000, 999999)}`]), {
        left: 0,
        right: pageRight,
        align: "right",
      });
    }
    print(`${pageLabel} ${pages.length}`, { left: 0, right: pageRight, align: "right" }, pageHeight - 200);
    print(
      `IBAN DE${integer(10, 99)} 3704 0044 0532 0130 00 Tel. 030 ${integer(1e5, 1e6)}`,
      { left: pageLeft },
      pageHeight - 200,
    );
    y += pitch;
    for (const column of columns) print(column.label, column);
    y += pitch + padding + em / 3;
  };

  startPage();
  const rows: Invoice["rows"] = [];
  const hasSubtotals = random() < 0.4;
  const lackable = columns.filter((column) => "mayLack" in column);
  let total = 0;
  for (let count = options.rows ?? integer(6, 45); rows.length < count; ) {
    const lines = integer(1, maxLines);
    // The whole row is tested, so no row is split between pages. At 3500 px the limit is 3100:
    // from y = 3000 with a pitch of 50, two lines still fit and three don't.
    if (y + lines * pitch > pageHeight - 400) {
      printSum(carryLabel, total);
      startPage();
      printSum(carryLabel, total);
    }
    // Prices are spread evenly over the magnitudes, from 0.32 to about 1995, in whole cents.
    const [quantity, price] = [pick([1, 1, 2, 5, 12, 40, 250]), Math.round(10 ** between(1.5, 5.3)) / 100];
    // All values are drawn, even for columns that this invoice doesn't have.
    const values = {
      position: `${rows.length + 1}`,
      article: `${pick(["", "", "A-", "KX"])}${integer(100, 999999)}`,
      date: dates.format(integer(19000, 20000) * 864e5),
      quantity: `${quantity}`,
      unit: pick(["Stk", "m", "kg", "h", "pcs"]),
      price: money.format(price),
      tax: pick(["7%", "19%", "20 %"]),
      amount: money.format(quantity * price),
    };
    // The first row is complete, since a column that no confirmed row shows can't be known.
    const lacking = rows.length && columns.length > 3 && random() < 0.12 ? pick(lackable) : undefined;
    const cells: Record<string, OcrWord[]> = {};
    for (const column of columns.filter((column) => column !== lacking)) {
      const text = (line: number) =>
        print(phrase((column.right - column.left) * between(0.3, 1)), column, y + line * pitch);
      // Each description line is a phrase of its own. With `numbersAt` 0.5 and three lines, the
      // other cells stand on the second.
      cells[column.name] =
        column.name === "description"
          ? Array.from({ length: lines }, (_, line) => text(line)).flat()
          : print(values[column.name], column, y + numbersAt * (lines - 1) * pitch);
    }
    rows.push({ page: pages.length - 1, cells });
    total += quantity * price;
    y += lines * pitch + padding;
    // Sums are printed but not added to `rows`, so a completion that returns one is wrong.
    if (hasSubtotals && random() < 0.12) printSum(subtotalLabel, total);
  }
  y += pick([0, pitch]);
  printSum(subtotalLabel, total);
  // The label is the tax column's header, used even if that column was dropped. The rate is fixed,
  // whatever the rows show.
  printSum(`${labels[7]} 19 %`, total * 0.19);
  printSum(totalLabel, total * 1.19);
  print(phrase(1800), { left: pageLeft }, y + pitch);

  const isTyped = random() < 0.5;
  // Position, unit and tax are each left out in 30% of cases; the other columns are always
  // captured.
  const captured = columns.filter(
    ({ name }) => !["position", "unit", "tax"].includes(name) || random() < 0.7,
  );
  const types = Object.fromEntries(
    captured.map(({ name, type }) => [name, isTyped ? type : "Generic"] as const),
  );
  return { pages, types, rows };
}

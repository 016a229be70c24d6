/**
 * Invoices whose rows have details under them, and whose tables are followed by those of discounts, taxes and
 * sums. The same seed gives the same invoice.
 */
import { randomNumbers } from "../../../../diagram/testing/random.ts";
import type { TableItemType } from "../columns/column-description.ts";
import type { OcrWord } from "../page/fulltext.ts";
import type { Invoice } from "./invoices.ts";

type Align = "left" | "center" | "right";

/** What a user captures of each row: "first" is the first line of its description. */
export const captures = {
  full: { description: "Description", quantity: "Number", price: "Amount", amount: "Amount" },
  first: { firstLine: "Generic", quantity: "Number", price: "Amount", amount: "Amount" },
  numbers: { quantity: "Number", price: "Amount", amount: "Amount" },
  few: { description: "Description", amount: "Amount" },
} satisfies Record<string, Record<string, TableItemType>>;

/** Widths are in ems; the description takes what is left. */
const widths = {
  position: 2.5,
  article: 7,
  description: 0,
  quantity: 5,
  unit: 3,
  price: 5.5,
  tax: 7,
  discount: 3.5,
  amount: 7.5,
};
type Column = keyof typeof widths;

/**
 * Each string lists the columns from left to right. The cast hides misspellings from the compiler,
 * so a new name has to be a key of `widths`.
 */
const layouts = [
  "position article description price quantity tax amount",
  "position article description quantity price amount",
  "position description quantity price amount",
  "position quantity unit article description price amount",
  "quantity description tax price amount",
  "description quantity price discount amount",
  "article description quantity price tax amount",
  "position description price quantity discount tax amount",
  "description quantity price amount tax",
  "position description quantity unit price amount tax",
  "description quantity amount",
].map((layout) => layout.split(" ") as Column[]);

/**
 * Lists are split at "|" and read by position, so all languages need the same order. Headers
 * follow the keys of `widths`, with a second name for the amount at the end. In `tables`, 0 to 3
 * are titles, 4 to 8 the labels of discounts and 9 to 14 those of taxes. In `details`, # stands
 * for a price and % for a number.
 */
const languages = [
  {
    locale: "de-DE",
    headers:
      "Pos|Art-Nr Art-Nr-Lief. (Art)|Beschreibung|Menge|Einheit|Nettopreis|Steuer|Rabatt|Entgelt|Positions- betrag",
    goods:
      "Zitrone|Gelierzucker|Extra 250g|Kabel|grau|Pfand|20 x 0,5l|Wartung|der Anlage|Miete|Personen-|Versicherung|Nacht|Hotel|Taxi|Nürnberg|Papier A4|Beutel|16x6x28 CM|PET",
    units: "Stk|kg|Std|KWH|m²|Karton",
    details:
      "Bruttopreis : #|Abschlag : # Artikelrabatt|* Anzahl Packstücke: % Karton|Weitere Eigenschaften:|Verpackung: = Kiste|Seriennr. %|aus Deutschland|Lieferung Nr. 2024-%",
    parts: "Bestandteil|Teilenummer|Anzahl",
    notes:
      "Zahlbar innerhalb 30 Tagen netto, 3% Skonto innerhalb 10 Tagen|Der Verkäufer bleibt Eigentümer der Ware",
    tables:
      "Zahlungsbedingungen:|Zu- und Abschläge:|Steueraufschlüsselung:|Belegsummen:|Art|%|Basisbetrag|Steuer|Betrag|Art (Kategorie)|Warenwert|Zu-/Abschlag|Basisbetrag|USt. %|Steuerbetrag",
    kinds: "Abschlag Rechnungsrabatt|Zuschlag Versand|Umsatzsteuer (S)",
    sums: "Positionssumme|Gesamtbetrag der Zuschläge|Gesamtbetrag der Abschläge|Rechnungssumme ohne USt.|Steuerbetrag|Bruttosumme|Anzahlung|Zahlbetrag",
  },
  {
    locale: "en-GB",
    headers: "No.|Item no. (code)|Description|Quantity|Unit|Unit price|VAT|Disc.|Amount|Line total",
    goods:
      "Copper|pipe 15mm|Toner|black|License|per seat|Support|monthly|Cable|2.5 m|Desk|oak|Lamp|12W LED|Delivery|Monitor|27 inch|Chair|with arms|Paint 5l",
    units: "pcs|kg|hrs|m|boxes|each",
    details:
      "Gross price: #|Less discount # (loyalty)|* Packages: % box|Further properties:|Color: = red|Serial no. %|Made in Wales|Delivery note %",
    parts: "Component|Part|Pieces",
    notes: "Payable within 30 days net|Goods remain our property until paid in full",
    tables:
      "Terms of payment|Charges and discounts|VAT summary|Totals|Kind|%|Base|VAT|Amount|Rate|Goods|Discount|Net|VAT %|VAT amount",
    kinds: "Discount loyalty|Surcharge shipping|Standard (S)",
    sums: "Sum of positions|Total charges|Total discounts|Total without VAT|VAT|Invoice total|Prepaid|Amount due",
  },
  {
    locale: "fr-FR",
    headers: "N°|Réf. article|Désignation|Quantité|Unité|Prix unitaire|TVA|Remise|Montant|Total HT",
    goods:
      "Nougat|de l'Abbaye|250g|Biscuits|aux raisins|Huile|d'olive|à l'ancienne|Savon|Joint|caoutchouc|Pose|sur place|Vis inox|Location|du véhicule|Câble 3G|Papier|Vin 75cl|rouge",
    units: "pièces|kg|heures|litres|m|lots",
    details:
      "Prix brut : #|Remise article : #|* Colis : % carton|Autres propriétés :|Couleur : = gris|N° de série %|Origine France|Bon de livraison %",
    parts: "Composant|Référence|Nombre",
    notes: "Payable à 30 jours|Pas d'escompte pour paiement anticipé",
    tables:
      "Conditions de paiement|Remises et frais|Détail de la TVA|Totaux|Type|%|Base|TVA|Montant|Taux|Marchandises|Remise|Net|TVA %|Montant TVA",
    kinds: "Remise fidélité|Frais de port|TVA normale (S)",
    sums: "Total des lignes|Total des frais|Total des remises|Total HT|TVA|Total TTC|Acompte|Net à payer",
  },
];

/**
 * The range for the baselines of the content. The page heading at 120 and the bank line at 3440
 * lie outside it on purpose of their fixed places.
 */
const [pageTop, pageBottom] = [250, 3350];

/**
 * All choices draw from one seeded sequence, so adding, removing or moving a draw changes
 * everything after it for the same seed. `capture` only selects the returned types: pages and rows
 * are the same for each of its values.
 */
export function generateDetailedInvoice(seed: number, capture: keyof typeof captures): Invoice {
  const random = randomNumbers(seed);
  const between = (low: number, high: number) => low + random() * (high - low);
  // Both ends are included: `integer(0, 2)` gives 0, 1 or 2.
  const integer = (low: number, high: number) => Math.floor(between(low, high + 1));
  // Repeating an entry in a list makes it likelier: of [2, 2, 4], 2 comes up two times in three.
  const pick = <T>(list: readonly T[]) => list[integer(0, list.length - 1)] as T;
  const chance = (share: number) => random() < share;

  const language = pick(languages);
  const texts = (name: Exclude<keyof typeof language, "locale">) => language[name].split("|");
  const decimals = (digits: number) =>
    new Intl.NumberFormat(language.locale, { minimumFractionDigits: digits, maximumFractionDigits: digits });
  const [money, unitPrices, quantities] = [
    decimals(2),
    decimals(pick([2, 2, 4])),
    decimals(pick([0, 0, 0, 2])),
  ];

  // The look of this sender's invoices.
  const em = between(27, 42);
  const pitch = em * between(1.15, 1.5);
  const [pageLeft, pageRight] = [between(140, 300), between(2200, 2400)];
  const gutter = em * between(0.8, 1.6);
  const tightBoxes = chance(0.4);
  // At most 0.003 either way, which moves a word by 6 units over a distance of 2,000.
  const skew = tightBoxes ? between(-0.003, 0.003) : 0;
  const layout = pick(layouts);
  const descriptionWidth = em * pick([7, 11, 16, 30]);
  const free = pageRight - pageLeft - gutter * (layout.length - 1);
  const fixed = layout.reduce((total, name) => total + widths[name] * em, 0);
  // The other columns are stretched until the description is left with about its chosen width.
  // With 2,000 free, 400 for the description and 1,000 for the rest, the factor is 1.6 and 400
  // remain. The floor of 0.9 keeps the other columns from shrinking further.
  const stretch = Math.max(0.9, (free - descriptionWidth) / fixed);
  const textAlign: Align = pick(["left", "left", "left", "left", "center", "right"]);
  const numberAlign: Align = pick(["right", "right", "right", "center"]);
  let x = pageLeft;
  const places = new Map(
    layout.map((name) => {
      const isText = ["article", "description"].includes(name);
      // A description never gets less than 7 ems, even if the table then grows past the right
      // margin.
      const width =
        name === "description" ? Math.max(7 * em, free - fixed * stretch) : widths[name] * em * stretch;
      const place = { left: x, right: x + width, align: isText ? textAlign : numberAlign };
      x += width + gutter;
      return [name, place] as const;
    }),
  );
  // The true right edge of the table, as its columns can reach beyond `pageRight`.
  const right = Math.max(pageRight, x - gutter);

  const pages: OcrWord[][] = [];
  let y = 0;
  // Estimates the printed width from three classes of letters. Narrow ones are tested first, so
  // "I" counts as 0.28 and not as a wide capital.
  const widthOf = (text: string) =>
    [...text].reduce(
      (total, letter) =>
        total + (/[\s.,:'’iljtI]/.test(letter) ? 0.28 : /[A-Zmw%]/.test(letter) ? 0.7 : 0.54),
      0,
    ) * em;
  // Puts one box for each word onto the last page, so a page has to be started before. `right`
  // matters only for centered or right-aligned text. An empty text would still add an empty box,
  // which is why callers filter those out.
  const print = (text: string, place: { left: number; right?: number; align?: Align }, baseline = y) => {
    const room = (place.right ?? place.left) - place.left - widthOf(text);
    let left = place.left + (place.align === "right" ? room : place.align === "center" ? room / 2 : 0);
    // The pattern also matches no-break spaces. French formats group digits with one, so 1234.5 is
    // printed as the two words "1" and "234,50".
    return text.split(/\s/).map((word) => {
      // Tight boxes follow the letters: "aus" has neither tall letters nor descenders and is 0.53
      // em high, while other boxes are 0.95 em.
      const ascent = tightBoxes && !/[^acegmnopqrsuvwxyz.,]/.test(word) ? 0.53 : 0.75;
      const descent = tightBoxes && !/[gjpqy,]/.test(word) ? 0 : 0.2;
      // Shifting left by the height and down by the distance from the left turns the page slightly
      // around its origin.
      const box = {
        text: word,
        left: Math.round(left - skew * baseline),
        top: Math.round(baseline - ascent * em + skew * left),
        width: Math.round(widthOf(word)),
        height: Math.round((ascent + descent) * em),
      };
      left += widthOf(`${word} `);
      // The same object goes to the page and to the caller, so the cells of a row hold the very
      // words of the page.
      pages.at(-1)?.push(box);
      return box;
    });
  };
  // Fills lines greedily. A word wider than the column gets a line of its own, and the empty first
  // line that this can leave is filtered out. Empty text gives no lines.
  const wrap = (text: string, width: number) => {
    const lines = [""];
    for (const word of text.split(" ")) {
      const line = `${lines.at(-1)} ${word}`.trim();
      if (widthOf(line) <= width) lines[lines.length - 1] = line;
      else lines.push(word);
    }
    return lines.filter(Boolean);
  };
  const printBlock = (
    lines: readonly string[],
    place: { left: number; right: number; align: Align },
    top = y,
  ) => lines.map((line, index) => print(line, place, top + index * pitch));

  const headers = texts("headers");
  // `split` made a new array, so this changes the headers of this invoice only.
  if (chance(0.5)) headers[8] = headers[9] ?? "";
  const printHeaders = () => {
    const cells = layout.map((name) => {
      const place = places.get(name) ?? { left: 0, right: 0, align: "left" as const };
      return {
        place,
        lines: wrap(headers[Object.keys(widths).indexOf(name)] ?? "", place.right - place.left),
      };
    });
    const height = Math.max(...cells.map(({ lines }) => lines.length));
    const isMiddle = chance(0.5);
    // Shorter headings are either aligned at the top or centered: one line beside a heading of two
    // lines moves down by half a pitch.
    for (const { place, lines } of cells)
      printBlock(lines, place, y + (isMiddle ? ((height - lines.length) * pitch) / 2 : 0));
    y += height * pitch + em / 2;
  };
  const repeatsHeaders = chance(0.6);
  // Resets `y` as well, so callers go on printing at the top of the new page. Headers come back
  // only inside the table and only for senders who repeat them.
  const startPage = (isInTable: boolean) => {
    pages.push([]);
    y = pageTop;
    if (chance(0.5))
      print(`${pick(texts("goods"))} ${pages.length} / 3`, { left: pageLeft, right, align: "right" }, 120);
    if (isInTable && repeatsHeaders) printHeaders();
  };

  startPage(false);
  // Lines of goods and details above the table resemble its rows but belong to none.
  for (const end = between(500, 2200); y < end; y += pitch)
    print(pick([...texts("goods"), ...texts("details")]), { left: pageLeft });
  y += pitch;
  printHeaders();

  // The rows' details: the first one comes with every row, and the others as it happens.
  const details = chance(0.65) ? texts("details") : [];
  // Each layout has a description, so the fallback only satisfies the type of `get`.
  const place = places.get("description") ?? { left: pageLeft, right, align: "left" as const };
  const detailIndent = pick([0, 0, 0, 1.5, -2]) * em;
  // Details that start exactly at the left edge of the description keep a gap of at least 0.45 em,
  // while others can follow as closely as 0.1 em.
  const detailGap =
    em * pick(place.align === "left" && detailIndent === 0 ? [0.45, 0.7, 1.5] : [0.1, 0.45, 1.5]);
  const rowGap = em * pick([0.15, 0.5, 1, 2]);
  const hasCodes = !layout.includes("article") && chance(0.2);
  const articleLines = pick([1, 1, 2, 4]);
  const goodsCount = pick([2, 3, 5]);
  const [numbersAtMiddle, amountDrop] = [chance(0.1), chance(0.07) ? pitch : 0];
  const [hasGroups, hasParts] = [chance(0.15), chance(0.07)];
  const parts = texts("parts");
  const unitStyle = pick(["", "", "after"]);
  // What stands before and after the "|" is put around the number, with its space, so the currency
  // becomes a word of its own.
  const [currencyBefore, currency] = pick(["|", "|", "|", "| €", "| EUR", "€ |", "EUR |"]).split("|") as [
    string,
    string,
  ];
  const taxStyle = pick(["%", " %", " % VAT (S)"]);
  const rows: Invoice["rows"] = [];
  let total = 0;
  for (let count = integer(4, 16), position = 1; rows.length < count; position++) {
    const quantity = pick([1, 1, 2, 5, 10, 20, 100, 1250]) * (chance(0.03) ? -1 : 1);
    // Draws the exponent, so small prices are as common as large ones: from 10^0.5 / 100, about
    // 0.03, to 10^4.6 / 100, about 398.
    const price = Math.round(10 ** between(0.5, 4.6)) / 100;
    const amount = Math.round(100 * quantity * price) / 100;
    const isFee = rows.length > 2 && chance(0.03);
    const description = Array.from({ length: integer(1, goodsCount) }, () => pick(texts("goods"))).join(" ");
    const codes = hasCodes ? [`M-${integer(100, 999)}`] : [];
    // A code takes the first line of the description cell. It counts for the height, but is cut
    // from the captured words below.
    const descriptionLines = codes.concat(wrap(description, place.right - place.left));
    const articles = [
      `${pick(["", "KR", "ZS-"])}${integer(100, 99999)}`,
      `${integer(1e6, 1e7)}`,
      `40${integer(1e9, 1e10)}`,
      "(GTIN)",
    ];
    // Values are made for all columns, also for those the layout lacks, so the number of draws
    // doesn't depend on the layout here.
    const values: Record<Column, string[]> = {
      position: [`${position}`],
      article: articles.slice(0, articleLines),
      description: descriptionLines,
      quantity: [
        `${quantities.format(quantity)}${unitStyle && !layout.includes("unit") ? ` ${pick(texts("units"))}` : ""}`,
      ],
      unit: [pick(texts("units"))],
      price: [currencyBefore + unitPrices.format(price) + currency],
      tax: [`${pick([7, 19, 20])}${taxStyle}`],
      discount: [chance(0.3) ? `${pick([5, 10])}%` : ""],
      amount: [currencyBefore + money.format(amount) + currency],
    };
    const height = Math.max(...layout.map((name) => values[name].length)) * pitch + amountDrop;
    // `replace` fills only the first # and the first % of a detail.
    const own = details.length
      ? details
          .filter((_, index) => index === 0 || chance(0.25))
          .map((detail) => detail.replace("#", money.format(price)).replace("%", `${integer(1, 999)}`))
      : [];
    // A row moves to the next page as a whole, without its details. This has to come before the
    // cells are printed and `page` is recorded.
    if (y + height + detailGap > pageBottom) startPage(true);
    if (hasGroups && chance(0.25)) {
      print(
        `${texts("details")
          .at(-1)
          ?.replace("%", `${integer(1, 999)}`)}`,
        { left: pageLeft },
      );
      y += pitch + rowGap;
    }
    const cells: Record<string, OcrWord[]> = {};
    // Keeps plain numbers and drops currencies, units and percent signs that are separate words.
    // "19%" as one word is no number and is dropped too.
    const isNumber = ({ text }: OcrWord) => /^[-−]?\d[\d.,]*$/.test(text);
    for (const name of layout) {
      const cell = places.get(name);
      // A fee has an amount but no quantity, unit, price or discount, so those cells are missing
      // from its row.
      if (!cell || (isFee && ["quantity", "price", "unit", "discount"].includes(name))) continue;
      const isText = ["article", "description"].includes(name);
      // Numbers may stand at the middle of the description: beside three lines they move down by
      // one pitch.
      const drop = isText ? 0 : numbersAtMiddle ? ((descriptionLines.length - 1) * pitch) / 2 : 0;
      const lines = printBlock(
        values[name].filter(Boolean),
        cell,
        y + drop + (name === "amount" ? amountDrop : 0),
      );
      if (name === "description") lines.splice(0, codes.length);
      // Text cells keep the words of all their lines, number cells only the numbers of their first
      // line.
      cells[name] = isText ? lines.flat() : (lines[0] ?? []).filter(isNumber);
      if (name === "description") cells.firstLine = lines[0] ?? [];
    }
    rows.push({ page: pages.length - 1, cells });
    total += amount;
    y += height + (own.length ? detailGap : 0);
    for (const detail of own) {
      // Details may run on to the next page, while the row keeps the page of its cells.
      if (y > pageBottom) startPage(chance(0.5));
      print(detail, { left: place.left + detailIndent });
      y += pitch + (chance(0.3) ? detailGap : 0);
    }
    // A small table of parts inside the row, with columns at 0, 30 and 70 percent of the width. It
    // is printed but not recorded, so its lines count as no rows.
    if (hasParts && chance(0.3)) {
      const cells = [0, 0.3, 0.7].map((share) => ({ left: place.left + share * (pageRight - place.left) }));
      const contents = [
        parts.slice(0, 3),
        [pick(texts("goods")), `${integer(100, 9999)}`, `${quantity} ${pick(texts("units"))}`],
      ];
      if (y + 2 * pitch > pageBottom) startPage(false);
      for (const line of contents) {
        for (const [index, text] of line.entries()) print(text, cells[index] ?? place);
        y += pitch;
      }
    }
    y += rowGap;
  }

  // The tables after it have columns of their own.
  const tables = texts("tables");
  const kinds = texts("kinds");
  // The first column is twice as wide as the others: three labels share the width as 2, 1 and 1
  // quarters. Each cell ends an em early to keep a distance from the next.
  const printTable = (title: string, labels: string[], lines: string[][], align: Align) => {
    const shares = labels.map((_, index) => (index === 0 ? 2 : 1));
    const width = (right - pageLeft) / shares.reduce((a, b) => a + b, 0);
    let x = pageLeft;
    const cells = shares.map((share, index) => {
      const cell = { left: x, right: x + share * width - em, align: index === 0 ? ("left" as const) : align };
      x += share * width;
      return cell;
    });
    // Three more lines than the content are reserved for the title, the labels and the gaps.
    if (y + (lines.length + 3) * pitch > pageBottom) startPage(false);
    y += pitch;
    if (chance(0.8)) print(title, { left: pageLeft });
    y += pitch * between(1, 2);
    for (const line of chance(0.8) ? [labels, ...lines] : lines) {
      line.forEach((text, index) => {
        const cell = cells[index];
        if (cell && text) print(text, cell);
      });
      y += pitch * between(1.05, 1.3);
    }
  };
  // The discounts of 2 and 3 percent printed below add up to these 5 percent.
  const net = total * 0.95;
  // The sections are functions, so only those in the chosen order print and draw random numbers,
  // and they do so in that order.
  const sections = {
    terms: () => {
      y += pitch;
      for (const note of texts("notes")) {
        print(note, { left: pageLeft });
        y += pitch;
      }
    },
    discounts: () =>
      printTable(
        tables[1] ?? "",
        tables.slice(4, 9),
        [0.02, 0.03].map((share) => [
          kinds[0] ?? "",
          chance(0.5) ? "2" : "",
          money.format(total),
          `19${taxStyle}`,
          money.format(-share * total),
        ]),
        numberAlign,
      ),
    rates: () =>
      printTable(
        tables[2] ?? "",
        [9, 12, 14].map((index) => tables[index] ?? ""),
        [0.7, 0.3].map((share) => [
          `${pick([7, 19])} %`,
          money.format(net * share),
          money.format(net * share * 0.19),
        ]),
        numberAlign,
      ),
    taxes: () =>
      printTable(
        tables[2] ?? "",
        tables.slice(9, 15),
        [0.7, 0.3].map((share) => [
          kinds[2] ?? "",
          money.format(total * share),
          money.format(-0.05 * total * share),
          money.format(net * share),
          pick(["7", "19"]),
          money.format(net * share * 0.19),
        ]),
        numberAlign,
      ),
    sums: () => {
      // The places match the labels in `sums`. A total of 100 gives 100, 0, 5, 95, 18.05, 113.05,
      // 0 and 113.05; the discount at index 2 is printed as −5.
      const values = [total, 0, total - net, net, net * 0.19, net * 1.19, 0, net * 1.19];
      const amounts = places.get("amount") ?? place;
      // Labels start at the price column, start at the description, or end just before the
      // amounts. Without a price column the first choice falls back to the description.
      const labelPlace = pick([
        { left: places.get("price")?.left ?? place.left },
        { left: place.left },
        { left: pageLeft, right: amounts.left - em, align: "right" as const },
      ]);
      const isLong = chance(0.5);
      if (y + 9 * pitch > pageBottom || chance(0.15)) startPage(false);
      y += pitch * pick([0.3, 1, 3]);
      texts("sums").forEach((label, index) => {
        // The short form prints only the net sum, the tax and the gross sum.
        if (!isLong && ![3, 4, 5].includes(index)) return;
        print(label, labelPlace);
        print(money.format((index === 2 ? -1 : 1) * (values[index] ?? 0)) + currency, amounts);
        y += pitch * 1.15;
      });
    },
  };
  const order = pick([
    ["terms", "discounts", "taxes", "sums"],
    ["discounts", "taxes", "sums"],
    ["taxes", "sums"],
    ["sums", "taxes", "terms"],
    ["sums", "terms"],
    ["rates", "sums"],
    ["sums", "rates", "terms"],
  ] as const);
  for (const part of order) sections[part]();
  print(
    `IBAN DE${integer(10, 99)} 3704 0044 0532 0130 00 BIC ${integer(100, 999)}`,
    { left: pageLeft },
    3440,
  );
  return { pages, types: captures[capture], rows };
}

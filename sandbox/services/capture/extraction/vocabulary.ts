import type { FieldDefinition, LearnedLabel, Lessons, ValueType } from "./model.ts";

/** One way to find a field's value. */
export interface Rule {
  /** Without a label, the first match on the first page counts. */
  label?: RegExp;
  /** Where the label stands; either side by default. */
  side?: "left" | "above";
  value: RegExp;
}

export const valuePatterns: Record<ValueType, RegExp> = {
  String: /[^\s:].*/,
  Number: /(?<!\S)(?:-?[$€£]?|[$€£]-)\d+(?:[.,'\u00a0]\d+)*[$€£]?(?![\S\u00a0]| %)/,
  DateTime:
    /\d{4}-\d\d-\d\d|\d\d?[./] ?\d\d?[./] ?(?:\d{4}|\d\d)|\d\d?\.? \p{L}{3,9},? \d{4}|\p{L}{3,9} \d\d?, \d{4}/u,
};

/** Several words that aren't the document's title. */
const companyName = /^(?!.*(?:[Ii]nvoice|INVOICE|[Rr]echnung|RECHNUNG))\p{Lu}[^\d:]*[ -][^\d:]{2,}$/u;

const reference = /[\w/-]*\d[\w/-]*/;

const tax = "(?:vat|(?:sales )?tax|gst|mws?st|ust|(?:umsatz|mehrwert)steuer)\\b";

export const senderRules: Rule[] = [
  { label: /^(?:supplier|seller|vendor|from|lieferant|verk..?ufer):/i, side: "left", value: companyName },
  { label: /^(?:supplier|seller|vendor|lieferant|verk..?ufer)\b/i, side: "above", value: companyName },
  { value: companyName },
];

/** Labels of the usual invoice fields in English and German, the most telling first. OCR loses umlauts. */
const vocabulary = new Map<string, (RegExp | Rule)[]>([
  ["supplier", senderRules],
  [
    "invoicenumber",
    [
      { label: /invoice ?(?:number|no\b|id\b|#)|(?:rechnungs?|beleg)[- ]?(?:nummer|nr)/i, value: reference },
      { label: /^(?:invoice|rechnung):?(?= \S*\d\S*$)/i, side: "left", value: reference },
    ],
  ],
  [
    "invoicedate",
    [
      /invoice date|date of issue|(?:rechnungs|beleg)-?datum/i,
      /\bvom\b/,
      /(?<!due |delivery |order )\b(?:date|datum|issued)\b/i,
    ],
  ],
  ["currency", [{ value: /\b(?:EUR|USD|GBP|CHF|DKK|SEK|NOK)\b/ }, { value: /[$€£]/ }]],
  [
    "netamount",
    [
      /net (?:amount|total)|sub[- ]?total|total (?:net|excl)|nettobetrag|summe (?:ohne ust|netto)|zwischensumme/i,
      { label: /^net(?:to)?\b/i, side: "left", value: valuePatterns.Number },
    ],
  ],
  [
    "taxamount",
    [
      /(?:vat|tax) amount|mws?st-?betrag|steuerbetrag in/i,
      new RegExp(`^${tax}[ .(@]*[\\d.,]+ ?%|% ${tax}`, "i"),
      { label: new RegExp(`^(?:total )?${tax}\\W*$`, "i"), side: "left", value: valuePatterns.Number },
    ],
  ],
  [
    "totalamount",
    [
      /(?:total|amount|balance) due|grand total|endbetrag|zahlbetrag|rechnungsbetrag:/i,
      /^(?:(?:invoice )?total(?! (?:net|excl|vat|tax))|gesamt(?:betrag|summe)|rechnungsbetrag)\b/i,
    ],
  ],
  [
    "description",
    [
      /description|bezeichnung|beschreibung/i,
      /^(?:item|detail|product|service|article|artikel|leistung)s?$/i,
    ],
  ],
  ["quantity", [/quantity|\bqty|menge|anzahl/i, /^(?:hours|units|stunden)$/i]],
  ["unitprice", [/(?<!total )(?:unit )?price|(?<!vat |tax )\brate\b|unit cost|(?<!gesamt)preis/i]],
  ["amount", [/(?<!vat |tax )amount|total|nettowert|betrag|gesamt/i]],
]);

/**
 * The rules for a field in the order in which they are tried: what documents of this kind have taught, the usual ones, its
 * own label, and what other documents have taught.
 */
export function rulesFor({ name, label, valueType }: FieldDefinition, { own, others }: Lessons): Rule[] {
  const value = valuePatterns[valueType];
  const usual = vocabulary.get(name.toLowerCase().replace(/[^a-z]/g, "")) ?? [];
  const learned = (labels: LearnedLabel[]): Rule[] =>
    labels
      .filter(({ field }) => field === name)
      .map(({ text, side, valueType }) => ({ label: literal(text), side, value: valuePatterns[valueType] }));
  return [
    ...learned(own),
    ...usual.map((rule) => (rule instanceof RegExp ? { label: rule, value } : rule)),
    { label: literal(label), value },
    ...learned(others),
  ];
}

/** Matches the label's letters, digits and "#" at the start of a phrase, whatever stands between them. */
function literal(label: string): RegExp {
  const letters = label.match(/[\p{L}\d#]/gu) ?? ["(?!)"];
  return new RegExp(`^${letters.join("[^\\p{L}\\d]*")}(?![\\p{L}\\d])`, "iu");
}

import type { FieldDefinition, Learned, ValueType } from "./model.ts";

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
  Number: /(?<!\S)-?\d+(?:[.,']\d+)*(?!\S| %)/,
  DateTime:
    /\d{4}-\d\d-\d\d|\d\d?[./]\d\d?[./](?:\d{4}|\d\d)|\d\d?\.? \p{L}{3,9},? \d{4}|\p{L}{3,9} \d\d?, \d{4}/u,
};

const companyName = /^\p{Lu}[^\d:]*[ -][^\d:]{2,}$/u;

/** Labels of the usual invoice fields in English and German, the most telling first. OCR loses umlauts. */
const vocabulary = new Map<string, (RegExp | Rule)[]>([
  [
    "supplier",
    [
      { label: /^(?:supplier|seller|vendor|lieferant|verk.ufer):/i, side: "left", value: companyName },
      { label: /^(?:supplier|seller|vendor|lieferant|verk.ufer)\b/i, side: "above", value: companyName },
      { value: companyName },
    ],
  ],
  [
    "invoicenumber",
    [
      {
        label: /invoice ?(?:number|no\b|#)|(?:rechnungs?|beleg)[- ]?(?:nummer|nr)/i,
        value: /[\w/-]*\d[\w/-]*/,
      },
    ],
  ],
  [
    "invoicedate",
    [/invoice date|date of issue|(?:rechnungs|beleg)-?datum/i, /\bvom\b/, /\b(?:date|datum)\b/i],
  ],
  ["currency", [{ value: /\b(?:EUR|USD|GBP|CHF|DKK|SEK|NOK)\b/ }]],
  ["netamount", [/net (?:amount|total)|subtotal|nettobetrag|summe ohne ust|zwischensumme/i]],
  [
    "taxamount",
    [/(?:vat|tax) amount|mwst-?betrag|steuerbetrag in/i, /^(?:vat|(?:sales )?tax|mwst|ust)\b\.? ?\(?\d/i],
  ],
  [
    "totalamount",
    [
      /(?:total|amount|balance) due|grand total|endbetrag|zahlbetrag|rechnungsbetrag:/i,
      /^(?:total|gesamt(?:betrag|summe))\b/i,
    ],
  ],
  ["description", [/description|bezeichnung|beschreibung/i]],
  ["quantity", [/quantity|\bqty|menge|anzahl/i]],
  ["unitprice", [/(?:unit )?price|\brate\b|preis/i]],
  ["amount", [/amount|total|nettowert|betrag|gesamt/i]],
]);

/** The rules for a field in the order in which they are tried: the learned ones, the usual ones, its own label. */
export function rulesFor({ name, label, valueType }: FieldDefinition, { labels }: Learned): Rule[] {
  const value = valuePatterns[valueType];
  const usual = vocabulary.get(name.toLowerCase().replace(/[^a-z]/g, "")) ?? [];
  return [
    ...labels
      .filter(({ field }) => field === name)
      .map(({ text, side, valueType }) => ({ label: literal(text), side, value: valuePatterns[valueType] })),
    ...usual.map((rule) => (rule instanceof RegExp ? { label: rule, value } : rule)),
    { label: literal(label), value },
  ];
}

/** Matches the label's letters and digits at the start of a phrase, whatever stands between them. */
function literal(label: string): RegExp {
  const letters = label.match(/[\p{L}\d]/gu) ?? ["(?!)"];
  return new RegExp(`^${letters.join("[^\\p{L}\\d]*")}(?![\\p{L}\\d])`, "iu");
}

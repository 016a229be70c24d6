import type { Example, FieldDefinition, Lesson, ValueShape } from "./model.ts";

/** One way to find a field's value. */
export interface Rule {
  /** Without a label, the first match on the first page counts. */
  label?: RegExp;
  /** Where the label stands; either side by default. */
  side?: "left" | "above";
  value: RegExp;
  /** Stands for the value, whose pattern then has no effect. */
  phrase?: Lesson["phrase"];
  /** The last number of the line counts, since the taxed amount may stand before the tax. */
  isLast?: boolean;
}

const number = "\\d+(?:[.,'’\\u00a0]\\d+)*";

export const valuePatterns: Record<ValueShape, RegExp> = {
  String: /[^\s:].*/,
  Reference: /\S*\d\S*/,
  // Credit notes also write a minus or "CR" behind the number, or parentheses around it.
  Number: new RegExp(
    `(?<!\\S)(?:(?:-?[$€£]?|[$€£]-)${number}(?:-|CR)?[$€£]?|\\([$€£]?${number}[$€£]?\\))(?![\\S\\u00a0]| %)`,
  ),
  DateTime:
    /\d{4}[-./年년] ?\d\d?[-./月월] ?\d\d?|\d\d?[./] ?\d\d?[./] ?(?:\d{4}|\d\d)|\d\d?-\d\d?-\d{4}|\d\d?(?:st|nd|rd|th|er|\.)?[ -]\p{L}{3,9}[.,]?[ -]\d{4}|\p{L}{3,9}\.? \d\d?(?:st|nd|rd|th)?, \d{4}/u,
};

/** Several words that aren't the document's title. */
const companyName = /^(?!.*(?:[Ii]nvoice|INVOICE|[Rr]echnung|RECHNUNG))\p{Lu}[^\d:]*[ -][^\d:]{2,}$/u;

const reference = /[\w/-]*\d[\w/-]*/;

const tax = "(?:vat|(?:sales )?tax|gst|mws?st|ust|(?:umsatz|mehrwert)steuer)\\b";

const senderRules: Rule[] = [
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
      {
        label: new RegExp(`^${tax}[ .(@]*[\\d.,]+ ?%|% ${tax}`, "i"),
        value: valuePatterns.Number,
        isLast: true,
      },
      { label: new RegExp(`^(?:total )?${tax}\\W*$`, "i"), side: "left", value: valuePatterns.Number },
    ],
  ],
  [
    "totalamount",
    [
      /(?:total|amount|balance) due|grand total|endbetrag|zahlbetrag|rechnungsbetrag:/i,
      /^(?:(?:invoice )?total(?! (?:net|excl|vat|tax|ht))|gesamt(?:betrag|summe)|rechnungsbetrag)\b/i,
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

/** What the first line below a table begins with. */
export const sumLabels: RegExp[] = ["netamount", "taxamount", "totalamount"]
  .flatMap((key) => vocabulary.get(key) ?? [])
  .flatMap((rule) => (rule instanceof RegExp ? rule : (rule.label ?? [])));

const keyOf = ({ name }: FieldDefinition) => name.toLowerCase().replace(/[^a-z]/g, "");

export const isSupplier = (field: FieldDefinition): boolean => keyOf(field) === "supplier";

/**
 * The rules for a field in the order in which they are tried: what documents of this kind have taught, the usual ones, its
 * own label, and the labels that other documents have taught.
 */
export function rulesFor(field: FieldDefinition, own: Example[], others: Example[]): Rule[] {
  const value = valuePatterns[field.valueType];
  const usual = [...(vocabulary.get(keyOf(field)) ?? []), literal(field.label)].map((rule) =>
    rule instanceof RegExp ? { label: rule, value } : rule,
  );
  const learned = ({ sender, lessons }: Example): Rule[] =>
    lessons
      .filter((lesson) => lesson.field === field.name)
      .flatMap(({ label, phrase }) => {
        if (phrase) return { phrase, value };
        if (!label) return usual;
        // On another sender's page, other texts stand beside the label of a name.
        const pattern = isSupplier(field) ? literal(sender.text) : valuePatterns[label.shape];
        return { label: literal(label.text), side: label.side, value: pattern };
      });
  return [
    ...own.flatMap((example) => {
      const rules = learned(example);
      return rules.length ? rules : usual;
    }),
    ...usual,
    ...others.flatMap(learned).filter(({ phrase }) => !phrase),
  ];
}

/** Matches the label's letters, digits and "#" at the start of a phrase, whatever stands between them. */
function literal(label: string): RegExp {
  const letters = label.match(/[\p{L}\d#]/gu) ?? ["(?!)"];
  return new RegExp(`^${letters.join("[^\\p{L}\\d]*")}(?![\\p{L}\\d])`, "iu");
}

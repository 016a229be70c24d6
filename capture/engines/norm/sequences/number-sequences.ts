/** Amounts and floating-point numbers, as each group of countries writes them. */
import { findCultures, toLocale } from "../culture.ts";
import { currencyCodes } from "../money/currencies.ts";
import {
  type Action,
  type NormSequenceSetup,
  ReplaceRegExActionSetup,
  ReplaceStringActionSetup,
  ReplaceTypographyActionSetup,
  regExActions,
} from "./actions.ts";

/** Groups 1 write the decimals after a point, groups 2 after a comma, and groups 3 write whole amounts. */
export type CountryGroup = `Group${`${1 | 2}${"a" | "b" | "c" | "d"}` | "3a" | "3b"}`;

/** What follows the leading digits of a number's whole part: a pattern with one capture for each group of digits. */
type Grouping = string;

interface Convention {
  groupings: Grouping[];
  /** Absent where amounts are whole. */
  decimalSign?: string;
  /** Whether a number without decimals is an amount. */
  hasWholeAmounts?: boolean;
}

const group = (separator: string, width: number | string = 3): Grouping =>
  String.raw`${separator}(\d{${width}})`;

/** Up to trillions, the longest first, so that no rule takes the end of a longer number. */
const repeated = (separator: string, width?: number): Grouping[] =>
  [4, 3, 2, 1].map((count) => group(separator, width).repeat(count));

const indian = (width: number | string): Grouping[] =>
  [3, 2, 1, 0].map((count) => group(",", width).repeat(count) + group(","));

const point = "\\.";

const amountConventions: Record<CountryGroup, Convention> = {
  Group1a: { groupings: repeated(","), decimalSign: point },
  Group1b: { groupings: indian("2,3"), decimalSign: point, hasWholeAmounts: true },
  Group1c: { groupings: repeated(",", 4), decimalSign: point },
  Group1d: { groupings: repeated(" "), decimalSign: point },
  Group2a: { groupings: repeated(point), decimalSign: "," },
  Group2b: { groupings: repeated(" "), decimalSign: "," },
  Group2c: { groupings: repeated("٬"), decimalSign: "[٫,]" },
  Group2d: { groupings: [...repeated(" "), group(",") + group(point), ...repeated(point)], decimalSign: "," },
  Group3a: { groupings: repeated(","), hasWholeAmounts: true },
  Group3b: { groupings: repeated(point), hasWholeAmounts: true },
};

const floatingConventions: Partial<Record<CountryGroup, Convention>> = {
  Group1b: { groupings: indian(2), decimalSign: point },
  Group2c: { groupings: repeated("[,٬]"), decimalSign: "[٫,]" },
};

/** Regions whose currencies have no fractions in use. */
const wholeAmountRegions: Record<string, CountryGroup | undefined> = {
  JP: "Group3a",
  KR: "Group3a",
  CL: "Group3b",
  IS: "Group3b",
  PY: "Group3b",
  VN: "Group3b",
};

export function getCountryGroupFromLocale(name: string | undefined): CountryGroup {
  const locale = toLocale(name);
  const [culture] = findCultures([name]);
  if (!locale || !culture) return "Group1a";
  const wholeAmounts = wholeAmountRegions[locale.maximize().region ?? ""];
  if (wholeAmounts) return wholeAmounts;
  const { decimalSeparator, groupSeparator } = culture;
  const parts = new Intl.NumberFormat(locale, { style: "currency", currency: "EUR" }).formatToParts(
    10_000_000,
  );
  const separators = parts.filter(({ type }) => type === "group").map(({ value }) => value);
  const amountDecimal = parts.find(({ type }) => type === "decimal")?.value ?? decimalSeparator;
  if (amountDecimal === "٫") return "Group2c";
  if (amountDecimal === ".")
    return separators.length > 2 ? "Group1b" : groupSeparator === " " ? "Group1d" : "Group1a";
  if (groupSeparator === ".") return "Group2a";
  return separators[0] === "." ? "Group2d" : "Group2b";
}

/** One rule for each grouping and for none. `ending` is the pattern of the decimals, or the decimals that a whole number gets. */
function buildRules(groupings: Grouping[], ending: { decimals: string } | { suffix: string }): Action[] {
  return [...groupings, ""].map((grouping) => {
    const count = grouping.split("(").length;
    const whole = Array.from({ length: count }, (_, index) => `$${index + 2}`).join("");
    const [pattern, template] =
      "decimals" in ending ? [ending.decimals, `.$${count + 2}`] : ["", ending.suffix];
    // Without decimals, "0,125" and "1234,567" have no thousands, but another country's decimal sign.
    const isWhole = grouping !== "" && "suffix" in ending;
    const leading = isWhole ? String.raw`(?!0)\d{1,${grouping.includes("{4}") ? 4 : 3}}` : String.raw`\d+`;
    return ReplaceRegExActionSetup(
      String.raw`(^|\s)(-?${leading})${grouping}${pattern}(?=$|\s)`,
      whole + template,
    );
  });
}

const currencySign = "[$¢-¥฿₠-₿￥円元]";
const currencyCode = `(?:${currencyCodes.join("|")})`;

/** Writes "(12.50)", "12.50-" and "12.50 CR" as "-12.50". India's "Cr" are ten millions. */
function signReplacements({ groupings, decimalSign, hasWholeAmounts }: Convention): Action[] {
  const decimals = decimalSign ? String.raw`${decimalSign}\d{1,5}` : "";
  const groups = groupings.map((grouping) => grouping.replaceAll("(", "(?:")).join("|");
  const number = String.raw`\d+(?:${groups})?${decimals && hasWholeAmounts ? `(?:${decimals})?` : decimals}`;
  const currency = `(?:[A-Z]{0,3}${currencySign}|${currencyCode})`;
  return regExActions(
    [String.raw`\(((?:${currency} ?)?${number}(?: ?${currency})?)\)`, "-$1"],
    [String.raw`(?<![\d.,-])(${number})(?:-| ?CR)(?=\s|$)`, "-$1"],
  );
}

/** Sets a number free of the currency signs and punctuation that touch it. */
const amountReplacements = (convention: Convention) => [
  ReplaceTypographyActionSetup,
  ...regExActions([/(?<=\d)['’](?=\d{3})/, ""]),
  ...signReplacements(convention),
  ...regExActions(
    // Zero has no sign.
    [/(?<!\S)-(?=0[.,]0+(?!\d))/, ""],
    // A minus before the currency belongs to the number.
    [String.raw`(?<=(?:^|\s)-)(?:[A-Z]{0,3}${currencySign}|${currencyCode}|kr\.?) ?(?=\d)`, ""],
    [String.raw`${currencySign}(?=-?\d)|(?<=\d)${currencySign}|(?<=${currencyCode})(?=-\d)`, " "],
    [/(?<=\d)[.,;:)*|](?=\s|$)|(?<!\d)[(:*|](?=-?\d)/, " "],
  ),
];

export function AmountNormSequenceSetup(countryGroup: CountryGroup): NormSequenceSetup {
  const convention = amountConventions[countryGroup];
  const { groupings, decimalSign, hasWholeAmounts } = convention;
  const locateActions = [
    ...(decimalSign ? buildRules(groupings, { decimals: String.raw`${decimalSign}(\d{1,5})` }) : []),
    ...(hasWholeAmounts ? buildRules(groupings, { suffix: ".00" }) : []),
  ];
  const dashAsDecimals = !decimalSign ? "$1" : decimalSign === point ? "$1.00" : "$1,00";
  const normalForm = ReplaceRegExActionSetup(/(?<!\d[.,]?)(-?([1-9]\d*|0)\.\d{2})([^.%0-9]|$)/, "$1");
  return {
    replacementActions: [
      ...amountReplacements(convention),
      ReplaceRegExActionSetup(/(\d)[,.:]--?/, dashAsDecimals),
    ],
    // In a text that is one value, "1 250,50 дин" has thousands in every country; in a line it may be two numbers.
    normActions: [
      ...(decimalSign ? buildRules(repeated(" "), { decimals: String.raw`${decimalSign}(\d{1,5})` }) : []),
      ...locateActions,
      normalForm,
    ],
    locateActions,
  };
}

/** Letters that OCR reads in place of digits. */
const misreadDigits = Object.entries({ ß: "8", O: "0", o: "0", l: "1", S: "5", "'": "", "’": "" }).map(
  ([letter, digit]) => ReplaceStringActionSetup(letter, digit),
);

export function FloatingNormSequenceSetup(countryGroup: CountryGroup): NormSequenceSetup {
  const { groupings, decimalSign } = floatingConventions[countryGroup] ?? amountConventions[countryGroup];
  const toActions = (groupings: Grouping[]) => [
    ...buildRules(groupings, { decimals: String.raw`${decimalSign}(\d+)` }),
    ...buildRules(groupings, { suffix: "" }),
  ];
  return {
    replacementActions: [ReplaceTypographyActionSetup, ...misreadDigits],
    // In a text that is one value, "1 234,5" is one number in every country; in a line it may be two.
    normActions: toActions([...repeated(" "), ...groupings]),
    locateActions: toActions(groupings),
    // Letters alone are never a number.
    accepts: (_value, source) => /\p{Nd}/u.test(source),
  };
}

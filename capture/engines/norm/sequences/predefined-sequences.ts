/** The sequences by name, and the internal norm ids that select them. */
import { commonTranslations, translate } from "../money/currencies.ts";
import {
  type Action,
  type NormSequenceSetup,
  PhraseActionSetup,
  ReplaceRegExActionSetup,
  ReplaceStringActionSetup,
  ReplaceToUpperActionSetup,
  regExActions,
} from "./actions.ts";
import { DateNormSequenceSetup } from "./date-sequences.ts";
import { AmountNormSequenceSetup, type CountryGroup, FloatingNormSequenceSetup } from "./number-sequences.ts";

export interface NormSequence {
  /** Such as "German Date". */
  name: string;
  /** Such as "tcNormIdGermanDate". */
  id: string;
  build(locales: readonly string[]): NormSequenceSetup;
}

/** The languages that have a date sequence of their own, by the first two letters of a locale. */
export const dateLanguages: Record<string, string | undefined> = {
  cs: "Czech",
  da: "Danish",
  de: "German",
  en: "English",
  es: "Spanish",
  fi: "Finnish",
  fr: "French",
  it: "Italian",
  ja: "Japanese",
  nl: "Dutch",
  no: "Norwegian",
  pl: "Polish",
  pt: "Portuguese",
  ro: "Romanian",
  sv: "Swedish",
  vi: "Vietnam",
};

const fractionGroups = ["1a", "1b", "1c", "1d", "2a", "2b", "2c", "2d"] as const;
const upperCase = [ReplaceStringActionSetup("ß", "SS"), ReplaceToUpperActionSetup];

const customActions: Action[] = [];

/** One pattern for the whole page: every user of the custom sequence sees the last one. */
export const CustomTesselCaptureSequenceSetup = {
  replacementActions: [],
  normActions: customActions,

  /** False for a pattern that is no regular expression; the sequence then recognizes nothing. */
  buildNormAction(pattern: string, replace: string): boolean {
    customActions.length = 0;
    try {
      return customActions.push(ReplaceRegExActionSetup(pattern, replace)) > 0;
    } catch {
      return false;
    }
  },
};

function CurrenciesNormSequenceSetup(locales: readonly string[]): NormSequenceSetup {
  return {
    replacementActions: [
      // "KR87654321" is a reference number, not an amount in crowns.
      ReplaceRegExActionSetup(/\b[A-Za-z]+\d{6,}\b(?![.,]\d)/, " "),
      ...["(", ")", "[", "]", ".-", ".", ",", "'"].map((text) => ReplaceStringActionSetup(text, "")),
      ReplaceRegExActionSetup(/-?\d*([€$£￥¥元])\d*/, "$1"),
      ...upperCase,
    ],
    normActions: [
      PhraseActionSetup(
        commonTranslations.map((pair) => ({ phrase: pair.From, value: translate(pair, locales) })),
      ),
    ],
    // "try" and "Ron" are words; only in capitals are they codes. "ft" is a length, "Ft" the forint.
    accepts: (code, source) => source === code || (source.toUpperCase() !== code && source !== "ft"),
  };
}

const simple =
  (replacementActions: Action[], pattern: RegExp, template = "$1") =>
  (): NormSequenceSetup => ({
    replacementActions,
    normActions: regExActions([pattern, template]),
  });

const sequence = (name: string, id: string, build: NormSequence["build"]): NormSequence => ({
  name,
  id: `tcNormId${id}`,
  build,
});

const amounts = (group: CountryGroup) => () => AmountNormSequenceSetup(group);
const floats = (group: CountryGroup) => () => FloatingNormSequenceSetup(group);

const sequences: NormSequence[] = [
  sequence("Amount", "Amount", amounts("Group1a")),
  sequence("JapaneseAmount", "JapaneseAmount", amounts("Group3a")),
  sequence("Floating", "Floating", floats("Group1a")),
  ...[...fractionGroups, "3a" as const, "3b" as const].map((group) =>
    sequence(`AmountGroup${group}`, `AmountGroup${group}`, amounts(`Group${group}`)),
  ),
  ...fractionGroups.map((group) =>
    sequence(`FloatingGroup${group}`, `FloatingGroup${group}`, floats(`Group${group}`)),
  ),

  sequence("US Date", "UsDate", (locales) => DateNormSequenceSetup("en-US", locales, true)),
  sequence("AsianDate", "AsianDate", (locales) => DateNormSequenceSetup("zh", locales)),
  ...Object.entries(dateLanguages).map(([code, language]) =>
    sequence(code === "ja" ? "JapaneseDate" : `${language} Date`, `${language}Date`, (locales) =>
      DateNormSequenceSetup(code, locales),
    ),
  ),

  sequence("Currencies", "Currencies", CurrenciesNormSequenceSetup),
  sequence("Integer", "Integer", simple([], /(\d+)/)),
  sequence(
    "Percent",
    "Percent",
    simple(regExActions([/(?<=\d),(?=\d+ ?%)/, "."]), /(?<!\d[.,]?)(-?\d+(?:\.\d+)?) ?%/),
  ),
  sequence(
    "US Phone Number",
    "UsPhoneNumber",
    simple(
      [ReplaceStringActionSetup(" ", ""), ReplaceRegExActionSetup(/(\d{3})-(\d{3}-\d{4})/, "($1)$2")],
      /(\(\d{3}\)\d{3}-\d{4})/,
    ),
  ),
  sequence("E-Mail Address", "EmailAddress", simple(upperCase, /([A-Z0-9._%+-]+@[A-Z0-9.-]+\.[A-Z]{2,})/)),
  sequence(
    "WebSite (URL)",
    "Url",
    simple([], /(((HTTPS?|https?):\/\/)?((WWW)|(www))\.[A-Za-z0-9.-]+\.[A-Za-z]{2,})/),
  ),
  sequence("CustomTC", "CustomTc", () => CustomTesselCaptureSequenceSetup),
];

export const normSequenceNames = sequences.map(({ name }) => name);

export function getNormSequence(internalId: string): NormSequence | undefined {
  // Countries with whole amounts write other numbers as group 1a does.
  const id = internalId === "tcNormIdFloatingGroup3a" ? "tcNormIdFloatingGroup1a" : internalId;
  return sequences.find((candidate) => candidate.id === id);
}

const setups = new Map<string, NormSequenceSetup>();

/** Built on first use. */
export function getPredefinedNormSequenceSetup(
  { id, build }: NormSequence,
  locales: readonly string[],
): NormSequenceSetup {
  const key = [id, ...locales].join(" ");
  const setup = setups.get(key) ?? build(locales);
  setups.set(key, setup);
  return setup;
}

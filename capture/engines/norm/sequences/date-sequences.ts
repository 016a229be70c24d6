/** Dates in a line of text. The replacements bring every language into one form, in which a month's name is "MMM" and its number. */
import { findCultures } from "../culture.ts";
import { isRealDate } from "../dates/calendar.ts";
import { ordinalSuffix } from "../dates/date-text.ts";
import {
  type Action,
  type NormSequenceSetup,
  PhraseActionSetup,
  ReplaceJapaneseEraActionSetup,
  ReplaceRegExActionSetup,
  ReplaceToUpperActionSetup,
  ReplaceTypographyActionSetup,
  regExActions,
} from "./actions.ts";

type Rule = [pattern: string, day: string, month: string, year: string];

const namedMonth = String.raw`([012]\d|30|31)[. ]{1,2}MMM(\d{2})[. ]{1,2}`;
const monthFirst = String.raw`MMM(\d{2})[., ]{1,2}(\d{2})[., ]{1,2}`;

const yearFirst: Rule = [String.raw`(\d{4}) MMM(\d{2}) (\d{2})`, "$3", "$2", "$1"];

/** In "2 March 15, 2020" the 15 is the day. */
const noYearFollows = String.raw`(?!, ?\d{4}| (?:19|20)\d\d(?![.,]?\d))`;

/**
 * The rules in order. `usFormat` reads two leading numbers as month and day, and `isYearFirst` reads three numbers
 * of two digits as year, month and day. Years 00 to 39 are this century's.
 */
function getRules(usFormat: boolean, isYearFirst: boolean): Rule[] {
  const [day, month] = usFormat ? ["$2", "$1"] : ["$1", "$2"];
  const withShortYear = (year: string, century: string): Rule =>
    isYearFirst
      ? [String.raw`(${year})\.(\d{2})\.(\d{2})`, "$3", "$2", `${century}$1`]
      : [String.raw`(\d{2})\.(\d{2})\.(${year})`, day, month, `${century}$3`];
  return [
    [String.raw`${namedMonth}(\d{4})`, "$1", "$2", "$3"],
    [String.raw`(\d{4})\.(\d{2})\.(\d{2})`, "$3", "$2", "$1"],
    [String.raw`(\d{2})\.(\d{2})\.(\d{4})`, day, month, "$3"],
    [String.raw`${namedMonth}([4-9]\d)${noYearFollows}`, "$1", "$2", "19$3"],
    [String.raw`${namedMonth}([0-3]\d)${noYearFollows}`, "$1", "$2", "20$3"],
    [String.raw`${monthFirst}(\d{4})`, "$2", "$1", "$3"],
    ...(isYearFirst ? [yearFirst] : []),
    [String.raw`${monthFirst}([0-3]\d)`, "$2", "$1", "20$3"],
    [String.raw`${monthFirst}([4-9]\d)`, "$2", "$1", "19$3"],
    // A month without a day, unless a number that is no day stands before it.
    [String.raw`(?<!(?<![\d.])\d\d )MMM(\d{2})[. ]{1,2}(\d{4})`, "01", "$1", "$2"],
    withShortYear("[4-9]\\d", "19"),
    withShortYear("[0-3]\\d", "20"),
  ];
}

const toCommonForm = regExActions(
  [ordinalSuffix, ""],
  [/(\d{4}) ?[年년] ?(\d{1,2}) ?[月월] ?(\d{1,2}) ?[日일]/, "$1.$2.$3"],
  [/(?<![\d.,/])(\d{1,4})([./-]) ?(\d{1,2})\2 ?(\d{1,4})(?!\d)/, "$1.$3.$4"],
  // What stands between the day and the month's name, and between that and the next number.
  [/(?<=\d)[ ./-]{0,3}(?:DE |OF )?(?=MMM\d\d)/, " "],
  [/(?<=MMM\d\d)[ .,/-]{0,3}(?:DEL? |N[AĂ]M )?(?=\d)/, " "],
  // Days and months of one digit.
  [/(?<![\d.])\d(?=\.\d{1,2}\.\d\d| MMM)/, "0$0"],
  [/(?<=\d\d\.)\d(?=\.\d)/, "0$0"],
  [/(?<=\d{4}\.\d\d\.|MMM\d\d )\d(?!\d)/, "0$0"],
);

/** Knows the month names of `language`, of the caller's locales and of English. */
export function DateNormSequenceSetup(
  language: string,
  locales: readonly string[],
  usFormat = false,
): NormSequenceSetup {
  const cultures = findCultures(["en-GB", "en-US", ...locales.toReversed(), language]);
  const months = cultures.flatMap((culture) => [...culture.months]);
  // The English sequence also serves the languages that have none of their own.
  const own = findCultures(locales).find((culture) => language === "en" || culture.language === language);
  const isYearFirst = own?.order === "YMD";
  const monthNames = months.map(([phrase, month]) => ({
    phrase,
    value: `MMM${String(month).padStart(2, "0")}`,
  }));
  // A date is no piece of a longer number, version, address or time.
  const toAction = ([pattern, day, month, year]: Rule): Action =>
    ReplaceRegExActionSetup(
      String.raw`(?<!\d[.,]?)${pattern}(?![.,:]?\d)`,
      usFormat ? `${month}/${day}/${year}` : `${day}.${month}.${year}`,
    );
  return {
    replacementActions: [
      ReplaceTypographyActionSetup,
      ReplaceToUpperActionSetup,
      ReplaceJapaneseEraActionSetup,
      PhraseActionSetup(monthNames),
      ...toCommonForm,
      // A day of one digit after a short year.
      ...(isYearFirst ? regExActions([/(?<=\d\d\.\d\d\.)\d(?!\d)/, "0$0"]) : []),
    ],
    normActions: getRules(usFormat, isYearFirst).map(toAction),
    accepts: (value) => isValidDate(value, usFormat),
  };
}

/** For MM/dd/yyyy or dd.MM.yyyy: a day of the real calendar, whose year isn't between 100 and 1500. */
function isValidDate(value: string, usFormat: boolean): boolean {
  const [, first = 0, second = 0, year = 0] =
    (usFormat ? /(\d\d)\/(\d\d)\/(\d{4})/ : /(\d\d)\.(\d\d)\.(\d{4})/).exec(value)?.map(Number) ?? [];
  const [day, month] = usFormat ? [second, first] : [first, second];
  return isRealDate({ year, month, day }) && (year <= 100 || year >= 1500);
}

import { cleanUpText, findPartValueByType, memoize } from "#base/intl";

/**
 * The letters of a name, whatever dots and blanks stand between them: people write "μμ" for "μ.μ.". Colombia's "m." for noon
 * is also a part of "a. m.".
 */
const patternOf = (name: string): string[] => {
  const letters = cleanUpText(name)
    .toLowerCase()
    .match(/[\p{L}\p{M}]/gu);
  return letters && !/^[ap]?m$/.test(letters.join("")) ? [letters.join("[ .'’-]*")] : [];
};

/** What a locale calls the time around each hour of the day: "PM" or "in the evening". */
const namesOf = memoize((locale: string) => {
  const formats = ([undefined, "long", "short"] as const).map(
    (dayPeriod) => new Intl.DateTimeFormat(locale || undefined, { hour: "numeric", hour12: true, dayPeriod }),
  );
  return Array.from({ length: 24 }, (_, hour) => {
    const names = formats.flatMap((format) =>
      patternOf(findPartValueByType(format.formatToParts(new Date(2027, 0, 1, hour)), "dayPeriod") ?? ""),
    );
    // Chinese has no blanks between words.
    const letter = "[^\\P{L}\\p{Script=Han}]";
    return new RegExp(`(?<!${letter})(?:${names.join("|") || "(?!)"})(?!${letter})`, "u");
  });
});

/** "AM" and "PM" count only right beside the time, as "3 h 27 min p. m.", since "am" is a German word, too. */
const english = /(?<!\p{L})([ap])[. ]*m[. ]*\||\|[\s\d:.,hmins]*([ap])[. ]*(?:m(?!\p{L})|$)/u;

/** The half of the day that the words before and after a time name, in the locale's language or in English. */
export function halfOfDay(
  hour: number,
  before: string,
  after: string,
  locale: string,
): "am" | "pm" | undefined {
  const words = cleanUpText(`${before}|${after}`).toLowerCase();
  if (!/\p{L}/u.test(words)) return undefined;
  const named = namesOf(locale).flatMap((name, one) => (name.test(words) ? one : []));
  // "At night" can be either: at 11 it is the evening, at 3 the morning.
  const nearest = named.find((one) => one % 12 === hour % 12) ?? named.at(-1);
  if (nearest !== undefined) return nearest < 12 ? "am" : "pm";
  const [, first, letter = first] = english.exec(words) ?? [];
  return letter ? (letter === "p" ? "pm" : "am") : undefined;
}

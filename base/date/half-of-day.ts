import { cleanUpText, findPartValueByType, memoize } from "#base/intl";

/** Letters that follow each other, whatever dots and blanks stand between them: people write "pm" for "p. m.". */
const patternOf = (name: string): string[] => {
  const letters = cleanUpText(name)
    .toLowerCase()
    .match(/[\p{L}\p{M}]/gu);
  return letters ? [letters.join("[^\\p{L}\\p{M}\\d]*")] : [];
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

/** The half of the day that the words beside an hour name, in the locale's language or in English. */
export function halfOfDay(hour: number, beside: string, locale: string): "am" | "pm" | undefined {
  const words = cleanUpText(beside).toLowerCase();
  if (!/\p{L}/u.test(words)) return undefined;
  const named = namesOf(locale).flatMap((name, one) => (name.test(words) ? one : []));
  // "At night" can be either: at 11 it is the evening, at 3 the morning.
  const nearest = named.find((one) => one % 12 === hour % 12) ?? named.at(-1);
  if (nearest !== undefined) return nearest < 12 ? "am" : "pm";
  const english = /(?<!\p{L})([ap])[. ]*(?:m(?!\p{L})|$)/u.exec(words);
  return english ? (english[1] === "p" ? "pm" : "am") : undefined;
}

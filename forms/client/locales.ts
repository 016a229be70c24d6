/** The locales of a client, and the rule by which any locale finds a supported one. */
import { getMember, isNonEmptyString, isValidObject } from "#forms/definition";

export interface LocaleDefinition {
  supportedLocales: string[];
  defaultLocale: string;
  currentLocale: string;
  /** Other locales to supported ones. */
  localeMap: Record<string, string>;
  /** The folder whose subfolder `locales` has the string files of the designer and the controls. Default: that of the scripts. */
  localizationFolder: string;
}

/** Returns a copy of a valid map, and throws for the first fault of any other. */
export function readLocaleMap(map: unknown, supportedLocales: readonly string[]): Record<string, string> {
  const invalid = (reason: string) => new Error(`Invalid locale map - ${reason}`);
  if (!isValidObject(map)) throw invalid("the map must be an object");
  const entries = Object.entries(map).map(([from, to]) => {
    if (from === "") throw invalid("locale mapped from must be a non-empty string");
    if (supportedLocales.includes(from))
      throw invalid("locale mapped from must not be in the list of supported locales");
    if (!isNonEmptyString(to)) throw invalid("locale mapped to must be a non-empty string");
    if (!supportedLocales.includes(to))
      throw invalid("locale mapped to must be in the list of supported locales");
    return [from, to];
  });
  return Object.fromEntries(entries);
}

/** The locale itself, its language, or the first supported locale of that language; each also through the map. */
export function findSupportedLocale(
  { supportedLocales, localeMap }: LocaleDefinition,
  locale: string,
): string | undefined {
  const resolve = (candidate: string) =>
    supportedLocales.includes(candidate)
      ? candidate
      : (getMember(localeMap, candidate) as string | undefined);
  const language = languageOf(locale);
  return (
    resolve(locale) ??
    resolve(language) ??
    supportedLocales.find((supported) => languageOf(supported) === language)
  );
}

const languageOf = (locale: string): string => /^[^-]+/.exec(locale)?.[0] ?? locale;

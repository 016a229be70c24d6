/** The strings, dates and numbers of the page's form locale. */
import * as culture from "#base/culture";
import { StringLocalizer } from "#base/strings";
import type { SystemConfig } from "#forms/protocol";
import english from "#locales/ui-runtime.en.json";
import { singleton, writeSharedState } from "./shared-state.ts";

/**
 * Derived from the English file, so a key that is added or removed there changes what the type
 * checker accepts.
 */
export type RuntimeStrings = typeof english;

class RuntimeLocalizer extends StringLocalizer<RuntimeStrings> {
  constructor() {
    super("ui-runtime", english, (strings) => writeSharedState("localeData", strings));
  }
}

export const RuntimeStringLocalizer = singleton(RuntimeLocalizer);

class DateLocalization {
  static readonly addUTCOffset = culture.addUTCOffset;

  systemConfig: SystemConfig = {};

  /** The formatting locale: a host that lists the locales it supports maps the others to its default. */
  get locale(): string {
    // With "de-CH" current and listed with the fallback "de-DE", the result is "de-DE"; listed
    // without a fallback, it stays "de-CH". If only "fr-FR" is listed, the default locale is
    // taken, or "en-US" when there is none.
    const { currentLocale, defaultLocale, internationalization } = this.systemConfig;
    const locale = currentLocale || navigator.language;
    if (!internationalization) return locale;
    if (!Object.hasOwn(internationalization, locale)) return defaultLocale || "en-US";
    return internationalization[locale]?.fallbackLocale || locale;
  }

  getLocaleObject(): { localeObject: culture.DateLocaleInfo; locale: string } {
    return { localeObject: culture.setUpLocaleObject(this.locale), locale: this.locale };
  }

  getDateTimePlaceHolder(): string {
    return culture.getDateTimePlaceHolder(this.locale);
  }

  getDatePlaceHolder(): string {
    return culture.getDatePlaceHolder(this.locale);
  }

  /**
   * The default is evaluated at each call, so it follows a later change of `systemConfig`.
   */
  isMilitaryTime(locale = this.locale): boolean {
    return culture.isMilitaryTime(locale);
  }

  getDateFromString(text: unknown, withTime: boolean): culture.ParsedDate | undefined {
    return culture.getDateFromString(text, withTime, this.locale);
  }

  formatDate(date: Date, withTime: boolean): string {
    return culture.formatDate(date, withTime, this.locale);
  }
}

/**
 * `setPageLocale` assigns to the result of `new` without keeping it, which works only as long as
 * `new` yields the one shared instance.
 */
export const Qz5SingletonDateLocalizationHelper = singleton(DateLocalization);

class NumberLocalization {
  /**
   * Used by `formatValue` alone. The locale comes from `dates`, so whoever changes the
   * configuration has to set it on both objects.
   */
  systemConfig: SystemConfig = {};

  /**
   * Without an argument the numbers follow the page's dates; `OwnLocalization` passes its own.
   */
  constructor(private readonly dates = new Qz5SingletonDateLocalizationHelper()) {}

  get locale(): string {
    return this.dates.locale;
  }

  getLocaleObject(): { localeObject: culture.DateLocaleInfo; locale: string } {
    return this.dates.getLocaleObject();
  }

  getSeparator(locale: string, type: "group" | "decimal"): string {
    return culture.getSeparator(locale, type);
  }

  formatValue<T>(value: T, dataType: string): string | T {
    return culture.formatValue(value, dataType, this.locale, this.systemConfig);
  }

  normalizeAndFormatValue<T>(config: { dataType?: string }, value: T): number | string | T {
    return culture.normalizeAndFormatValue(config, value, this.locale);
  }

  normalizeNumber<T>(value: T): string | T {
    return culture.normalizeNumber(value, this.locale);
  }
}

export const Qz5SingletonNumberLocalizationHelper = singleton(NumberLocalization);

/**
 * Both locales are set before the strings are requested. Dates and numbers switch only after the
 * strings have arrived, so they keep the former configuration while the load runs, and also if it
 * fails.
 */
export async function setPageLocale(systemConfig: SystemConfig): Promise<void> {
  const strings = new RuntimeStringLocalizer();
  strings.setCurrentLocale(systemConfig.currentLocale);
  strings.setDefaultLocale(systemConfig.defaultLocale);
  await strings.getLocalisationFile();
  new Qz5SingletonDateLocalizationHelper().systemConfig = systemConfig;
  new Qz5SingletonNumberLocalizationHelper().systemConfig = systemConfig;
}

/** The locale of a form that doesn't share the page's. */
export class OwnLocalization {
  readonly dates = new DateLocalization();
  /**
   * Takes this form's dates, since the default would format its numbers in the page's locale.
   */
  readonly numbers = new NumberLocalization(this.dates);
  /** Absent until they are loaded. */
  strings: RuntimeStrings | undefined;

  constructor(systemConfig: SystemConfig) {
    this.dates.systemConfig = this.numbers.systemConfig = systemConfig;
  }

  /**
   * By default loads for the locale that `dates` resolves, so the host's fallback mapping applies
   * to the texts too. Until the load succeeds, `strings` keeps its former value.
   */
  async loadStrings(locale = this.dates.locale): Promise<void> {
    const { defaultLocale } = this.dates.systemConfig;
    this.strings = await new RuntimeStringLocalizer().getAdhocLocalisationFile(locale, defaultLocale);
  }
}

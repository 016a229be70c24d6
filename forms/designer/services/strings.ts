/** The texts of the designer's own interface, and their locale. */
import { StringLocalizer } from "#base/strings";
import english from "#locales/ui-designer.en.json" with { type: "json" };
import type { DesignerElement } from "./designer-element.ts";

export type DesignerStrings = typeof english;

/** English is built in, so every lookup has an answer before the first file arrives. */
export class StringLocalizationHelper extends StringLocalizer<DesignerStrings> {
  constructor() {
    super("ui-designer", english);
  }

  get currentLocale(): string {
    return this.getCurrentLocale() || "en";
  }

  setCurrentUserInterfaceLocale(locale: string): void {
    this.setCurrentLocale(locale);
  }

  setDefaultUserInterfaceLocale(locale: string | undefined): void {
    this.setDefaultLocale(locale);
  }
}

export class LocalizationService {
  readonly #strings: StringLocalizationHelper;
  readonly #designer: DesignerElement | undefined;
  #locale = "en";

  constructor(strings: StringLocalizationHelper, designer: DesignerElement | undefined) {
    this.#strings = strings;
    this.#designer = designer;
  }

  getUserInterfaceLocale(): string {
    return this.#locale;
  }

  /** Resolves when the designer shows the locale's texts, or a later call has taken over. */
  async setUserInterfaceLocale(locale: string | undefined): Promise<void> {
    const strings = this.#strings;
    if (!locale || locale === strings.currentLocale) return;
    strings.setCurrentUserInterfaceLocale(locale);
    const isLoaded = await strings.getLocalisationFile();
    if (locale !== strings.currentLocale) return;
    if (!isLoaded) strings.resetToBuiltInStrings();
    this.#locale = locale;
    if (this.#designer?.isConnected) await this.#designer.userInterfaceLocaleChanged(locale);
  }
}

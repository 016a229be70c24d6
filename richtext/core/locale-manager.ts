import { scriptFolder } from "#base/strings";

export type TextValues = Record<string, string | number>;

const availableLocales = "en cs da de es fi fr it ja ko nb nl pl pt sv tr zh-CN zh-TW".split(" ");

/** Translates the editor's texts. The key of a text is its English form. */
export class EditorLocaleManager {
  #currentLocale: string;
  /** The number of calls of `setLocale`, and of the one that the current locale comes from. */
  #lastCall = 0;
  #currentCall = 0;
  /** A locale whose file failed has an empty table, and isn't fetched again. */
  readonly #locales = new Map<string, Map<string, string>>();

  /** @param localisationFolder Empty for the page's own folder, or ending in "/". */
  constructor(
    private readonly fallbackLocale = "en",
    private readonly localisationFolder = scriptFolder,
  ) {
    this.#currentLocale = fallbackLocale;
  }

  static getLocaleLabel(locale: string): string {
    return locale.toUpperCase();
  }

  initialize(): Promise<void> {
    return this.loadLocale(this.#currentLocale);
  }

  /** Never rejects. */
  async loadLocale(locale: string): Promise<void> {
    try {
      this.#locales.set(locale, await this.#fetchTable(locale));
    } catch (error) {
      console.error(`Error loading locale "${locale}":`, error);
      if (!this.#locales.has(locale)) this.#locales.set(locale, new Map());
      if (!this.#locales.has(this.fallbackLocale)) await this.loadLocale(this.fallbackLocale);
    }
  }

  /** A locale without texts is refused. Of overlapping calls the last one that isn't refused counts. */
  async setLocale(locale: string): Promise<void> {
    const call = ++this.#lastCall;
    if (!this.#locales.has(locale)) await this.loadLocale(locale);
    if (!this.#locales.get(locale)?.size) {
      console.warn(`Locale "${locale}" is not loaded.`);
    } else if (call > this.#currentCall) {
      this.#currentLocale = locale;
      this.#currentCall = call;
    }
  }

  getCurrentLocale(): string {
    return this.#currentLocale;
  }

  getLoadedLocales(): string[] {
    return [...this.#locales.keys()];
  }

  getAvailableLocales(): string[] {
    return [...availableLocales];
  }

  isReady(): boolean {
    return this.#locales.has(this.#currentLocale);
  }

  translate(key: string, values: TextValues = {}): string {
    const [current, fallback] = [this.#currentLocale, this.fallbackLocale];
    if (!this.isReady()) {
      console.warn(`Locale "${current}" is not loaded yet. Returning key: "${key}"`);
      return key;
    }
    const text = this.#locales.get(current)?.get(key) || this.#locales.get(fallback)?.get(key);
    if (!text) {
      console.warn(
        `Translation key "${key}" not found in locale "${current}" and fallback locale "${fallback}"`,
      );
    }
    return fillPlaceholders(text || key, values);
  }

  async #fetchTable(locale: string): Promise<Map<string, string>> {
    const file = `ui-richtext-editor.${encodeURIComponent(locale)}.json`;
    const response = await fetch(`${this.localisationFolder}locales/${file}`);
    if (!response.ok)
      throw new Error(`Failed to load locale "${locale}": ${response.status} ${response.statusText}`);
    const entries = Object.entries<unknown>(await response.json());
    return new Map(entries.filter((entry): entry is [string, string] => typeof entry[1] === "string"));
  }
}

/** Replaces each `{{name}}` that has a value. */
export function fillPlaceholders(text: string, values: TextValues): string {
  return text.replace(/\{\{(\w+)\}\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  );
}

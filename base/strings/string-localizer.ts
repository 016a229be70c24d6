import { readRecord } from "#base/json";
import { scriptFolder } from "./script-folder.ts";

/** The content of a string file: groups of texts by key. A key may hold a group of its own. */
type StringGroups = Record<string, object>;

/** Loads `<folder>/locales/<name>.<locale>.json`. Texts that a file lacks come from the built-in strings. */
export class StringLocalizer<Strings extends StringGroups> {
  #currentLocale = "";
  #defaultLocale = "";
  #folder = scriptFolder;
  #strings: Strings;
  #latestLoad: Promise<Strings | undefined> | undefined;
  readonly #files = new Map<string, Promise<Strings | undefined>>();

  constructor(
    private readonly name: string,
    private readonly builtIn: Strings,
    private readonly onLoad?: (strings: Strings) => void,
  ) {
    this.#strings = builtIn;
  }

  getCurrentLocale(): string {
    return this.#currentLocale;
  }

  setCurrentLocale(locale: string | undefined): void {
    this.#currentLocale = locale ?? "";
  }

  setDefaultLocale(locale: string | undefined): void {
    this.#defaultLocale = locale ?? "";
  }

  /** Empty for the page's own folder. By default, that of the scripts. */
  setLocalisationFolder(folder = scriptFolder): void {
    this.#folder = folder;
  }

  getLocalisationFolder(): string {
    return this.#folder === "" ? "./" : this.#folder.replace(/\/?$/, "/");
  }

  getLocalisationsForControl<Group extends keyof Strings>(group: Group): Strings[Group] {
    return this.#strings[group];
  }

  /** Loads the current locale, else the default locale, else English. "de-CH" falls back to "de" first. */
  getLocalisationFile(): Promise<boolean> {
    return this.#loadFirstOf(withFallbacks(this.#currentLocale, this.#defaultLocale));
  }

  /** The strings of another locale, with the same fallbacks. The strings in use stay. */
  async getAdhocLocalisationFile(locale: string, fallback = ""): Promise<Strings> {
    return (await this.#readFirstOf(withFallbacks(locale, fallback))) ?? this.builtIn;
  }

  resetToBuiltInStrings(): void {
    this.#strings = this.builtIn;
  }

  /** True when the strings of this locale are now in use. */
  readLocalisationFile(locale: string): Promise<boolean> {
    return this.#loadFirstOf([locale]);
  }

  /** A load that a later one overtakes waits for that one, so that no caller goes on with outdated strings. */
  async #loadFirstOf(locales: string[]): Promise<boolean> {
    const own = this.#readFirstOf(locales);
    this.#latestLoad = own;
    let load: Promise<Strings | undefined>;
    let strings: Strings | undefined;
    do {
      load = this.#latestLoad;
      strings = await load;
    } while (load !== this.#latestLoad);
    if (!strings) return false;
    this.#strings = strings;
    this.onLoad?.(strings);
    return strings === (await own);
  }

  async #readFirstOf(locales: string[]): Promise<Strings | undefined> {
    // The locale becomes part of an address.
    for (const locale of new Set(locales.filter((tag) => /^[\w-]+$/.test(tag)))) {
      const strings = await this.#read(`${this.getLocalisationFolder()}locales/${this.name}.${locale}.json`);
      if (strings) return strings;
    }
    return undefined;
  }

  /** Loads of one file share a request. A failure isn't kept, so a later call tries again. */
  async #read(file: string): Promise<Strings | undefined> {
    const loading = this.#files.get(file) ?? this.#fetch(file);
    this.#files.set(file, loading);
    const strings = await loading;
    if (!strings) this.#files.delete(file);
    return strings;
  }

  async #fetch(file: string): Promise<Strings | undefined> {
    try {
      const response = await fetch(file);
      if (!response.ok) return undefined;
      const loaded = readRecord(await response.json());
      const groups = Object.keys({ ...this.builtIn, ...loaded });
      return Object.fromEntries(
        groups.map((group) => [group, { ...this.builtIn[group], ...readRecord(loaded[group]) }]),
      ) as Strings;
    } catch {
      console.error(`Error opening or reading ${file}`);
      return undefined;
    }
  }
}

function withFallbacks(...locales: string[]): string[] {
  return [...locales, "en"].flatMap((locale) => [locale, locale.replace(/[-_].*/, "")]);
}

import { isRecord } from "#base/json";
import zrlib from "#locales/zrlib.en.json";
import { serviceInjector, ZRConfig } from "./config.ts";
import { CultureResolver, queryParameter } from "./culture-resolver.ts";
import { LogService } from "./log-service.ts";

export interface LanguagePackOptions {
  culture?: string;
  /** Allows the texts in `ZRConfig.appResources`. */
  shouldLoadFromAppResources?: boolean;
}

type Texts = ReadonlyMap<string, string>;

/** Loaders of a pack's string files, by their paths, which end with ".<culture>.json". */
export type PackFiles = Record<string, () => Promise<object>>;

const libraryFiles = import.meta.glob<object>(["../../../locales/zrlib.*.json", "!**/*.en.json"], {
  import: "default",
});

/** Texts by keys such as "zrlib:toolbar.button.more". English is built in, and stands in for any missing text. */
export class LanguageService {
  readonly #english = new Map<string, Texts>([["zrlib", flatten(zrlib)]]);
  readonly #files = new Map<string, PackFiles>([["zrlib", libraryFiles]]);
  readonly #translations = new Map<string, Texts>();
  /** The latest `init` of each pack: an earlier one that ends later is dropped. */
  readonly #loads = new Map<string, unknown>();
  #culture = "en";

  /** The culture of the loaded texts. */
  get currentCulture(): string {
    return this.#culture;
  }

  /** Whether the language of the loaded texts is written from right to left. */
  get isRtl(): boolean {
    return /^(ar|he)\b/.test(this.#culture) || isSwitchedOn("rtltest");
  }

  /** Gives a pack its built-in English texts, flat or nested, and the files of its other languages. */
  register(pack: string, english: object, files: PackFiles = {}): void {
    this.#english.set(pack, flatten(english));
    this.#files.set(pack, files);
  }

  /** Loads the first of the user's languages that the pack offers. False when the pack has no texts at all. */
  async init(pack: string, options: LanguagePackOptions = {}): Promise<boolean> {
    const load = loadPack(pack, this.#files.get(pack) ?? {}, options);
    this.#loads.set(pack, load);
    const { culture, texts } = await load;
    if (this.#loads.get(pack) === load) {
      this.#translations.set(pack, texts);
      this.#culture = culture;
    }
    return texts.size > 0 || this.#english.has(pack);
  }

  /** The text with `args` in its numbered places; the key itself when there is no such text. */
  get(key: string, ...args: unknown[]): string {
    const [pack = "", name = ""] = key.split(":");
    const pattern = this.#translations.get(pack)?.get(name) ?? this.#english.get(pack)?.get(name) ?? key;
    const text = formatText(pattern, ...args);
    const padded = isSwitchedOn("padStrings") ? `[[[ ${text} ]]]` : text;
    return isSwitchedOn("rtltest") ? `\u05d0 ${padded} \u05d0` : padded;
  }
}

/** Fills the places {0}, {1} and so on. */
export function formatText(pattern: string, ...args: unknown[]): string {
  return pattern.replace(/\{(\d+)\}/g, (place, index) => String(args[Number(index)] ?? place));
}

function isSwitchedOn(name: "padStrings" | "rtltest"): boolean {
  return ZRConfig[name] ?? ["", "true", "1"].includes(queryParameter(name) ?? "false");
}

async function loadPack(
  pack: string,
  files: PackFiles,
  options: LanguagePackOptions,
): Promise<{ culture: string; texts: Texts }> {
  const resources = options.shouldLoadFromAppResources ? ZRConfig.appResources?.strings?.[pack] : undefined;
  for (const culture of new Set(CultureResolver.getBrowserLanguages(options.culture))) {
    const texts = flatten(resources?.[culture] ?? (await readPack(pack, files, culture)));
    if (texts.size > 0 || culture === "en") return { culture, texts };
  }
  return { culture: "en", texts: new Map() };
}

/** From the folder that the host names, else from the files that come with the pack. */
async function readPack(pack: string, files: PackFiles, culture: string): Promise<unknown> {
  const { langPackLocUrl, langPackDef } = ZRConfig;
  if (!langPackDef?.[pack]?.includes(culture)) return undefined;
  const name = `${pack}.${culture}.json`;
  try {
    if (!langPackLocUrl)
      return await Object.entries(files).find(([path]) => path.endsWith(`/${name}`))?.[1]();
    const response = await fetch(`${langPackLocUrl.replace(/\/$/, "")}/${name}`);
    return response.ok ? await response.json() : undefined;
  } catch {
    serviceInjector.get(LogService).error(`Could not read ${name}`, "LanguageService.init");
    return undefined;
  }
}

function flatten(texts: unknown, prefix = "", flat = new Map<string, string>()): Texts {
  for (const [key, value] of Object.entries(isRecord(texts) ? texts : {})) {
    if (typeof value === "string") flat.set(prefix + key, value);
    else flatten(value, `${prefix}${key}.`, flat);
  }
  return flat;
}

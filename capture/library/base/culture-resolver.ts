/** The languages whose packs exist only with a region. */
const packCultures = new Map([
  ["zh", "zh-CN"],
  ["ja", "ja-JP"],
  ["ko", "ko-KR"],
]);

let cachedCulture: string | undefined;

export const CultureResolver = {
  /** The address of the page or the worker; "" where there is neither. */
  get browserUrl(): string {
    return globalThis.location?.href ?? "";
  },

  get currentCulture(): string {
    cachedCulture ||= CultureResolver.getBrowserLanguages().find(Boolean) ?? "en-US";
    return cachedCulture;
  },

  /**
   * `preferred` or else the query parameter "culture", then the browser's languages, each followed by its
   * shorter forms. The first entry becomes the current culture.
   */
  getBrowserLanguages(preferred?: string): string[] {
    const first = preferred || queryParameter("culture");
    const cultures = [...(first === undefined ? [] : [first]), ...(globalThis.navigator?.languages ?? [])]
      .map((culture) => packCultures.get(culture) ?? culture)
      .flatMap(withShorterForms);
    cachedCulture = cultures[0];
    return cultures;
  },

  _resetLocale(): void {
    cachedCulture = undefined;
  },
};

/** A parameter of the page's address. */
export function queryParameter(name: string): string | undefined {
  const url = CultureResolver.browserUrl;
  return url ? (new URL(url).searchParams.get(name) ?? undefined) : undefined;
}

function withShorterForms(culture: string): string[] {
  const parts = culture.split("-");
  const lengths = parts.length === 3 ? [2, 1] : parts.length > 1 ? [1] : [];
  return [culture, ...lengths.map((length) => parts.slice(0, length).join("-"))];
}

/** The options that were fetched for rendered forms. They last as long as the page. */
import type { Option } from "#forms/protocol";

/** What one dictionary in one locale, or one source of users, has answered for one form. */
export class OptionCache {
  options: Option[] = [];
  /** The search texts, in lower case, that need no further request. */
  readonly searches = new Set<string>();

  has(value: unknown): boolean {
    return this.options.some((option) => String(option.value) === String(value));
  }

  add(options: readonly Option[]): void {
    this.options = removeDuplicates([...this.options, ...options]);
  }

  /** The options of which one of these members starts with `query`, which is in the lower case of `locale`. */
  filter(query: string, members: readonly string[], locale: string): Option[] {
    return this.options.filter((option) =>
      members.some((name) =>
        String(option[name] ?? "")
          .toLocaleLowerCase(locale)
          .startsWith(query),
      ),
    );
  }
}

/** By item id, then by key. Clients that render the same item share its caches. */
export class OptionCaches {
  readonly #items = new Map<string, Map<string, OptionCache>>();

  get(itemId: string, key: string): OptionCache {
    const caches = this.#items.get(itemId) ?? new Map<string, OptionCache>();
    const cache = caches.get(key) ?? new OptionCache();
    this.#items.set(itemId, caches.set(key, cache));
    return cache;
  }

  forgetSearches(itemId: string): void {
    for (const cache of this.#items.get(itemId)?.values() ?? []) cache.searches.clear();
  }
}

/** The first option of each value stays. 1 and "1" are the same value. */
export function removeDuplicates(options: readonly Option[]): Option[] {
  const seen = new Set<string>();
  return options.filter(({ value }) => !seen.has(String(value)) && seen.add(String(value)));
}

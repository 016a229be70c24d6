/** A list that the host page has set as a global, which saves a request. */
export function pageList(name: "libAppNamespaces" | "libAppGroups"): unknown[] | undefined {
  const list = (globalThis as unknown as Record<string, unknown>)[name];
  return Array.isArray(list) && list.length > 0 ? [...list] : undefined;
}

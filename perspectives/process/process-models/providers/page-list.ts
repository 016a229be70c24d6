/** A list that the page around the app has put there, and which saves asking a service. */
export function pageList(name: "libAppNamespaces" | "libAppGroups"): unknown[] | undefined {
  const list = (globalThis as unknown as Record<string, unknown>)[name];
  return Array.isArray(list) && list.length > 0 ? [...list] : undefined;
}

import { readRecord, readText } from "#base/json";
import { dataOr } from "#base/result";
import { readAllRows } from "#content/objects";
import { appContext, notify, pageList, useAppContext } from "#shell/context";

/** The namespaces that a model can belong to. Models know them by their names. */
export const loadModelNamespaces = async () =>
  toEntries(pageList("libAppNamespaces") ?? (await askService()));

/** Also keeps the list in `window.libAppNamespaces`, where it answers later requests until the tenant changes. */
export async function loadAndKeepNamespaces() {
  if (pageList("libAppNamespaces")) return loadModelNamespaces();
  const { baseUrl, tenantId } = appContext();
  Reflect.set(window, "libAppNamespaces", await askService());
  const stop = useAppContext.subscribe((now) => {
    if (now.baseUrl === baseUrl && now.tenantId === tenantId) return;
    Reflect.deleteProperty(window, "libAppNamespaces");
    stop();
  });
  return toEntries(pageList("libAppNamespaces") ?? []);
}

const toEntries = (namespaces: unknown[]) =>
  namespaces.map(readRecord).map(({ name, display_name }) => ({
    id: readText(name),
    name: readText(name),
    display_name: readText(display_name),
  }));

async function askService(): Promise<unknown[]> {
  const namespaces = await readAllRows("/cms/namespaces", readRecord);
  if (!namespaces.ok) notify("error", namespaces.reason);
  return dataOr(namespaces, []);
}

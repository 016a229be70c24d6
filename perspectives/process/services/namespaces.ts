import { readList, readRecord, readText } from "#base/json";
import { dataOr } from "#base/result";
import { pageList } from "#shell/context";
import { expectJson, request, serviceRequest } from "#shell/net";

/** The namespaces that a model can belong to. Models know them by their names. */
export async function loadNamespaces(): Promise<{ id: string; name: string; display_name: string }[]> {
  const namespaces = pageList("libAppNamespaces") ?? (await askService());
  return namespaces.map(readRecord).map(({ name, display_name }) => ({
    id: readText(name),
    name: readText(name),
    display_name: readText(display_name),
  }));
}

async function askService(): Promise<unknown[]> {
  const expected = expectJson(({ _embedded }) => readList(readRecord(_embedded).collection));
  return dataOr(
    await request(serviceRequest("get", "/cms/namespaces?page=1&items-per-page=1000"), expected),
    [],
  );
}

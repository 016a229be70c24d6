import { readRecord, readText } from "#base/json";
import type { Result } from "#base/result";
import { expectCollection } from "#content/objects";
import { request, serviceRequest } from "#shell/net";

/** A type of objects that can be searched. */
export interface TypeChoice {
  name: string;
  label: string;
  category: string;
}

const readType = (row: unknown): TypeChoice | null => {
  const { system_name, display_name, category } = readRecord(row);
  const name = readText(system_name);
  return name === "" ? null : { name, label: readText(display_name) || name, category: readText(category) };
};

export function loadTypeChoices(signal: AbortSignal): Promise<Result<TypeChoice[]>> {
  const path = "/cms/type-definitions?include-total=true&page=1&items-per-page=1000";
  return request(serviceRequest("get", path, { signal }), expectCollection(readType), { quiet: true });
}

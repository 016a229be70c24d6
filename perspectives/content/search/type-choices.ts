import { create } from "zustand";
import { readCollection, readRecord, readText } from "#content/objects";
import { request, serviceRequest } from "#shell/net";

/** A type of objects that can be searched. */
export interface TypeChoice {
  name: string;
  label: string;
  category: string;
}

export const useTypeChoices = create<{ types: readonly TypeChoice[] }>(() => ({ types: [] }));

const readType = (row: unknown): TypeChoice | null => {
  const { system_name, display_name, category } = readRecord(row);
  const name = readText(system_name);
  return name === "" ? null : { name, label: readText(display_name) || name, category: readText(category) };
};

export async function loadTypeChoices(): Promise<void> {
  const path = "/cms/type-definitions?include-total=true&page=1&items-per-page=1000";
  const answer = await request(serviceRequest("get", path));
  if (answer.message === undefined) useTypeChoices.setState({ types: readCollection(answer.data, readType) });
}

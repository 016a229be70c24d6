import { readRecord, readText } from "#base/json";
import type { Result } from "#base/result";
import { readAllRows } from "#content/objects";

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

export const loadTypeChoices = (signal: AbortSignal): Promise<Result<TypeChoice[]>> =>
  readAllRows("/cms/type-definitions", readType, signal);

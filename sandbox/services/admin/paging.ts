/*
 * Cuts one page out of a list by two query parameters, and answers malformed ones with status 400.
 */
import { type Call, HttpError } from "#sandbox/kernel";

const DEFAULT_SIZE = 100;

/** The part of a list that `page`, from 1, and `items-per-page` ask for. */
export function page<T>({ query }: Call, list: T[]): T[] {
  const number = read(query, "page", 1);
  const size = read(query, "items-per-page", DEFAULT_SIZE);
  // Page 2 of size 100 is slice(100, 200). A page past the end is empty.
  return list.slice((number - 1) * size, number * size);
}

function read(query: URLSearchParams, name: string, preset: number): number {
  const text = query.get(name);
  if (text === null) return preset;
  if (!/^[1-9]\d{0,9}$/.test(text)) {
    throw new HttpError(400, `${name} must be a positive number, not "${text}"`, {
      errorCode: "INVALID_PAGE",
    });
  }
  return Number(text);
}

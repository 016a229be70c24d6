import { type JsonRecord, readText } from "#base/json";
import { type Failure, failure, type Result, type Success, success } from "#base/result";
import { notify } from "#shell/context";
import { type ApiRequest, serviceRequest } from "./api-request.ts";
import { type ApiFailure, type ApiSuccess, isUnconfirmed, notifyFailure } from "./api-result.ts";
import type { Expected } from "./expected.ts";
import { type RequestOptions, request } from "./run-request.ts";

/** Looks for what a request has created; null if it isn't there. `sentAt` is by the page's clock, in milliseconds. */
type FindCreated<Data> = (sentAt: number) => Promise<Result<Data | null>>;

export interface Creation<Data> extends RequestOptions {
  request: ApiRequest;
  expected: Expected<Data>;
  find: FindCreated<Data>;
  /** Equal for attempts to create the same thing. By default, the address and the body. */
  key?: string;
  /** What the user has entered. By default, the body. */
  values?: unknown;
}

interface Attempt {
  values: string;
  find(): Promise<Result<unknown>>;
}

/** Attempts that the service has neither confirmed nor refused, by their keys. */
const unconfirmed = new Map<string, Attempt>();

/**
 * Posts something new without making it twice. If no confirmation arrives, it looks for the new entry at once, and
 * again before the request is repeated.
 */
export async function createOnce<Data>(
  creation: Creation<Data>,
): Promise<Success<Data> | ApiFailure | Failure> {
  const { expected, find, quiet, onProgress, progressKind } = creation;
  const values = JSON.stringify(creation.values ?? creation.request.data);
  const key = creation.key ?? `${creation.request.url} ${values}`;
  const fail = (reason: string) => {
    if (!quiet) notify("error", reason);
    return failure(reason);
  };

  const earlier = unconfirmed.get(key);
  if (earlier) {
    const found = await earlier.find();
    if (!found.ok) return fail(`It isn't known yet whether the earlier attempt succeeded. ${found.reason}`);
    unconfirmed.delete(key);
    if (found.data !== null) {
      if (earlier.values === values) return success(found.data as Data);
      return fail("The earlier attempt succeeded, with the values entered then.");
    }
  }

  const sentAt = Date.now();
  const result = await request(creation.request, expected, { quiet: true, onProgress, progressKind });
  if (result.ok) return result;
  if (isUnconfirmed(result)) {
    const found = await find(sentAt);
    if (found.ok && found.data !== null) return success(found.data);
    unconfirmed.set(key, { values, find: () => find(sentAt) });
  }
  if (!quiet) notifyFailure(result);
  return result;
}

/** Null unless the row is the new entry. `isRecent` tells whether a service time lies after the request was sent. */
export type ReadCreated<Data> = (row: JsonRecord, isRecent: (time: unknown) => boolean) => Data | null;

/** The Date header counts whole seconds. */
const clockResolution = 1_000;

/** Looks for a new entry in a list that would hold it. */
export const findInList = <Data>(
  path: string,
  rows: Expected<JsonRecord[]>,
  read: ReadCreated<Data>,
): FindCreated<Data> => findInRows(() => request(serviceRequest("get", path), rows, { quiet: true }), read);

/** The same for a list that isn't read with the app's token. */
export const findInRows =
  <Data>(
    loadRows: () => Promise<ApiSuccess<JsonRecord[]> | Failure>,
    read: ReadCreated<Data>,
  ): FindCreated<Data> =>
  async (sentAt) => {
    const result = await loadRows();
    if (!result.ok) return result;
    // The service's clock may differ from the page's.
    const clockOffset = Date.parse(result.headers.date ?? "") - Date.now() || 0;
    const isRecent = (time: unknown) => Date.parse(readText(time)) >= sentAt + clockOffset - clockResolution;
    return success(result.data.map((row) => read(row, isRecent)).find((entry) => entry !== null) ?? null);
  };

interface ListedCreation {
  request: ApiRequest;
  expected: Expected<JsonRecord>;
  /** A list that would hold the new entry, filtered by its name. */
  path: string;
  rows: Expected<JsonRecord[]>;
  /** The member that tells entries apart. */
  idKey?: string;
}

/** `createOnce` for entries without a creation time: the new one has an id that the list didn't hold before. */
export async function createListed({
  path,
  rows,
  idKey = "id",
  ...creation
}: ListedCreation): Promise<boolean> {
  const before = await request(serviceRequest("get", path), rows);
  if (!before.ok) return false;
  const known = new Set(before.data.map((row) => row[idKey]));
  const find = findInList(path, rows, (row) => (known.has(row[idKey]) ? null : row));
  return (await createOnce({ ...creation, key: `${creation.request.url} ${path}`, find })).ok;
}

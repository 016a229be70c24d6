import { type JsonRecord, readRecord, readText } from "#base/json";
import { dataOr, type Failure, failure, mapResult, type Result, type Success, success } from "#base/result";
import { isUser, notify } from "#shell/context";
import { type ApiRequest, serviceRequest } from "./api-request.ts";
import { type ApiFailure, isUnconfirmed, notifyFailure } from "./api-result.ts";
import { type Expected, expectConfirmation } from "./expected.ts";
import { type RequestOptions, request } from "./run-request.ts";
import { holdsValues } from "./sent-values.ts";
import { retry, tellsOf } from "./shown-failure.ts";

interface Sending<Data> extends RequestOptions {
  request: ApiRequest;
  expected: Expected<Data>;
  /** Equal for attempts to do the same thing. By default, the method, the address and the body. */
  key?: string;
  /** What the user has entered. By default, the body. */
  values?: unknown;
}

/** "unclear" if what is there may come from the request, or from somebody else; null if nothing is. */
type Found<Data> = { entry: Data } | "unclear" | null;

interface Attempt {
  values: string;
  find(): Promise<Result<Found<unknown>>>;
}

/** Attempts that the service has neither confirmed nor refused, by their keys. */
const unconfirmed = new Map<string, Attempt>();

const keyOf = ({
  request: { method, url, data },
  key,
  values = data,
}: Omit<Sending<unknown>, "expected">): string => key ?? `${method} ${url} ${JSON.stringify(values)}`;

/** Shows a failure, whose message ends with the next success of the same request. */
function report<Failed extends ApiFailure | Failure>(
  request: ApiRequest,
  failed: Failed,
  quiet = false,
): Failed {
  tellsOf(request);
  if (quiet) return failed;
  if ("status" in failed) notifyFailure(failed);
  else notify("error", failed.reason);
  return failed;
}

const unclear =
  "The service didn't confirm this. It may have been carried out, by you or by somebody else: look before you try again.";

/**
 * @param find looks for the outcome, at once or later, before the request is repeated; `sentAt` is by the page's clock, in
 * milliseconds
 */
async function sendOnce<Data>(
  sending: Sending<Data>,
  find: (sentAt: number, isLater: boolean) => Promise<Result<Found<Data>>>,
): Promise<Success<Data> | ApiFailure | Failure> {
  const { expected, quiet, onProgress, progressKind } = sending;
  const values = JSON.stringify(sending.values ?? sending.request.data);
  const key = keyOf(sending);
  const endFailure = retry(sending.request);
  const fail = (reason: string) => report(sending.request, failure(reason), quiet);
  const succeed = (entry: Data) => {
    endFailure();
    return success(entry);
  };

  const earlier = unconfirmed.get(key);
  if (earlier) {
    const found = await earlier.find();
    if (!found.ok && mayBeKnownSoon(found))
      return fail(`It isn't known yet whether the earlier attempt succeeded. ${found.reason}`);
    unconfirmed.delete(key);
    if (!found.ok || found.data === "unclear") return fail(unclear);
    if (found.data) {
      if (earlier.values === values) return succeed(found.data.entry as Data);
      return fail("The earlier attempt succeeded, with the values entered then.");
    }
  }

  const sentAt = Date.now();
  const result = await request(sending.request, expected, { quiet: true, onProgress, progressKind });
  if (result.ok) return result;
  if (isUnconfirmed(result)) {
    const found = dataOr(await find(sentAt, false), null);
    // The user has been told to look, so the next attempt is sent.
    if (found === "unclear") return fail(unclear);
    if (found) return succeed(found.entry);
    unconfirmed.set(key, { values, find: () => find(sentAt, true) });
  }
  return report(sending.request, result, quiet);
}

/** A service that refuses to tell the outcome may do so for ever, which mustn't keep the user from trying again. */
const mayBeKnownSoon = (lookup: Failure & { status?: number }): boolean =>
  lookup.status !== undefined && (lookup.status < 0 || lookup.status === 401);

export interface Change<Data> extends Sending<Data> {
  /** Looks whether that is so which the request brings about, whoever has done it; null if it isn't. */
  find(): Promise<Result<Data | null>>;
  /** Others may do it in another way, such as end a task with another outcome. What shows later may be theirs. */
  isOpenToOthers?: boolean;
}

/**
 * Sends a change of something that exists, and doesn't repeat it when only its answer was lost. What is new goes through
 * `createOnce`, which tells it from what others have made.
 */
export const changeOnce = <Data>({ find, isOpenToOthers, ...sending }: Change<Data>) =>
  sendOnce<Data>(sending, async (_sentAt, isLater) =>
    mapResult(await find(), (entry) => {
      if (entry === null) return null;
      return isLater && isOpenToOthers ? "unclear" : { entry };
    }),
  );

export interface Removal extends Omit<Sending<true>, "expected" | "values"> {
  expected?: Expected<true>;
  /** Looks in a list whether the entry is gone, whoever has removed it. */
  isGone?(): Promise<Result<boolean>>;
}

/**
 * Removes an entry. If the service doesn't know it (404), that is a success where `isGone` confirms it; without `isGone`, where
 * an earlier attempt may have removed it, since its answer was lost.
 */
export async function removeOnce({
  isGone,
  quiet,
  expected = expectConfirmation,
  ...sending
}: Removal): Promise<Success<true> | ApiFailure | Failure> {
  const isRepeated = unconfirmed.has(keyOf(sending));
  const endFailure = retry(sending.request);
  const find = async () => (isGone ? mapResult(await isGone(), (gone) => gone || null) : success(null));
  const answer = await changeOnce({ ...sending, expected, find, quiet: true });
  if (answer.ok) return answer;
  const isUnknown = "status" in answer && answer.status === 404;
  if (isUnknown && (isGone ? dataOr(await isGone(), false) : isRepeated)) {
    endFailure();
    return success(true);
  }
  return report(sending.request, answer, quiet);
}

/** Where a new entry shows, and what tells it from those of others. */
export interface Lookup<Data> {
  /** Reads the entries among which the new one would be. */
  load(): Promise<Result<JsonRecord[]> & { headers?: Record<string, string> }>;
  /** The member with the time at which an entry was made; null if the service tells none. */
  madeAt: string | null;
  /** The member with the person who has made it, in any form; null if the service tells none. */
  madeBy: string | null;
  /** What an entry must hold. By default the request's body. */
  sent?: JsonRecord;
  /** An entry with all that was sent, where the list leaves some out. */
  whole?(row: JsonRecord): Promise<Result<JsonRecord>>;
  /** Whether an entry has what nobody else can have given it, such as stored content. Only that counts then. */
  isProven?(row: JsonRecord): Promise<Result<boolean>>;
  /** Null for an entry of another kind. */
  read(row: JsonRecord): Data | null;
}

export interface Creation<Data> extends Sending<Data> {
  lookup: Lookup<Data>;
}

/**
 * Posts something new without making it twice. If no confirmation arrives, it looks for the new entry at once, and again
 * before the request is repeated. An entry counts as the new one only if the user has made it since, with all that was
 * sent; the user is told of one that may be it.
 */
export const createOnce = <Data>({ lookup, ...sending }: Creation<Data>) =>
  sendOnce(sending, (sentAt) => findCreated(lookup, readRecord(sending.request.data), sentAt));

/** Milliseconds. The Date header counts whole seconds. */
const clockResolution = 1_000;

/** Milliseconds by which an entry may seem older than it is: times can be rounded, and not every page sees that header. */
const maxDeviation = 60_000;

async function findCreated<Data>(
  lookup: Lookup<Data>,
  body: JsonRecord,
  sentAt: number,
): Promise<Result<Found<Data>>> {
  const { load, madeAt, madeBy, sent = body, whole, isProven, read } = lookup;
  const list = await load();
  if (!list.ok) return list;
  // The service's clock may differ from the page's.
  const clockOffset = Date.parse(list.headers?.date ?? "") - Date.now() || 0;
  const since = sentAt + clockOffset - clockResolution;
  let found: Found<Data> = null;
  for (const row of list.data) {
    const entry = read(row);
    const time = madeAt === null ? Number.NaN : Date.parse(readText(row[madeAt]));
    if (entry === null || time < since - maxDeviation) continue;
    const isOwn = madeBy === null || isUser(row[madeBy]);
    const isOld = time < since;
    let holdsAll = false;
    if (isProven) {
      const proven = await isProven(row);
      if (!proven.ok) return proven;
      if (proven.data) return success({ entry });
    } else if (isOwn !== false) {
      const complete = whole ? await whole(row) : success(row);
      if (!complete.ok) return complete;
      holdsAll = holdsValues(complete.data, sent);
      if (holdsAll && isOwn && !isOld) return success({ entry });
    }
    if (isOwn !== false && (holdsAll || !isOld)) found = "unclear";
  }
  return success(found);
}

/** Reads a list of the platform for a `Lookup`. */
export const loadList = (path: string, rows: Expected<JsonRecord[]>) => () =>
  request(serviceRequest("get", path), rows, { quiet: true });

interface ListedCreation {
  request: ApiRequest;
  expected: Expected<JsonRecord>;
  /** A list that would hold the new entry, filtered by its name. */
  path: string;
  rows: Expected<JsonRecord[]>;
  /** The member that tells entries apart. */
  idKey?: string;
  whole?: Lookup<JsonRecord>["whole"];
  /** That of the dialog. Once it has aborted, nothing is created. */
  signal?: AbortSignal;
}

/** `createOnce` for entries without a creation time: the new one has an id that the list didn't hold before. */
export async function createListed({
  path,
  rows,
  idKey = "id",
  whole,
  signal,
  ...creation
}: ListedCreation): Promise<boolean> {
  const before = await request(serviceRequest("get", path), rows);
  if (!before.ok || signal?.aborted) return false;
  const known = new Set(before.data.map((row) => row[idKey]));
  const created = await createOnce({
    ...creation,
    key: `${creation.request.url} ${path}`,
    lookup: {
      load: loadList(path, rows),
      madeAt: null,
      madeBy: null,
      whole,
      read: (row) => (known.has(row[idKey]) ? null : row),
    },
  });
  return created.ok;
}

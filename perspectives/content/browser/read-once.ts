import type { ContentObject } from "#content/objects";
import type { ApiResult } from "#shell/net";

type Reader = "details" | "browser";

interface Reading {
  reader: Reader;
  path: string;
  /** `Infinity` while it is under way. */
  endedAt: number;
  answer: Promise<ApiResult<ContentObject>>;
}

/** Milliseconds for which the other reader can take over an answer. */
const sharingTime = 500;

let latest: Reading | null = null;

/** An object's address with the type that every object of its category has. */
const withPlainType = (path: string): string => path.replace(/^(\/cms\/instances\/(\w+)\/)\w+/, "$1cms_$2");

/**
 * The details read an object by its own type, and so with all its values, which also serves the browser. What the browser
 * reads by the plain type may lack some.
 */
const serves = ({ reader, path }: Reading, wanted: string): boolean =>
  path === wanted || (reader === "details" && withPlainType(path) === wanted);

/**
 * Reads a folder once for a double click, whose first click shows its details and whose second one opens it. Only the
 * other reader gets the same answer, so that reloading after a change always reads anew.
 */
export async function readOnce(
  reader: Reader,
  path: string,
  read: () => Promise<ApiResult<ContentObject>>,
): Promise<ApiResult<ContentObject>> {
  const isRecent = latest && Date.now() - latest.endedAt < sharingTime;
  if (latest && isRecent && latest.reader !== reader && serves(latest, path)) {
    const { answer } = latest;
    latest = null;
    const shared = await answer;
    if (shared.ok) return shared;
  }
  const reading: Reading = { reader, path, endedAt: Number.POSITIVE_INFINITY, answer: read() };
  latest = reading;
  const answer = await reading.answer;
  reading.endedAt = Date.now();
  return answer;
}

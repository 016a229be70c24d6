import { type JsonRecord, readRecord } from "#base/json";
import { isFinished, type Publication, readPublication } from "#viewer/services";
import { app } from "./app.ts";
import type { ViewerStore } from "./store.ts";
import { selectTokenHeaders } from "./token-headers.ts";

/** A publication with the record that it was read from. */
type Fetched = Publication & { record: JsonRecord };

/** Milliseconds. The pause between two reads grows from the first value to the second. */
const [firstPause, longestPause] = [150, 2000];
const patience = 5 * 60_000;

/** Asks the publication service for a new publication. */
export const createPublication = (
  store: ViewerStore,
  request: object,
  signal: AbortSignal,
): Promise<Fetched> => send(store, "", signal, request);

/** Reads a publication until it is complete or has failed. Rejects when that takes too long. */
export async function followPublication(
  store: ViewerStore,
  id: string,
  signal: AbortSignal,
  onRead?: (publication: Fetched) => void,
): Promise<Fetched> {
  const deadline = Date.now() + patience;
  for (let pause = firstPause; Date.now() < deadline; pause = Math.min(pause * 1.5, longestPause)) {
    const publication = await send(store, `/${encodeURIComponent(id)}?embed=page_links`, signal);
    onRead?.(publication);
    if (isFinished(publication)) return publication;
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
  throw new Error(store.intl.formatMessage("publicationTimeout"));
}

async function send(
  { axios$, getState, intl }: ViewerStore,
  path: string,
  signal: AbortSignal,
  data?: object,
) {
  const { publishingHost } = app.select(getState());
  if (publishingHost === undefined) throw new Error(intl.formatMessage("noPublishingHost"));
  signal.throwIfAborted();
  const url = `${publishingHost}/publication/api/v1/publications${path}`;
  const answer = await axios$({
    method: data ? "POST" : "GET",
    url,
    headers: { ...selectTokenHeaders(getState(), url), ...(data && { "Content-Type": "application/json" }) },
    data,
    signal,
  });
  signal.throwIfAborted();
  const publication = readPublication(answer);
  if (!publication.id || !publication.status) throw new Error(intl.formatMessage("unreadableAnswer"));
  return { ...publication, record: readRecord(answer) };
}

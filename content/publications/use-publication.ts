import { useEffect } from "react";
import { type Load, useLoad } from "#shell/widgets";
import { isPublishing, type Publication } from "./publication.ts";
import { fetchPublication, findPublication } from "./requests.ts";

/** Milliseconds between two reads of an unfinished publication. */
const pollInterval = 2_000;

/** The viewable publication of an object, or null. It is polled until it is finished; `set` takes a new one. */
export function usePublication(objectId: string): Load<Publication | null> {
  const load: Load<Publication | null> = useLoad(objectId, (signal) =>
    load.data ? fetchPublication(load.data.id, { signal }) : findPublication(objectId, signal),
  );
  const { status, data, reload } = load;
  useEffect(() => {
    if (status !== "ready" || !data || !isPublishing(data)) return;
    const timer = setTimeout(reload, pollInterval);
    return () => clearTimeout(timer);
  }, [status, data, reload]);
  return load;
}

import { useEffect, useState } from "react";
import { type ContentObject, objectPath, readContentObject } from "#content/objects";
import { request, serviceRequest } from "#shell/net";

/**
 * An object with all its values, which the row of a list needn't have. It is read again whenever the row shows a change.
 * The setter takes what the service answers to a change, so that it shows at once.
 */
export function useWholeObject(
  row: ContentObject,
  path = objectPath(row),
): [ContentObject, (object: ContentObject) => void] {
  const [whole, setWhole] = useState<ContentObject | null>(null);
  const state = `${row.update_time} ${row.lock_time}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the state says when to read again.
  useEffect(() => {
    const ending = new AbortController();
    request(serviceRequest("get", path, { signal: ending.signal, isAction: true })).then(({ data }) => {
      const object = readContentObject(data);
      if (object && !ending.signal.aborted) setWhole(object);
    });
    return () => ending.abort();
  }, [path, state]);
  return [whole ?? row, setWhole];
}

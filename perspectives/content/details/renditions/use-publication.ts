import { useEffect, useState } from "react";
import { findPublications, followPublication, type Publication } from "#shell/publications";

/**
 * The publication of an object for viewing, followed until it is complete: null when there is none, undefined until that
 * is known. The setter takes a new one.
 */
export function usePublication(
  objectId: string,
): [Publication | null | undefined, (publication: Publication) => void] {
  const [publication, setPublication] = useState<Publication | null>();
  const id = publication?.id;
  useEffect(() => {
    const ending = new AbortController();
    findPublications(objectId, ending.signal).then((found) => {
      if (!ending.signal.aborted) setPublication(found[0] ?? null);
    });
    return () => ending.abort();
  }, [objectId]);
  useEffect(() => {
    if (!id) return;
    const ending = new AbortController();
    followPublication(id, setPublication, ending.signal);
    return () => ending.abort();
  }, [id]);
  return [publication, setPublication];
}

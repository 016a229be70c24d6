import { useEffect, useState } from "react";
import { findPublications, followPublication, type Publication } from "#content/publications";

/**
 * The publication of an object for viewing, followed until it is complete: null when there is none, undefined until that
 * is known. The setter takes a new one.
 */
export function usePublication(
  objectId: string,
): [Publication | null | undefined, (publication: Publication) => void] {
  const [publication, setPublication] = useState<Publication | null>();
  const [id, setId] = useState("");
  useEffect(() => {
    const ending = new AbortController();
    findPublications(objectId, ending.signal).then(([found]) => {
      if (ending.signal.aborted) return;
      // A list doesn't tell the pages, so what it found is read first.
      if (found) setId(found.id);
      else setPublication(null);
    });
    return () => ending.abort();
  }, [objectId]);
  useEffect(() => {
    if (!id) return;
    const ending = new AbortController();
    followPublication(id, setPublication, ending.signal);
    return () => ending.abort();
  }, [id]);
  const follow = (created: Publication) => {
    setPublication(created);
    setId(created.id);
  };
  return [publication, follow];
}

/*
 * Reads the access lists once, when the component mounts, and hands them over sorted by name.
 */
import { useEffect, useState } from "react";
import { readPage } from "#content/objects";
import { type AccessList, readAccessList } from "./access-list.ts";

/** All access lists of the subscription; none until they are read. */
export function useAccessLists(): readonly AccessList[] {
  const [lists, setLists] = useState<readonly AccessList[]>([]);
  useEffect(() => {
    const ending = new AbortController();
    const all = { page: 0, rowsPerPage: 1000, sort: "name", order: "asc", signal: ending.signal } as const;
    readPage("/cms/permissions", all, readAccessList).then((answer) => {
      // An answer that comes after unmounting is dropped, and one without rows leaves the list as
      // it was, empty.
      if ("rows" in answer && !ending.signal.aborted) setLists(answer.rows);
    });
    return () => ending.abort();
  }, []);
  return lists;
}

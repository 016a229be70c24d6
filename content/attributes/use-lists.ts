import { useEffect, useRef } from "react";
import type { DefinitionLists } from "./definitions.ts";

interface UseListsOptions {
  /** Reads them again, since types may have changed; what is known holds meanwhile. Forms do, views needn't. */
  anew?: boolean;
}

/** The lists of some types or traits, read when the component first needs them. */
export function useLists<Row>(
  { useRows, load }: DefinitionLists<Row>,
  owners: readonly string[],
  { anew = false }: UseListsOptions = {},
): Readonly<Record<string, readonly Row[] | null>> {
  const rows = useRows();
  const asked = useRef(new Set<string>());
  useEffect(() => {
    for (const owner of owners) {
      if (asked.current.has(owner) || (!anew && owner in rows)) continue;
      asked.current.add(owner);
      load(owner);
    }
  });
  return rows;
}

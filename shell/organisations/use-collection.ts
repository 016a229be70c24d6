import { useCallback, useEffect, useState } from "react";
import type { ApiRequest } from "#shell/net";
import { runOrganisationRequest } from "./organisation-request.ts";

export interface Collection<T> {
  /** None while they load. */
  items: T[] | null;
  problem: string | null;
  reload(): void;
}

/** Lists of the administration service stand under a name of their own. */
export function useCollection<T>(url: string, token: string, name: string): Collection<T> {
  const [items, setItems] = useState<T[] | null>(null);
  const [problem, setProblem] = useState<string | null>(null);

  const load = useCallback(
    (signal?: AbortSignal) => {
      setProblem(null);
      const request: ApiRequest = {
        method: "get",
        url: `${url}?page=1&items-per-page=100`,
        headers: { Authorization: `Bearer ${token}`, Accept: "*/*" },
        signal,
      };
      void runOrganisationRequest(request, ({ data, message }) => {
        if (signal?.aborted) return;
        if (message !== undefined) return setProblem(message);
        setItems((data as { _embedded?: Record<string, T[]> } | null)?._embedded?.[name] ?? []);
      });
    },
    [url, token, name],
  );

  useEffect(() => {
    const left = new AbortController();
    load(left.signal);
    return () => left.abort();
  }, [load]);

  return { items, problem, reload: load };
}

import { useEffect, useMemo, useRef, useSyncExternalStore } from "react";
import { Loader, type LoadState } from "#base/load";
import type { Result } from "#base/result";

export type Load<Data> = LoadState<Data> & {
  /** Loads again; also the retry after a failure. */
  reload(): Promise<void>;
  /** Replaces the data, for example with the response to a change. */
  set(data: Data): void;
};

/**
 * Loads server data for a component and aborts when it unmounts. `key` names what is loaded: a new key drops the data
 * and loads again. A new `version` (compared by identity) loads again and keeps the data meanwhile.
 */
export function useLoad<Data>(
  key: string,
  load: (signal: AbortSignal) => Promise<Result<Data>>,
  version?: unknown,
): Load<Data> {
  const latestLoad = useRef(load);
  useEffect(() => {
    latestLoad.current = load;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each key has its own loader.
  const loader = useMemo(() => new Loader((signal) => latestLoad.current(signal)), [key]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version loads again.
  useEffect(() => {
    void loader.start();
    return () => loader.abort();
  }, [loader, version]);
  const state = useSyncExternalStore(loader.subscribe, () => loader.state);
  return { ...state, reload: loader.start, set: loader.set };
}

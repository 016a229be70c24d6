import { type DependencyList, useEffect, useMemo, useSyncExternalStore } from "react";
import { type Load, Loader, type LoadState } from "#base/load";

export type Loaded<Value> = LoadState<Value> & { retry(): void };

/** Loads when the component mounts and whenever `dependencies` change; aborts when it unmounts. */
export function useLoad<Value>(load: Load<Value>, dependencies: DependencyList = []): Loaded<Value> {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the caller lists what `load` depends on
  const loader = useMemo(() => new Loader(load), dependencies);
  useEffect(() => {
    loader.start();
    return () => loader.abort();
  }, [loader]);
  const state = useSyncExternalStore(loader.subscribe, () => loader.state);
  return { ...state, retry: () => loader.start() };
}

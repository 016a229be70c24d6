import { useEffect, useRef } from "react";

/** Gives a signal for work that a component starts, which aborts when that closes. The main action of a dialog has its own. */
export function useRunSignal(): () => AbortSignal {
  const running = useRef<AbortController>(null);
  useEffect(() => {
    running.current = null;
    return () => running.current?.abort();
  }, []);
  return () => {
    running.current ??= new AbortController();
    return running.current.signal;
  };
}

import { useEffect, useRef } from "react";

/** Gives a signal for work that a dialog or an editor starts, which aborts when that closes. A dialog's main action gets one anyway. */
export function useRunSignal(isOpen = true): () => AbortSignal {
  const running = useRef<AbortController>(null);
  useEffect(() => {
    if (!isOpen) return;
    running.current = null;
    return () => running.current?.abort();
  }, [isOpen]);
  return () => {
    running.current ??= new AbortController();
    return running.current.signal;
  };
}

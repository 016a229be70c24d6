import { useMemo, useState } from "react";

export interface BusyKeys {
  has(key: string): boolean;
  /** Marks a control while `work` runs, whatever its outcome. */
  during<T>(key: string, work: () => Promise<T>): Promise<T>;
}

/** The controls of a component whose request is running. */
export function useBusyKeys(): BusyKeys {
  const [keys, setKeys] = useState<readonly string[]>([]);
  return useMemo(
    () => ({
      has: (key) => keys.includes(key),
      async during(key, work) {
        setKeys((present) => [...present, key]);
        try {
          return await work();
        } finally {
          setKeys((present) => present.toSpliced(present.indexOf(key), 1));
        }
      },
    }),
    [keys],
  );
}

import { useEffect, useState } from "react";

/** True once `active` has lasted for `delay` milliseconds, so that short loads don't flicker. */
export function useDelayedFlag(active: boolean, delay: number): boolean {
  const [isSet, setIsSet] = useState(false);
  useEffect(() => {
    if (!active) return;
    const timer = setTimeout(() => setIsSet(true), delay);
    return () => {
      clearTimeout(timer);
      setIsSet(false);
    };
  }, [active, delay]);
  return isSet;
}

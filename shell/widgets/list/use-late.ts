import { useEffect, useState } from "react";

/** True once something has gone on for a while, so that quick work doesn't flicker. */
export function useLate(going: boolean, after: number): boolean {
  const [late, setLate] = useState(false);
  useEffect(() => {
    if (!going) return;
    const timer = setTimeout(() => setLate(true), after);
    return () => {
      clearTimeout(timer);
      setLate(false);
    };
  }, [going, after]);
  return late;
}

import { useCallback, useEffect, useState } from "react";

/**
 * What a service says to a component while that is shown; null before the first answer and after a failure. It is
 * asked anew when `about` is another object, such as the row of a list that was reloaded, and by the second value.
 */
export function useAnswer<About, Answer>(
  ask: (about: About) => Promise<Answer | null>,
  about: About,
): [Answer | null, () => void] {
  const [answer, setAnswer] = useState<Answer | null>(null);
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt asks the same.
  useEffect(() => {
    let isShown = true;
    ask(about).then((next) => isShown && setAnswer(next));
    return () => {
      isShown = false;
    };
  }, [ask, about, attempt]);
  return [answer, useCallback(() => setAttempt((count) => count + 1), [])];
}

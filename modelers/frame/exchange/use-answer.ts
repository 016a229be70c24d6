import { useEffect, useState } from "react";
import { useModeler } from "../view/modeler-context.ts";
import type { Outcome, Service } from "./model-services.ts";

interface Answer<Value> {
  /** Nothing while the service works. */
  readonly outcome: Outcome<Value> | undefined;
  retry(): void;
}

/** Asks a service as long as the component stands. The question must be the same object each time it is drawn. */
export function useAnswer<Question, Value>(
  service: Service<Question, Value>,
  question: Question,
): Answer<Value> {
  const modeler = useModeler();
  const [outcome, setOutcome] = useState<Outcome<Value>>();
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt asks the same again
  useEffect(() => {
    const end = new AbortController();
    service(modeler.endpoints, question, end.signal).then(
      (answer) => end.signal.aborted || setOutcome(answer),
    );
    return () => end.abort();
  }, [modeler, service, question, attempt]);
  return {
    outcome,
    retry() {
      setOutcome(undefined);
      setAttempt(attempt + 1);
    },
  };
}

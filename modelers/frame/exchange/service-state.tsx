interface Props {
  /** What is done to the model, such as "checked". */
  readonly task: string;
  /** Why it hasn't; nothing while it works. */
  readonly problem: string | undefined;
  onRetry(): void;
}

/** Stands where the answer of a service will be. */
export function ServiceState({ task, problem, onRetry }: Props) {
  if (problem === undefined)
    return <div className="loading-bars" role="status" aria-label={`The model is being ${task}`} />;
  return (
    <div className="service-problem" role="alert">
      <p>
        The model couldn't be {task}. {problem}
      </p>
      <button type="button" className="btn btn-secondary" onClick={onRetry}>
        Try again
      </button>
    </div>
  );
}

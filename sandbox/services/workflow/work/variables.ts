import type { Execution, Instance, Variable } from "#sandbox/models/engine";

/** All variables that an execution sees. Of two with the same name, it sees the nearer one. */
export function visibleVariables({ executions }: Instance, execution: Execution): Variable[] {
  const seen = new Map<string, Variable>();
  for (let at: Execution | undefined = execution; at; at = parentOf(executions, at)) {
    for (const variable of at.variables) if (!seen.has(variable.name)) seen.set(variable.name, variable);
  }
  return [...seen.values()];
}

const parentOf = (executions: Execution[], { parentId }: Execution): Execution | undefined =>
  executions.find(({ id }) => id === parentId);

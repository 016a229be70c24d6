/**
 * Runs inside the script engine before each script. It defines the step's variables, and returns a function
 * that reports the script's changes to them.
 */
globalThis.prepare = (input) => {
  delete globalThis.prepare;
  const dates = ["date", "datetime"];
  const values = new Map(
    input.variables.map(({ name, type, value }) => [
      name,
      dates.includes(type) && value !== null ? new Date(value) : value,
    ]),
  );
  const changes = [];
  /** Undefined until the script sets it. */
  let assignee;

  const set = (isLocal) => (name, value) => {
    values.set(String(name), value);
    changes.push({ name: String(name), value: value ?? null, isLocal, isDate: value instanceof Date });
  };
  const variables = {
    getVariable: (name) => values.get(String(name)) ?? null,
    hasVariable: (name) => values.has(String(name)),
    setVariable: set(false),
    getVariableLocal: (name) => values.get(String(name)) ?? null,
    setVariableLocal: set(true),
  };
  globalThis.execution = {
    ...variables,
    getId: () => input.executionId,
    getProcessInstanceId: () => input.instanceId,
    getCurrentActivityId: () => input.activityId,
  };
  if (input.task) {
    globalThis.task = {
      ...variables,
      getId: () => input.task.id,
      getName: () => input.task.name,
      getAssignee: () => (assignee === undefined ? input.task.assignee : assignee),
      setAssignee: (user) => {
        assignee = user ? String(user) : null;
      },
    };
  }
  for (const [name, value] of values) if (!(name in globalThis)) globalThis[name] = value;

  return (value) => JSON.stringify({ value: value ?? null, changes, assignee });
};

/** The engine itself writes numbers and dates of all regions in the same way. */
{
  const { inRegion } = globalThis;
  delete globalThis.inRegion;
  const write = (type, name) =>
    function (...args) {
      return inRegion(type, name, Number(this), JSON.stringify(args));
    };
  Number.prototype.toLocaleString = write("number", "toLocaleString");
  for (const name of ["toLocaleString", "toLocaleDateString", "toLocaleTimeString"])
    Date.prototype[name] = write("date", name);
}

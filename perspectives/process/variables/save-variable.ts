import { mapResult } from "#base/result";
import { visibleValue, type WorkflowVariable } from "#content/variables";
import { changeVariable, readInstanceVariables, type ServiceFamily } from "#perspectives/process/services";
import { saveChanges } from "#shell/widgets";
import { changeType, editVariable, finishVariable } from "./edited-variable.ts";

interface VariableChange {
  family: ServiceFamily;
  instanceId: string;
  /** The variable that the user began with. */
  opened: WorkflowVariable;
  changed: WorkflowVariable;
  signal: AbortSignal;
  /** Somebody else has changed or deleted it. */
  onStale(): void;
}

/** Stores a changed variable of a running instance. Of JSON, only the members that the user has changed are replaced. */
export function saveVariable({ family, instanceId, opened, changed, signal, onStale }: VariableChange) {
  let stored = opened;
  return saveChanges<Pick<WorkflowVariable, "type" | "value">>({
    name: opened.name,
    original: { type: opened.type, value: visibleValue(opened) },
    edited: { type: changed.type, value: changed.value },
    fields: {},
    isData: true,
    read: async () =>
      mapResult(await readInstanceVariables(family, instanceId), (variables) => {
        const found = variables.find(({ name }) => name === opened.name);
        if (!found) return null;
        stored = found;
        return { type: found.type, value: visibleValue(found) };
      }),
    write({ type, value }) {
      const written = { ...stored, type: changed.type, value };
      // If somebody else has changed the type, the value follows it.
      const typed = type === written.type ? written : finishVariable(changeType(editVariable(written), type));
      return changeVariable(family, instanceId, typed);
    },
    signal,
    onStale,
  });
}

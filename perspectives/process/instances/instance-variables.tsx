import { VariableTable, type WorkflowVariable } from "#content/variables";
import type { ServiceFamily } from "#perspectives/process/services";
import { saveVariable, VariableEditor } from "#perspectives/process/variables";
import { openDialog, type RunningDialog } from "#shell/widgets";

interface InstanceVariablesProps {
  family: ServiceFamily;
  instanceId: string;
  variables: readonly WorkflowVariable[];
  /** An instance that has ended keeps its variables as they are. */
  readOnly?: boolean;
  onChanged(): void;
}

/** The variables of an instance, which can be changed while it runs. */
export function InstanceVariables({
  family,
  instanceId,
  variables,
  readOnly,
  onChanged,
}: InstanceVariablesProps) {
  const edit = (opened: WorkflowVariable) => {
    const save = async (changed: WorkflowVariable, { signal, closeIf }: RunningDialog) => {
      const isDone = await saveVariable({ family, instanceId, opened, changed, signal, onStale: onChanged });
      if (isDone) onChanged();
      return closeIf(isDone);
    };
    openDialog((onClose) => <VariableEditor variable={opened} onSave={save} onClose={onClose} />);
  };
  return <VariableTable variables={variables} onEdit={readOnly ? undefined : edit} />;
}

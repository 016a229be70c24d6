import { VariableTable, type WorkflowVariable } from "#content/variables";
import { changeVariable, type ServiceFamily } from "#perspectives/process/services";
import { VariableEditor } from "#perspectives/process/variables";
import { openDialog } from "#shell/widgets";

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
  const save = async (variable: WorkflowVariable) => {
    const isDone = await changeVariable(instanceId, variable, family);
    if (isDone) onChanged();
    return isDone;
  };
  const edit = (variable: WorkflowVariable) =>
    openDialog((onClose) => <VariableEditor variable={variable} onSave={save} onClose={onClose} />);
  return <VariableTable variables={variables} onEdit={readOnly ? undefined : edit} />;
}

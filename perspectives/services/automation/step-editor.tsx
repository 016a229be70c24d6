/*
 * Shows the form for one step and turns each change into a whole new step list, which it hands up
 * through `onChange`. It stores no edit itself, so a field shows its new value only once the
 * caller passes the changed steps back. A step that runs a workflow gets further fields, and
 * choosing a workflow there also asks the caller to rebuild the step's inputs.
 */
import {
  CheckInput,
  Choice,
  FieldGrid,
  LoadStatus,
  NumberInput,
  StackedField,
  TextInput,
  useLoad,
} from "#shell/widgets";
import { MappingRows, type StepProps, withStored } from "./mapping-rows.tsx";
import { actionLabels, processKeyOf, type StepDefinition, setStepField } from "./steps.ts";
import { loadWorkflowChoices, type WorkflowChoice } from "./workflow.ts";

const actions = [...actionLabels].map(([val, label]) => ({ val, label }));

interface StepEditorProps extends StepProps {
  /** Another workflow was chosen, whose variables are to become the step's inputs. */
  onWorkflowChosen(componentName: string): void;
}

/** The settings and the inputs of one step. */
export function AutomationStepEditor(props: StepEditorProps) {
  const { steps, position, step, onChange } = props;
  return (
    <>
      <FieldGrid columns={2}>
        <StackedField label="Action">
          {(field) => (
            <Choice
              {...field}
              choices={withStored(actions, step.runAction)}
              value={step.runAction}
              onChange={(action) => onChange(setStepField(steps, position, "runAction", action))}
            />
          )}
        </StackedField>
        {step.runAction === "workflow" && <WorkflowFields {...props} />}
      </FieldGrid>
      <h3>Inputs</h3>
      <MappingRows {...props} />
      {step.runAction === "output" && (
        <p className="hint">Shows the values of its inputs. If all inputs are files, it downloads them.</p>
      )}
    </>
  );
}

/**
 * The workflow on screen can differ from the stored one: a newer model of the same process is
 * displayed, but the step changes only when the user chooses.
 */
function WorkflowFields({ steps, position, step, onChange, onWorkflowChosen }: StepEditorProps) {
  const workflows = useLoad("workflows", loadWorkflowChoices);
  // Gives a widget the value of one field and a handler that stores it. The handler starts from
  // the `steps` of this render, so two of them called in the same event would lose the first
  // change.
  const bind = <Field extends keyof StepDefinition>(field: Field) => ({
    value: step[field],
    onChange: (value: StepDefinition[Field]) => onChange(setStepField(steps, position, field, value)),
  });
  // A wait time of "0" or one that is no number brings up the error text, yet the value is still
  // stored as typed.
  const { componentWait, componentWaitTime } = step;
  // "None" carries an empty value, so a step without a workflow finds it as an exact match and is
  // never compared by process key. Until the list has loaded, "None" is the only choice.
  const choices = [{ val: "", label: "None" }, ...(workflows.data ?? [])];
  const processKey = processKeyOf(step.componentName);
  const isStored = ({ val }: WorkflowChoice) => val === step.componentName;
  // Each deployment gives the process another model, and the step starts the latest one.
  const latest = choices.find(isStored) ?? choices.find(({ val }) => processKeyOf(val) === processKey);
  // While nothing matches, as during loading, the stored name stays on screen instead of turning
  // into "None".
  const componentName = latest?.val ?? step.componentName;
  const choose = (chosen: string) => {
    // Stored before the model is asked for, because the session drops a model whose name no longer
    // equals the step's `componentName`. "None" has no model to read, so the present inputs stay.
    bind("componentName").onChange(chosen);
    if (chosen) onWorkflowChosen(chosen);
  };
  return (
    <>
      <StackedField label="Workflow">
        {(field) => (
          <Choice
            {...field}
            choices={withStored(choices, componentName, processKey)}
            value={componentName}
            onChange={choose}
          />
        )}
      </StackedField>
      <LoadStatus load={workflows} name="workflows" />
      <CheckInput label="Start asynchronously" {...bind("componentAsync")} />
      <CheckInput label="Wait until it has ended" {...bind("componentWait")} />
      {componentWait && (
        <>
          <StackedField
            label="Check every"
            error={Number(componentWaitTime) > 0 ? undefined : "The step only waits with a time above 0."}
          >
            {(field) => (
              <NumberInput
                {...field}
                {...bind("componentWaitTime")}
                value={String(componentWaitTime)}
                unit="seconds"
              />
            )}
          </StackedField>
          <StackedField label="Variable to show while waiting">
            {(field) => <TextInput {...field} {...bind("refreshVar")} code />}
          </StackedField>
        </>
      )}
    </>
  );
}

import { useRef } from "react";
import { classNames } from "#base/class-names";
import {
  addItem,
  type Column,
  type EditedList,
  FieldColumns,
  ListEditor,
  PercentageInput,
  RadioGroup,
  TextInput,
} from "#modelers/kit";
import { NewOutcomeInput, OutcomeCell } from "./outcome-inputs.tsx";
import { findNewOutcomeError, type OutcomeRow, type Outcomes, optionOf, setCondition } from "./outcomes.ts";

interface Props {
  readonly state: Outcomes;
  /** Former outcomes that conditions still ask for. */
  readonly missed: readonly string[];
  /** Adds the column for the completion condition. */
  readonly isMultiInstance: boolean;
  onChange(changes: Partial<Outcomes>): void;
}

const taskTypes = [
  { value: "default", label: "Default" },
  { value: "approval", label: "Approval" },
];

export function OutcomesTab(props: Props) {
  const { state, onChange } = props;
  return (
    <>
      <FieldColumns>
        <RadioGroup
          label="Task type"
          value={state.taskType}
          options={taskTypes}
          onChange={(taskType) => onChange({ taskType })}
        />
        <TextInput
          label="Outcome variable"
          isCode
          placeholder="$OUTCOME"
          value={state.outcomeVariable}
          onChange={(outcomeVariable) => onChange({ outcomeVariable })}
        />
      </FieldColumns>
      {taskTypes.some(({ value }) => value === state.taskType) && (
        <OutcomesGrid key={state.taskType} {...props} />
      )}
    </>
  );
}

function OutcomesGrid({ state, missed, isMultiInstance, onChange }: Props) {
  const grid = useRef<HTMLDivElement>(null);
  const isApproval = state.taskType === "approval";
  const listName = isApproval ? "outcomeApprovalArray" : "outcomesArray";
  const list = state[listName];
  const setList = (next: EditedList<OutcomeRow>) => onChange({ [listName]: next });

  const nameColumn = (title: string, key: "outcome" | "customizedValue"): Column<OutcomeRow> => ({
    title,
    render: (row, index) => (
      <OutcomeCell
        label={title}
        value={row[key] ?? ""}
        onChange={(name) =>
          setList({ items: list.items.with(index, { ...row, [key]: name }), selected: index })
        }
      />
    ),
  });
  const conditionColumn: Column<OutcomeRow> = {
    title: "Condition for completion",
    render: ({ conditionForCompletion }, index) =>
      (index === list.selected || Boolean(conditionForCompletion)) && (
        <PercentageInput
          label="Condition for completion"
          value={conditionForCompletion}
          onChange={(percentage) => setList(setCondition(list, index, percentage))}
        />
      ),
  };
  const columns: Column<OutcomeRow>[] = [
    { title: "#", render: (_, index) => index + 1 },
    isApproval ? { title: "Outcome", render: ({ outcome }) => outcome } : nameColumn("Outcome", "outcome"),
    ...(isApproval ? [nameColumn("Customized value", "customizedValue")] : []),
    ...(isMultiInstance ? [conditionColumn] : []),
  ];

  const focus = (selector: string) => grid.current?.querySelector<HTMLElement>(selector)?.focus();
  const addNewOutcome = () => {
    const { newOutcome = "" } = state;
    const isReady = newOutcome !== "" && !findNewOutcomeError(state);
    onChange(
      isReady ? { outcomesArray: addItem(list, { outcome: newOutcome }), newOutcome: "" } : { newOutcome },
    );
    focus(".new-outcome input");
  };
  const closeNewOutcome = (outcomesArray = list) => {
    onChange({ outcomesArray, newOutcome: undefined });
    // "Add" is the first button, so Enter starts the next outcome.
    focus("button");
  };
  return (
    <div
      ref={grid}
      className={classNames("outcomes-grid gird-header-align-center", isApproval && "outcomes-approval-grid")}
    >
      <ListEditor
        label="Outcomes"
        list={list}
        columns={columns}
        isFixed={isApproval}
        emptyText="No outcomes. Add one for each way in which the task can end."
        onAdd={addNewOutcome}
        onChange={setList}
      >
        {!isApproval && state.newOutcome !== undefined && (
          <NewOutcomeInput
            value={state.newOutcome}
            error={findNewOutcomeError(state)}
            onChange={(newOutcome) => onChange({ newOutcome })}
            onAdd={(outcome) => closeNewOutcome(addItem(list, { outcome }))}
            onClose={() => closeNewOutcome()}
          />
        )}
      </ListEditor>
      {list.items.length > 0 && (
        <p className="field-note">
          {isMultiInstance && describeCompletion(list.items, state)}{" "}
          {describeResult(list.items, state, isMultiInstance)}
        </p>
      )}
      {missed.length > 0 && (
        <p className="field-note">
          <strong>
            Conditions still ask for {missed.join(" and ")}. Change those that follow this task.
          </strong>
        </p>
      )}
    </div>
  );
}

function describeCompletion(rows: readonly OutcomeRow[], { customCondition }: Outcomes): string {
  const row = rows.find(({ conditionForCompletion }) => conditionForCompletion);
  if (row) {
    return `The task ends early once ${row.conditionForCompletion}% of the participants have chosen ${optionOf(row)}.`;
  }
  return customCondition
    ? `The task ends early once ${customCondition} is true. A percentage replaces this condition.`
    : "The task ends when all participants are done. To end it early, select an outcome and set a percentage.";
}

/** With several participants, the variable holds how many have chosen each outcome. */
function describeResult(
  rows: readonly OutcomeRow[],
  { outcomeVariable }: Outcomes,
  isMultiInstance: boolean,
): string {
  const variable = outcomeVariable.trim() || "$OUTCOME";
  const row = rows.at(isMultiInstance ? -1 : 0);
  const option = row && optionOf(row);
  return isMultiInstance
    ? `A condition can test how many have chosen an outcome, such as \${${variable}.${option} == 0}.`
    : `A condition can test the outcome, such as \${${variable} == '${option}'}.`;
}

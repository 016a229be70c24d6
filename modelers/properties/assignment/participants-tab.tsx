import { classNames } from "#base/class-names";
import { useEditorVariant } from "#modelers/frame";
import {
  CheckboxField,
  type Column,
  type EditedList,
  ListEditor,
  RadioGroup,
  TextInput,
} from "#modelers/kit";
import {
  emptyParticipant,
  isMultiAssignmentViaTable,
  isMultiInstance,
  type ParticipantRow,
  type Participation,
} from "./participants.ts";

interface Props {
  readonly state: Participation;
  onChange(changes: Partial<Participation>): void;
}

const sequenceTypes = [
  { value: "Sequential", label: "One after the other" },
  { value: "Parallel", label: "All at the same time" },
];

const fields = [
  { key: "assignee", title: "Assignee", label: "assignee", placeholder: "User ID" },
  {
    key: "candidateUsers",
    title: "Candidate users",
    label: "candidate user",
    placeholder: "User ID, user ID, …",
  },
  {
    key: "candidateGroups",
    title: "Candidate groups",
    label: "candidate group",
    placeholder: "Group, group, …",
  },
] as const;

export function ParticipantsTab({ state, onChange }: Props) {
  const { assignToInitiator, enableMultiInstanceVariable, keepsCustomLoop } = state;
  const { subject } = useEditorVariant();
  return (
    <>
      <RadioGroup
        label="Assign to"
        value={enableMultiInstanceVariable ? "variable" : assignToInitiator ? "initiator" : "rows"}
        options={[
          { value: "rows", label: "Users and groups" },
          {
            value: "initiator",
            label: `${subject} initiator`,
            disabledReason: isMultiAssignmentViaTable(state)
              ? "Not available with several participants"
              : undefined,
          },
          { value: "variable", label: "Participants from a variable" },
        ]}
        onChange={(source) =>
          onChange({
            assignToInitiator: source === "initiator",
            enableMultiInstanceVariable: source === "variable",
          })
        }
      />
      {enableMultiInstanceVariable && (
        <TextInput
          label="Collection variable"
          isCode
          isRequired
          placeholder="approvers"
          note={
            <>
              A list such as <code>{'[{"assignee": "m.keller"}]'}</code>. For one person, choose Users and
              groups instead, with an assignee such as <code>{`\${colleague}`}</code>.
            </>
          }
          value={state.multiInstanceCollectionVariable}
          onChange={(multiInstanceCollectionVariable) => onChange({ multiInstanceCollectionVariable })}
        />
      )}
      <ParticipantsGrid
        list={state.participants}
        isDisabled={assignToInitiator || enableMultiInstanceVariable}
        onChange={(participants) => onChange({ participants })}
      />
      {isMultiInstance(state) ? (
        <RadioGroup
          label="Each participant gets a task"
          value={state.isParallelTask ? "Parallel" : "Sequential"}
          options={sequenceTypes}
          onChange={(type) => onChange({ isParallelTask: type === "Parallel" })}
        />
      ) : (
        <>
          <CheckboxField
            label={`Allow the ${subject.toLowerCase()} initiator to complete the task`}
            isChecked={state.initiatorCanCompleteTask}
            onChange={(initiatorCanCompleteTask) => onChange({ initiatorCanCompleteTask })}
          />
          {keepsCustomLoop !== undefined && (
            <CheckboxField
              label="Keep the multi-instance settings that were made in another tool"
              isChecked={keepsCustomLoop}
              onChange={(isChecked) => onChange({ keepsCustomLoop: isChecked })}
            />
          )}
        </>
      )}
    </>
  );
}

interface GridProps {
  readonly list: EditedList<ParticipantRow>;
  readonly isDisabled: boolean;
  onChange(list: EditedList<ParticipantRow>): void;
}

function ParticipantsGrid({ list, isDisabled, onChange }: GridProps) {
  const { addsParticipants } = useEditorVariant().assignment;
  const { items } = list;
  const canAdd = addsParticipants || items.length === 0;
  const columns = fields.map(
    ({ key, title, label, placeholder }): Column<ParticipantRow> => ({
      title,
      render: (row, index) => (
        <input
          className="form-control"
          aria-label={label}
          placeholder={placeholder}
          spellCheck={false}
          disabled={isDisabled}
          value={row[key]}
          onChange={({ target }) =>
            onChange({ items: items.with(index, { ...row, [key]: target.value }), selected: index })
          }
        />
      ),
    }),
  );
  return (
    <div
      inert={isDisabled}
      className={classNames(
        isDisabled && "container-disable",
        addsParticipants && "gird-header-align-center",
      )}
    >
      <ListEditor
        label="Participants"
        list={list}
        columns={addsParticipants ? [{ title: "#", render: (_, index) => index + 1 }, ...columns] : columns}
        isReorderable
        emptyText={isDisabled ? "" : "No participants yet."}
        {...(canAdd && { create: () => ({ ...emptyParticipant }) })}
        onChange={onChange}
      >
        {!isDisabled && (
          <p className="field-note">
            Name an assignee, or candidates who can claim the task. People go by their user ID, such as
            m.keller.
            {addsParticipants &&
              " Add rows to give several people a task each. They all fill in one form; if each needs their own, start an instance for each."}
          </p>
        )}
      </ListEditor>
    </div>
  );
}

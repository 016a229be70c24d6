import { useEffect, useRef } from "react";
import { writeProperties } from "#diagram/shapes";
import { type FormProps, type PropertyEditor, popupEditor } from "#modelers/frame";
import { TabStrip } from "#modelers/kit";
import { displayValue } from "#modelers/values";
import { type AssignmentDraft, readDraft, writeDraft } from "./assignment-draft.ts";
import { OutcomesTab } from "./outcomes-tab.tsx";
import { isAssigned, isMultiInstance, readParticipation, summarize } from "./participants.ts";
import { ParticipantsTab } from "./participants-tab.tsx";

/** Who works on a user task and how it ends. It also writes the task's multi-instance and outcome properties. */
export const assignmentEditor: PropertyEditor = {
  type: "assignment",
  display(value, { shape }) {
    const participation = readParticipation(value, writeProperties(shape));
    return participation ? summarize(participation) : displayValue(value);
  },
  edit: popupEditor<AssignmentDraft>({
    className: "assignment-property",
    ownsErrors: true,
    read: (value, { shape }) => readDraft(value, writeProperties(shape)),
    write: (draft, { value, shape }) => writeDraft(draft, value, writeProperties(shape)),
    Form: AssignmentForm,
  }),
};

function AssignmentForm({ draft, onChange }: FormProps<AssignmentDraft>) {
  const panel = useRef<HTMLDivElement>(null);
  // The dialog would start on the tabs.
  useEffect(() => panel.current?.querySelector<HTMLElement>("input.form-control:enabled")?.focus(), []);
  const change = (changes: Partial<AssignmentDraft>) => onChange({ ...draft, ...changes });
  return (
    <>
      <TabStrip
        label="Assignment settings"
        active={draft.tab}
        tabs={[
          { id: "assignments", title: "Assignments" },
          { id: "outcomes", title: "Outcomes", isDisabled: !isAssigned(draft) },
        ]}
        onChange={(tab) => change({ tab })}
      />
      <div ref={panel} role="tabpanel">
        {draft.tab === "assignments" ? (
          <ParticipantsTab state={draft} onChange={change} />
        ) : (
          <OutcomesTab state={draft} isMultiInstance={isMultiInstance(draft)} onChange={change} />
        )}
      </div>
    </>
  );
}

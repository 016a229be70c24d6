import { useEffect, useRef } from "react";
import { writeProperties } from "#diagram/shapes";
import {
  type EditorVariant,
  type FormProps,
  type PropertyPopup,
  popupEditor,
  useEditorVariant,
} from "#modelers/frame";
import { TabStrip } from "#modelers/kit";
import { namesInCode } from "../forms/form-data.ts";
import { type AssignmentDraft, readDraft, writeDraft } from "./assignment-draft.ts";
import { lostOptions, readOutcomes } from "./outcomes.ts";
import { OutcomesTab } from "./outcomes-tab.tsx";
import { isAssigned, isMultiInstance } from "./participants.ts";
import { ParticipantsTab } from "./participants-tab.tsx";

/** Who works on a user task and how it ends. It also writes the task's multi-instance and outcome properties. */
export const assignmentPopup = ({ assignment }: EditorVariant): PropertyPopup => ({
  type: "assignment",
  ...popupEditor<AssignmentDraft>({
    className: "assignment-property",
    ownsErrors: true,
    read: (value, { shape }) => readDraft(value, writeProperties(shape), assignment),
    write: (draft, { value, shape }) => writeDraft(draft, value, writeProperties(shape), assignment),
    Form: AssignmentForm,
  }),
});

/** Outcomes that the draft has renamed or removed, while conditions still ask for them and would take another way. */
function missedOutcomes(draft: AssignmentDraft, { editor, shape }: FormProps<AssignmentDraft>["entry"]) {
  const lost = lostOptions(readOutcomes(writeProperties(shape)), draft);
  if (lost.length === 0) return [];
  const others = editor.diagram.canvas.getChildShapes(true).filter((other) => other !== shape);
  const names = new Set(others.flatMap(namesInCode));
  return lost.filter((option) => names.has(option));
}

function AssignmentForm({ draft, entry, onChange }: FormProps<AssignmentDraft>) {
  const panel = useRef<HTMLDivElement>(null);
  // The dialog would start on the tabs.
  useEffect(() => {
    const find = (selector: string) => panel.current?.querySelector<HTMLElement>(selector);
    (find("input.form-control:enabled") ?? find(".no-data-add-btn"))?.focus();
  }, []);
  const change = (changes: Partial<AssignmentDraft>) => onChange({ ...draft, ...changes });
  const { hasOutcomesTab } = useEditorVariant().assignment;
  const tab = hasOutcomesTab ? draft.tab : "assignments";
  const outcomesTab = { id: "outcomes", title: "Outcomes", isDisabled: !isAssigned(draft) } as const;
  return (
    <>
      <TabStrip<AssignmentDraft["tab"]>
        label="Assignment settings"
        active={tab}
        tabs={[{ id: "assignments", title: "Assignments" }, ...(hasOutcomesTab ? [outcomesTab] : [])]}
        onChange={(next) => change({ tab: next })}
      />
      <div ref={panel} role="tabpanel">
        {tab === "assignments" && <ParticipantsTab state={draft} onChange={change} />}
        {(hasOutcomesTab ? tab === "outcomes" : isAssigned(draft)) && (
          <OutcomesTab
            state={draft}
            missed={missedOutcomes(draft, entry)}
            isMultiInstance={isMultiInstance(draft)}
            onChange={change}
          />
        )}
      </div>
    </>
  );
}

/*
 * Defines the popup in which a user task gets a delivery type and a link to another user task. The
 * stored value is read into a draft, the form replaces that draft on each change, and saving
 * merges it into the previous value. The variant decides whether nested tasks can be linked and
 * whether sharing comments is offered.
 */
import { textOf } from "#diagram/stencilsets";
import {
  type EditorVariant,
  type FormProps,
  labelOf,
  type PropertyEntry,
  type PropertyPopup,
  popupEditor,
  useEditorVariant,
} from "#modelers/frame";
import { CheckboxField, FormField, RadioGroup, Select } from "#modelers/kit";
import { linkableTasks, readTaskNature, type TaskNature, writeTaskNature } from "./task-nature-value.ts";

/**
 * The values are stored as they stand here; the empty one makes saving replace the whole value
 * with "".
 */
const deliveryTypes = [
  { value: "", label: "No task nature" },
  { value: "Single Instance", label: "Single Instance" },
  { value: "Multi Instance", label: "Multi Instance" },
];

/**
 * Used by both the form and `canSave`, so that the tasks offered and the links accepted follow the
 * same rule.
 */
const candidatesOf = ({ editor, shape }: PropertyEntry, { taskNature }: EditorVariant) =>
  linkableTasks(editor.diagram.canvas, shape, taskNature);

/** Links a user task to another one. */
export const taskNaturePopup = (variant: EditorVariant): PropertyPopup => ({
  type: "tasknature",
  ...popupEditor<TaskNature>({
    read: readTaskNature,
    // A link to a deleted task can be replaced or removed, but not saved again.
    canSave: ({ deliveryType, selectedSingleTaskNature }, entry) =>
      deliveryType === "" || candidatesOf(entry, variant).has(selectedSingleTaskNature),
    // The previous value is passed along because an unchanged draft must give back exactly what
    // was stored, and a changed one keeps its unknown members.
    write: (nature, { value }) => ({ value: writeTaskNature(nature, value, variant.taskNature) }),
    Form: TaskNatureForm,
  }),
});

function TaskNatureForm({ draft, entry, onChange }: FormProps<TaskNature>) {
  const { deliveryType, selectedSingleTaskNature, shareComments } = draft;
  const variant = useEditorVariant();
  const { sharesComments, linksNestedTasks } = variant.taskNature;
  const tasks = [...candidatesOf(entry, variant)].map(([value, task]) => ({
    value,
    label: textOf(labelOf(task)),
  }));
  // An empty link is not broken, just not chosen yet, so it gets no note. `canSave` still refuses
  // it while a delivery type is set.
  const isLinkBroken =
    selectedSingleTaskNature !== "" && !tasks.some(({ value }) => value === selectedSingleTaskNature);
  // Without a delivery type the radio group is given "" and shows no selection, but the draft
  // keeps the linked id. Switching from "Single Instance" to "No task nature" and back therefore
  // brings the link back.
  return (
    <div id="taskNaturePopupContainer">
      <FormField label="Delivery type">
        {(id) => (
          <Select
            id={id}
            value={deliveryType}
            options={deliveryTypes}
            onChange={(next) => onChange({ ...draft, deliveryType: next })}
          />
        )}
      </FormField>
      <RadioGroup
        id="taskNaturePopupGrid"
        label="Linked task"
        isList
        isDisabled={deliveryType === ""}
        value={deliveryType && selectedSingleTaskNature}
        options={tasks}
        onChange={(id) => onChange({ ...draft, selectedSingleTaskNature: id })}
      />
      {sharesComments && (
        <CheckboxField
          label="Share comments"
          isChecked={shareComments}
          isDisabled={deliveryType === ""}
          onChange={(isChecked) => onChange({ ...draft, shareComments: isChecked })}
        />
      )}
      {deliveryType !== "" && isLinkBroken && (
        <p className="field-note">
          The linked task {selectedSingleTaskNature} wasn't found. Choose another one, or "No task nature".
        </p>
      )}
      {tasks.length === 0 && (
        <p className="field-note">
          There is no task to link to. Only other{" "}
          {linksNestedTasks ? "human tasks" : "user tasks outside pools and sub-processes"} can be linked.
        </p>
      )}
    </div>
  );
}

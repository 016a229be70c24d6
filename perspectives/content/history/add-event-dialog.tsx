import { Box } from "@mui/material";
import type { ContentObject } from "#content/objects";
import { notify } from "#shell/context";
import {
  DialogFrame,
  type FormFields,
  type RunningDialog,
  StackedField,
  submitInDialog,
  TextInput,
  useForm,
} from "#shell/widgets";
import { addEvent, type NewEvent } from "./history-event.ts";

const fields: FormFields<NewEvent> = {
  action_name: {
    label: "Action",
    check: (name) => (name === "" ? "Enter a name, such as call_customer." : undefined),
  },
};

const labels: [name: keyof NewEvent, label: string][] = [
  ["action_name", "Action"],
  ["event_message", "Message"],
  ["event_status", "Status"],
  ["event_source", "Source"],
  ["event_application", "Application"],
  ["additional_data", "Additional data"],
];

const empty: NewEvent = {
  action_name: "",
  event_message: "",
  event_status: "",
  event_source: "",
  event_application: "",
  additional_data: "",
};

/** Writes an event into the history of an object. */
export default function AddEventDialog({ object, onClose }: { object: ContentObject; onClose(): void }) {
  const form = useForm(empty, fields);
  const add = async (event: NewEvent, dialog: RunningDialog) => {
    const added = await addEvent(object, event);
    if (added) notify("success", `Added the event to the history of ${object.name}.`);
    return dialog.closeIf(added);
  };
  return (
    <DialogFrame
      open
      title={`Add event to ${object.name}`}
      onClose={onClose}
      main={{ label: "Add", run: (dialog) => submitInDialog(form, dialog, add) }}
    >
      <Box sx={{ display: "grid", gridTemplateColumns: "1fr 1fr", gap: 3 }}>
        {labels.map(([name, label]) => (
          <StackedField
            key={name}
            label={label}
            required={name === "action_name"}
            error={form.errors.get(name)}
            id={form.idOf(name)}
          >
            {(field) => (
              <TextInput
                {...field}
                autoFocus={name === "action_name"}
                code={name === "action_name"}
                value={form.values[name]}
                onChange={(value) => form.set(name, value)}
                onBlur={() => form.leave(name)}
              />
            )}
          </StackedField>
        ))}
      </Box>
    </DialogFrame>
  );
}

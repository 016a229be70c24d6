import { useState } from "react";
import type { ContentObject } from "#content/objects";
import { DialogFrame, StackedField, TextInput } from "#shell/widgets";
import { saveSearch } from "./saved-search.ts";

interface SaveSearchDialogProps {
  /** The file that gets a new version; without one a new file is made. */
  target: ContentObject | null;
  onClose(): void;
}

/** Asks for the name of a search and saves it. */
export default function SaveSearchDialog({ target, onClose }: SaveSearchDialogProps) {
  const [name, setName] = useState(target?.name ?? "");
  const save = async () => {
    if (await saveSearch(name.trim(), target)) onClose();
  };
  return (
    <DialogFrame
      open
      title={target ? `Save ${target.name}` : "Save search"}
      width="small"
      onClose={onClose}
      main={{ label: "Save", run: save, disabled: name.trim() === "" }}
    >
      <StackedField
        label="Name"
        hint={
          target
            ? "The search becomes a new version of its file."
            : "All users of the subscription can open it."
        }
      >
        {(field) => <TextInput {...field} value={name} onChange={setName} autoFocus />}
      </StackedField>
    </DialogFrame>
  );
}

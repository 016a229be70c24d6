/*
 * Takes pasted JSON and a name, stores the JSON as a file and attaches it to the document as a
 * viewer rendition. Each step needs the one before: the name is checked first, then the content is
 * stored, then the version is confirmed, and last the rendition is added. A failure on the way
 * keeps the dialog open with its entries.
 */
import { Box } from "@mui/material";
import { useId, useState } from "react";
import { type ContentObject, confirmAddition } from "#content/objects";
import { addRendition, type Rendition } from "#content/renditions";
import { storeContent } from "#content/upload";
import { notify } from "#shell/context";
import { ImportJsonDialog, type RunningDialog, StackedField, TextInput } from "#shell/widgets";

interface ImportRenditionDialogProps {
  object: ContentObject;
  /** The document's content, whose storage generation the new rendition shares. */
  primary: Rendition | undefined;
  onClose(): void;
}

/** Adds pasted JSON to a document as a rendition for its viewer. */
export default function ImportRenditionDialog({ object, primary, onClose }: ImportRenditionDialogProps) {
  const [name, setName] = useState("");
  const [error, setError] = useState<string>();
  // Shared by the field and `save`, which uses it to focus the input when the name is missing.
  const nameId = useId();
  const save = async (json: object, { signal, stay, closeIf }: RunningDialog) => {
    if (name.trim() === "") {
      setError("Enter a name, such as viewer_data.");
      document.getElementById(nameId)?.focus();
      return stay();
    }
    const blob = new Blob([JSON.stringify(json, null, 2)], { type: "application/json" });
    // A primary rendition with a `source` gives "v3", one without gives "v2". With no primary the
    // generation is undefined, and the choice is left to `storeContent`.
    const generation = primary && (primary.source ? "v3" : "v2");
    const content = await storeContent(blob, `${name}.json`, { generation });
    if (!content.ok) {
      notify("error", `The JSON could not be uploaded.|${content.reason}`);
      return stay();
    }
    const version = await confirmAddition(object);
    // The dialog may have been aborted during the upload or the confirmation, so the signal is
    // checked just before adding.
    if (!version || signal.aborted) return stay();
    const isAdded = await addRendition(version, {
      name,
      ...content.data,
      rendition_type: "viewer_rendition",
    });
    if (isAdded) notify("success", `${object.name} has the rendition ${name}.`);
    return closeIf(isAdded);
  };
  return (
    <ImportJsonDialog
      open
      onSave={save}
      onClose={onClose}
      extraFields={
        <Box sx={{ mb: 3 }}>
          <StackedField id={nameId} label="Name" required error={error}>
            {(field) => (
              <TextInput
                {...field}
                value={name}
                onChange={(typed) => {
                  setName(typed);
                  // Typing clears the message, which would otherwise remain until the next save.
                  setError(undefined);
                }}
              />
            )}
          </StackedField>
        </Box>
      }
    />
  );
}

import { Box } from "@mui/material";
import { useId, useState } from "react";
import { type ContentObject, sendChange } from "#content/objects";
import { storeContent } from "#content/upload";
import { notify } from "#shell/context";
import { ImportJsonDialog, StackedField, TextInput } from "#shell/widgets";
import { renditionsPath } from "./rendition.ts";

interface ImportRenditionDialogProps {
  object: ContentObject;
  onClose(): void;
}

/** Adds pasted JSON to a document as a rendition for its viewer. */
export default function ImportRenditionDialog({ object, onClose }: ImportRenditionDialogProps) {
  const [name, setName] = useState("");
  const [error, setError] = useState<string>();
  const nameId = useId();
  const save = async (json: object): Promise<boolean> => {
    if (name.trim() === "") {
      setError("Enter a name, such as viewer_data.");
      document.getElementById(nameId)?.focus();
      return false;
    }
    const blob = new Blob([JSON.stringify(json, null, 2)], { type: "application/json" });
    const content = await storeContent(blob, `${name}.json`);
    if ("message" in content) {
      notify("error", `The JSON isn't uploaded.|${content.message}`);
      return false;
    }
    const rendition = { name, ...content, rendition_type: "viewer_rendition" };
    const { message } = await sendChange("post", renditionsPath(object), rendition);
    if (message !== undefined) return false;
    notify("success", `${object.name} has the rendition ${name}.`);
    onClose();
    return true;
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

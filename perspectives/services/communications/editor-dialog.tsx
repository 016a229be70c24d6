import { Alert, Box } from "@mui/material";
import { useState } from "react";
import { askEditor, documentEditorUrl, EditorFrame } from "#content/document-editor";
import { DialogFrame } from "#shell/widgets";
import type { DesignResource } from "./resources.ts";

/** Milliseconds. An editor that didn't load mustn't keep its dialog open. */
const closingTimeout = 2000;

const unsaved = "The document has changes that aren't saved.";

/** A communication in the service's document editor. Closing it asks the editor for unsaved changes. */
export function EditorDialog({ communication, onClose }: { communication: DesignResource; onClose(): void }) {
  const [problem, setProblem] = useState("");
  const url = documentEditorUrl(communication.id);

  async function close(): Promise<void> {
    if (problem === unsaved) return onClose();
    const hasChanged = await askEditor("hasChanged", closingTimeout);
    if (hasChanged.ok && hasChanged.data) setProblem(unsaved);
    else onClose();
  }

  async function save(): Promise<void> {
    const saved = await askEditor("save");
    if (!saved.ok) setProblem(saved.reason);
    else if (saved.data === false) setProblem("The document wasn't saved.");
    else onClose();
  }

  return (
    <DialogFrame
      open
      title={`Edit ${communication.name}`}
      width="large"
      closeLabel={problem === unsaved ? "Discard changes" : "Close"}
      hasEntries={problem === unsaved}
      onClose={close}
      main={{ label: "Save and close", run: save, disabled: !url.ok }}
    >
      <Box sx={{ display: "flex", flexDirection: "column", gap: 2, height: url.ok ? "64vh" : "auto" }}>
        {problem && <Alert severity="warning">{problem}</Alert>}
        <EditorFrame url={url} />
      </Box>
    </DialogFrame>
  );
}

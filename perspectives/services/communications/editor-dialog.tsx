import { Alert, Box } from "@mui/material";
import { useState } from "react";
import { askEditor, documentEditorUrl, EditorFrame } from "#content/document-editor";
import {
  confirmLeave,
  DialogFrame,
  EditorGroupContext,
  type Ending,
  type RunningDialog,
} from "#shell/widgets";
import type { DesignResource } from "./resources.ts";

const editorGroup = Symbol("communication");

/** A communication in the service's document editor. */
export function EditorDialog({ communication, onClose }: { communication: DesignResource; onClose(): void }) {
  const [problem, setProblem] = useState("");
  const url = documentEditorUrl(communication.id);

  async function save(dialog: RunningDialog): Promise<Ending> {
    const saved = await askEditor("save");
    if (saved.ok && saved.data !== false) return dialog.close();
    return dialog.stay(() => setProblem(saved.ok ? "The document wasn't saved." : saved.reason));
  }

  return (
    <DialogFrame
      open
      title={`Edit ${communication.name}`}
      width="large"
      closeLabel="Close"
      onClose={(isSaved) => (isSaved ? onClose() : confirmLeave(onClose, editorGroup))}
      main={{ label: "Save and close", run: save, disabled: !url.ok }}
    >
      <Box sx={{ display: "flex", flexDirection: "column", gap: 2, height: url.ok ? "64vh" : "auto" }}>
        {problem && <Alert severity="warning">{problem}</Alert>}
        <EditorGroupContext value={editorGroup}>
          <EditorFrame url={url} />
        </EditorGroupContext>
      </Box>
    </DialogFrame>
  );
}

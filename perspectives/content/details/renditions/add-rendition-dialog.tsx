/*
 * Asks for one file and a name, uploads the file and attaches it to the document as a secondary
 * rendition. If the content gets stored but the rendition is refused, the dialog opens anew with
 * the stored file and the name, so that the entry can be corrected.
 */
import { styled } from "@mui/material";
import { useState } from "react";
import { type ContentObject, confirmAddition } from "#content/objects";
import { addRendition } from "#content/renditions";
import { FileList, type StoredFiles, useUploads } from "#content/upload";
import { DialogFrame, openDialog, type RunningDialog, StackedField, TextInput } from "#shell/widgets";

const Body = styled("div")({ display: "grid", gap: 12 });

interface AddRenditionDialogProps {
  object: ContentObject;
  /** The file, when its content is stored but the service refused the rendition. */
  stored?: StoredFiles;
  /** The name that was entered for it. */
  draftName?: string;
  onClose(): void;
}

/** Adds a file to a document that holds the same content in another form. */
export default function AddRenditionDialog({
  object,
  stored = new Map(),
  draftName,
  onClose,
}: AddRenditionDialogProps) {
  // The keys of `stored` are the files themselves, so a reopened dialog already shows its file.
  const [files, setFiles] = useState<readonly File[]>([...stored.keys()]);
  // Undefined until something is typed, and until then the name follows the chosen file. An
  // emptied field is "" and stays empty, which disables Add.
  const [typedName, setName] = useState(draftName);
  const runUploads = useUploads(stored);
  const name = (typedName ?? files[0]?.name ?? "").trim();
  const add = (dialog: RunningDialog) =>
    runUploads(dialog, {
      files,
      async create(_, content, signal) {
        const version = await confirmAddition(object);
        // False tells the upload run that no rendition was added, be it for want of a version or
        // after an abort.
        if (!version || signal.aborted) return false;
        return addRendition(version, { name, ...content, rendition_type: "secondary" });
      },
      successText: () => `${object.name} has the rendition ${name}.`,
      correct: (refused) =>
        openDialog((close) => (
          <AddRenditionDialog object={object} stored={refused} draftName={name} onClose={close} />
        )),
    });
  return (
    <DialogFrame
      open
      title={`Add rendition to ${object.name}`}
      hasEntries={files.length > 0}
      onClose={onClose}
      main={{ label: "Add", run: add, disabled: files.length === 0 || name === "" }}
    >
      <Body>
        <FileList single files={files} onChange={setFiles} />
        <StackedField label="Name" required>
          {(field) => <TextInput {...field} value={typedName ?? files[0]?.name ?? ""} onChange={setName} />}
        </StackedField>
      </Body>
    </DialogFrame>
  );
}

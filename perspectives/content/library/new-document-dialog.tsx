import { styled } from "@mui/material";
import { useState } from "react";
import {
  ObjectFields,
  type ObjectMembers,
  TypeChoice,
  textAttribute,
  useObjectForm,
} from "#content/attributes";
import { type ContentObject, createObject } from "#content/objects";
import { createPublication, type StoredContent } from "#content/publications";
import type { StoredFiles } from "#content/upload";
import { FileList, renditionsOf, useUploads } from "#content/upload";
import { DialogFrame, openDialog, type RunningDialog, StackedField, submitInDialog } from "#shell/widgets";
import { focusName } from "./focus-name.ts";

const Body = styled("div")({ display: "grid", gap: 12 });

const name = textAttribute("name", "Name", { required: true });
const description = textAttribute("description", "Description", { hasLines: true });

/** What was entered for documents that the service refused. */
interface Draft {
  type: string;
  members: ObjectMembers;
  stored: StoredFiles;
}

interface NewDocumentDialogProps {
  folder: ContentObject;
  files?: readonly File[];
  draft?: Draft;
  onClose(): void;
}

/** Creates a file object for each of some files. */
export default function NewDocumentDialog({
  folder,
  files: given = [],
  draft,
  onClose,
}: NewDocumentDialogProps) {
  const [files, setFiles] = useState(given);
  const [type, setType] = useState(draft?.type ?? "cms_file");
  const runUploads = useUploads(draft?.stored);
  const [first, second] = files;
  const form = useObjectForm({
    type,
    own: second ? [description] : [name, description],
    object: { name: first?.name ?? "", ...draft?.members },
    isNew: true,
  });

  const create = async (file: File, members: ObjectMembers, content: StoredContent): Promise<boolean> => {
    const data = {
      name: file.name,
      ...members,
      parent_folder_id: folder.id,
      renditions: renditionsOf(file.name, content),
    };
    const created = await createObject("file", type, data);
    if (created.ok) createPublication({ object: created.data, name: file.name, content }, "on-create");
    return created.ok;
  };

  const upload = (dialog: RunningDialog) => {
    const members = form.members();
    return runUploads(dialog, {
      files,
      create: (file, content) => create(file, members, content),
      successText: ({ length, 0: only }) =>
        length > 1 ? `Created ${length} documents.` : `Created ${members.name ?? only?.name}.`,
      correct: (refused) =>
        openDialog((close) => (
          <NewDocumentDialog
            folder={folder}
            files={[...refused.keys()]}
            draft={{ type, members, stored: refused }}
            onClose={close}
          />
        )),
    });
  };

  return (
    <DialogFrame
      open
      title={second ? `Create ${files.length} documents` : "Create document"}
      hasEntries={files.length > 0 || form.changed.length > 0}
      onClose={onClose}
      main={{
        label: "Create",
        run: (dialog) => submitInDialog(form, dialog, () => upload(dialog)),
        disabled: first === undefined || !form.isReady,
      }}
    >
      <Body>
        <FileList files={files} onChange={setFiles} />
        <StackedField label="Type">
          {(field) => <TypeChoice {...field} category="file" value={type} onChange={setType} />}
        </StackedField>
        <div ref={focusName}>
          <ObjectFields form={form} stacked />
        </div>
      </Body>
    </DialogFrame>
  );
}

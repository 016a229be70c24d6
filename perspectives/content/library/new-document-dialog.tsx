import { styled } from "@mui/material";
import { useRef, useState } from "react";
import {
  ObjectFields,
  type ObjectMembers,
  TypeChoice,
  textAttribute,
  useObjectForm,
} from "#content/attributes";
import { type ContentObject, readContentObject } from "#content/objects";
import { createPublication, type StoredContent } from "#content/publications";
import type { StoredFiles } from "#content/upload";
import { FileList, renditionsOf, useUploads } from "#content/upload";
import { request, serviceRequest } from "#shell/net";
import { DialogFrame, openDialog, StackedField } from "#shell/widgets";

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
  const uploads = useUploads(onClose);
  /** What the storage service has already. */
  const stored = useRef(new Map(draft?.stored));
  const [first, second] = files;
  const form = useObjectForm({
    type,
    own: second ? [description] : [name, description],
    object: { name: first?.name ?? "", ...draft?.members },
    isNew: true,
  });

  const create = async (file: File, members: ObjectMembers, content: StoredContent): Promise<boolean> => {
    stored.current.set(file, content);
    const data = {
      name: file.name,
      ...members,
      parent_folder_id: folder.id,
      renditions: renditionsOf(file.name, content),
    };
    const { data: answer } = await request(
      serviceRequest("post", `/cms/instances/file/${type}`, { data, isAction: true }),
    );
    const object = readContentObject(answer);
    if (object) createPublication({ object, name: file.name, content }, "on-create");
    return object !== null;
  };

  const upload = (): Promise<boolean> => {
    const members = form.members();
    return uploads.run({
      files,
      stored: stored.current,
      create: (file, content) => create(file, members, content),
      success: second ? `Created ${files.length} documents.` : `Created ${members.name}.`,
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
      onClose={uploads.close}
      main={{
        label: "Create",
        run: () => form.submit(upload),
        disabled: first === undefined || form.state !== "ready",
      }}
    >
      <Body>
        <FileList files={files} onChange={setFiles} />
        <StackedField label="Type">
          {(field) => <TypeChoice {...field} category="file" value={type} onChange={setType} />}
        </StackedField>
        <div>
          <ObjectFields form={form} stacked />
        </div>
      </Body>
    </DialogFrame>
  );
}

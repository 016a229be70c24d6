import { styled } from "@mui/material";
import { useState } from "react";
import { ObjectFields, textAttribute, useObjectForm } from "#content/attributes";
import { type ContentObject, objectPath, readContentObject } from "#content/objects";
import { FileList, renditionsOf, type StoredFiles, useUploads } from "#content/upload";
import { notify } from "#shell/context";
import { request, serviceRequest } from "#shell/net";
import { DialogFrame, openDialog } from "#shell/widgets";

const Body = styled("div")({ display: "grid", gap: 12 });

const own = [
  textAttribute("name", "Name", { required: true }),
  textAttribute("description", "Description", { hasLines: true }),
  textAttribute("version_label", "Labels", { repeating: true }),
];

interface NewVersionDialogProps {
  /** The latest version, with the values that the new one begins with. */
  object: ContentObject;
  /** Its file, when the content is stored but the service refused the version. */
  stored?: StoredFiles;
  onCreated(version: ContentObject): void;
  onClose(): void;
}

/** Puts a new version on top of a file. */
export default function NewVersionDialog({
  object,
  stored = new Map(),
  onCreated,
  onClose,
}: NewVersionDialogProps) {
  const [files, setFiles] = useState<readonly File[]>([...stored.keys()]);
  const uploads = useUploads(onClose);
  const form = useObjectForm({ type: object.type, own, object, isNew: false });

  const upload = (): Promise<boolean> => {
    const members = form.members({ withUnchanged: true });
    return uploads.run({
      files,
      stored,
      async create(file, content) {
        notify("success", "Success - uploaded file to CSS service");
        const { parent_folder_id } = object;
        const data = { ...members, parent_folder_id, renditions: renditionsOf(file.name, content) };
        const path = `${objectPath(object)}/nextVersion`;
        const answer = await request(serviceRequest("post", path, { data, isAction: true }));
        const version = readContentObject(answer.data);
        if (version) onCreated(version);
        return version !== null;
      },
      success: `${object.name} has a new version.`,
      correct: (refused) =>
        openDialog((close) => (
          <NewVersionDialog
            object={{ ...object, ...members } as ContentObject}
            stored={refused}
            onCreated={onCreated}
            onClose={close}
          />
        )),
    });
  };

  return (
    <DialogFrame
      open
      title={`Create version of ${object.name}`}
      onClose={uploads.close}
      main={{
        label: "Create",
        run: () => form.submit(upload),
        disabled: files.length === 0 || form.state !== "ready",
      }}
    >
      <Body>
        <FileList single files={files} onChange={setFiles} />
        <div>
          <ObjectFields form={form} stacked />
        </div>
      </Body>
    </DialogFrame>
  );
}

import { styled } from "@mui/material";
import { useState } from "react";
import {
  mergeMembers,
  ObjectFields,
  type ObjectMembers,
  storedMembers,
  textAttribute,
  useObjectForm,
  withLastingTraits,
} from "#content/attributes";
import {
  type ContentObject,
  confirmNewVersion,
  createVersion,
  fetchObject,
  objectPath,
} from "#content/objects";
import { FileList, renditionsOf, type StoredFiles, useUploads } from "#content/upload";
import { notify } from "#shell/context";
import {
  DialogFrame,
  LoadStatus,
  openDialog,
  type RunningDialog,
  submitInDialog,
  useLoad,
} from "#shell/widgets";

const Body = styled("div")({ display: "grid", gap: 12 });

const own = [
  textAttribute("name", "Name", { required: true }),
  textAttribute("description", "Description", { hasLines: true }),
  textAttribute("version_label", "Labels", { repeating: true }),
];

/** Labels belong to one version, so a new one starts without any. */
const withoutLabels = (object: ContentObject): ObjectMembers => ({ ...object, version_label: [] });

const extension = /\.[a-z][a-z\d]{1,4}$/i;
const extensionOf = (name = ""): string => name.match(extension)?.[0].toLowerCase() ?? "";
const stemOf = (name: unknown): string => String(name).replace(extension, "");

interface NewVersionDialogProps {
  /** The latest version, as a list shows it. */
  object: ContentObject;
  /** What was changed for a version that the service refused. */
  draft?: ObjectMembers;
  /** Its file, when the content is stored but the service refused the version. */
  stored?: StoredFiles;
  onCreated(version: ContentObject): void;
  onClose(): void;
}

/** Puts a new version on top of a file. */
export default function NewVersionDialog({
  object,
  draft = {},
  stored = new Map(),
  onCreated,
  onClose,
}: NewVersionDialogProps) {
  const [files, setFiles] = useState<readonly File[]>([...stored.keys()]);
  const runUploads = useUploads(stored);
  // A list row may be stale or incomplete.
  const current = useLoad(object.id, async (signal) => {
    const whole = await fetchObject(objectPath(object), { signal, quiet: true });
    return whole.ok ? withLastingTraits(whole.data) : whole;
  });
  const initial = mergeMembers(withoutLabels(current.data ?? object), draft);
  const form = useObjectForm({ type: object.type, own, object: initial, isNew: false });

  const choose = (chosen: readonly File[]) => {
    setFiles(chosen);
    const [former, given] = [extensionOf(String(form.values.name)), extensionOf(chosen[0]?.name)];
    const stem = stemOf(form.values.name);
    // A download opens in the program that its extension names. A name that the user has entered stays.
    if (former && given && former !== given && stem === stemOf(form.original.name))
      form.set("name", stem + given);
  };

  const upload = (dialog: RunningDialog) => {
    const edits = mergeMembers(draft, form.members());
    return runUploads(dialog, {
      files,
      async create(file, content, signal) {
        notify("success", "Success - uploaded file to CSS service");
        // The new version gets all values, and they may have changed during the upload.
        const latest = await confirmNewVersion(current.data ?? object);
        if (!latest.ok || signal.aborted) return false;
        if (!latest.data) {
          notify("error", `Version ${object.version_no} of ${object.name} was deleted meanwhile.`);
          return false;
        }
        const members = mergeMembers(storedMembers(form.model, withoutLabels(latest.data)), edits);
        const { parent_folder_id } = latest.data;
        const data = { ...members, parent_folder_id, renditions: renditionsOf(file.name, content) };
        const version = await createVersion(latest.data, data);
        if (version.ok) onCreated(version.data);
        return version.ok;
      },
      successText: () => `${object.name} has a new version.`,
      correct: (refused) =>
        openDialog((close) => (
          <NewVersionDialog
            object={object}
            draft={edits}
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
      hasEntries={files.length > 0 || form.changed.length > 0}
      onClose={onClose}
      main={{
        label: "Create",
        run: (dialog) => submitInDialog(form, dialog, () => upload(dialog)),
        disabled: files.length === 0 || !current.data || !form.isReady,
      }}
    >
      <Body>
        <FileList single files={files} onChange={choose} />
        <div>
          <LoadStatus load={current} name="current values" skeleton />
          {current.data && <ObjectFields form={form} stacked />}
        </div>
      </Body>
    </DialogFrame>
  );
}

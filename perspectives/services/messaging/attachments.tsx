import { Alert, Button, Chip } from "@mui/material";
import { LinkIcon, PaperclipIcon, XIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { chooseFiles } from "#base/file";
import type { Attachment } from "#perspectives/services/clients/messaging";
import { fetchAttachment, readAttachment } from "#perspectives/services/clients/messaging";
import { notify } from "#shell/context";
import {
  BusyButton,
  type BusyKeys,
  FormDialog,
  openDialog,
  type RunningDialog,
  StackedRow,
  TextInput,
  useForm,
  webAddress,
} from "#shell/widgets";

interface AttachmentsProps {
  value: readonly Attachment[];
  onChange(value: readonly Attachment[]): void;
  /** Has "attach" while files are read, which takes a while for large ones. */
  busy: BusyKeys;
}

/** The files of a job, from the disk or from an address. */
export function Attachments({ value, onChange, busy }: AttachmentsProps) {
  const isReading = busy.has("attach");
  async function attachFiles() {
    const files = await chooseFiles("");
    const results = await busy.during("attach", () =>
      Promise.all(files.map((file) => readAttachment(file, file.name))),
    );
    for (const result of results) if (!result.ok) notify("error", result.reason);
    onChange([...value, ...results.flatMap((result) => (result.ok ? [result.data] : []))]);
  }
  const attachFromUrl = () =>
    openDialog((onClose) => <UrlDialog onAdd={(added) => onChange([...value, added])} onClose={onClose} />);

  return (
    <div className="buttons">
      <BusyButton startIcon={<PaperclipIcon />} busy={isReading} onClick={attachFiles}>
        Attach file
      </BusyButton>
      <Button startIcon={<LinkIcon />} disabled={isReading} onClick={attachFromUrl}>
        Attach from URL
      </Button>
      {value.map(({ name, type }, index) => (
        <Chip
          // biome-ignore lint/suspicious/noArrayIndexKey: names may repeat, and a chip has no state.
          key={index}
          size="small"
          label={`${name} (${type})`}
          disabled={isReading}
          onDelete={() => onChange(value.toSpliced(index, 1))}
          deleteIcon={<XIcon size={14} aria-label={`Remove ${name}`} />}
        />
      ))}
    </div>
  );
}

function UrlDialog({ onAdd, onClose }: { onAdd(attachment: Attachment): void; onClose(): void }) {
  const [problem, setProblem] = useState("");
  const form = useForm({ url: "", name: "" }, { url: webAddress("URL", true), name: { label: "File name" } });
  async function addAttachmentFromUrl({ url, name }: typeof form.values, dialog: RunningDialog) {
    const result = await fetchAttachment(url.trim(), name.trim(), dialog.signal);
    if (!result.ok) return dialog.stay(() => setProblem(result.reason));
    return dialog.close(() => onAdd(result.data));
  }
  return (
    <FormDialog
      form={form}
      title="Attach from URL"
      verb="Attach"
      width="small"
      onSave={addAttachmentFromUrl}
      onClose={onClose}
    >
      <StackedRow form={form} name="url">
        {(field) => <TextInput {...field} code autoFocus />}
      </StackedRow>
      <StackedRow form={form} name="name" help="Its extension tells the service the format.">
        {(field) => <TextInput {...field} placeholder="attachment" />}
      </StackedRow>
      {problem && <Alert severity="error">{problem}</Alert>}
    </FormDialog>
  );
}

import { Alert, Box, Button, IconButton, styled } from "@mui/material";
import { PlusIcon, TrashIcon } from "@phosphor-icons/react";
import { type DragEvent, type ReactNode, useRef, useState } from "react";
import { chooseFiles } from "#base/file";
import { mapResult, type Result } from "#base/result";
import { ObjectIcon } from "#content/objects";
import { droppedFiles } from "#content/upload";
import type { FileReference } from "#perspectives/services/clients/capture";
import { tokens } from "#shell/theme";
import { DialogFrame, type RunningDialog } from "#shell/widgets";
import { type JobContext, JobStatus, useJob } from "./job.tsx";
import { inPageOrder, uploadFiles } from "./upload-files.ts";

const jpegTypes = ".jpg,.jpeg";
const allTypes = `${jpegTypes},.tif,.tiff,.pdf,.png`;

const Area = styled("fieldset")(({ theme }) => ({
  minWidth: 0,
  margin: 0,
  padding: 8,
  border: `1px dashed ${theme.vars.palette.edge}`,
  borderRadius: tokens.radius.control,
  color: theme.vars.palette.soft,
  "& legend": { ...theme.typography.caption, padding: "0 4px" },
  "& ul": { display: "flex", flexWrap: "wrap", maxHeight: 250, margin: 0, padding: 0, overflow: "auto" },
  "& li": {
    position: "relative",
    display: "block",
    width: "100%",
    height: 100,
    padding: 2,
    boxSizing: "border-box",
    "@media (width <= 750px)": { width: "25%" },
    "@media (width <= 500px)": { width: "50%" },
    "@media (width <= 400px)": { width: "100%", marginBottom: 4 },
  },
  "& .file": {
    display: "grid",
    placeContent: "center",
    justifyItems: "center",
    height: "100%",
    padding: "0 8px",
    overflow: "hidden",
    overflowWrap: "anywhere",
    borderRadius: tokens.radius.control,
    background: theme.vars.palette.sunken,
    color: theme.vars.palette.ink,
  },
  "& li button": { position: "absolute", top: 6, right: 6, ...tokens.hiddenFromAfar },
  "& li:is(:hover, :focus-within)": { "& .file": { opacity: 0.55 }, "& button": { opacity: 1 } },
}));

interface ScanInputProps {
  files: readonly File[];
  isJpegOnly?: boolean;
  onChange(files: readonly File[]): void;
}

/** The files of one document: chosen, or dropped here. */
function ScanInput({ files, isJpegOnly, onChange }: ScanInputProps) {
  const add = (added: readonly File[]) => added.length > 0 && onChange([...files, ...inPageOrder(added)]);
  const addButton = useRef<HTMLButtonElement>(null);
  function remove(index: number): void {
    onChange(files.toSpliced(index, 1));
    addButton.current?.focus();
  }
  function drop(event: DragEvent): void {
    event.preventDefault();
    add(droppedFiles(event.dataTransfer));
  }
  return (
    <Area onDragOver={(event) => event.preventDefault()} onDrop={drop}>
      <legend>Scanned images or documents</legend>
      <ul>
        {files.map(({ name, type }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be there twice.
          <li key={index}>
            <div className="file">
              <ObjectIcon object={{ category: "file", mime_type: type }} />
              {name}
            </div>
            <IconButton aria-label={`Remove ${name}`} onClick={() => remove(index)}>
              <TrashIcon size={16} />
            </IconButton>
          </li>
        ))}
      </ul>
      <Button
        ref={addButton}
        variant="text"
        autoFocus
        startIcon={<PlusIcon size={16} />}
        onClick={() => chooseFiles(isJpegOnly ? jpegTypes : allTypes).then(add)}
      >
        {files.length === 0 ? "Choose files" : "Add files"}
      </Button>{" "}
      or drop them here
    </Area>
  );
}

interface CaptureUploadFormProps {
  ifChanged(): void;
  callback(files: readonly File[]): void;
  submitLabel: string;
  isDisabled?: boolean;
  callback2?(files: readonly File[]): void;
  /** Without it there is no second button. */
  submitLabel2?: string;
  isDisabled2?: boolean;
  /** Further fields, above the buttons. */
  children?: ReactNode;
}

export function CaptureUploadForm(props: CaptureUploadFormProps) {
  const [files, setFiles] = useState<readonly File[]>([]);
  const isEmpty = files.length === 0;
  return (
    <>
      <ScanInput
        files={files}
        onChange={(chosen) => {
          setFiles(chosen);
          props.ifChanged();
        }}
      />
      {props.children}
      {files.length > 1 && props.callback2 && !props.isDisabled2 && (
        <Alert severity="warning">
          One workflow gets all these files, and may read them as the pages of one document. Start it for each
          separate document.
        </Alert>
      )}
      <Box sx={{ display: "flex", flexWrap: "wrap", gap: 2 }}>
        <Button
          variant="contained"
          color="primary"
          disabled={isEmpty || props.isDisabled}
          onClick={() => props.callback(files)}
        >
          {props.submitLabel}
        </Button>
        {props.submitLabel2 && (
          <Button disabled={isEmpty || props.isDisabled2} onClick={() => props.callback2?.(files)}>
            {props.submitLabel2}
          </Button>
        )}
      </Box>
    </>
  );
}

interface UploadDialogProps {
  title: string;
  /** Refuses files of other types. */
  isJpegOnly?: boolean;
  /** What follows the upload. The dialog closes when it succeeds. */
  onUploaded(files: FileReference[], context: JobContext): Promise<Result<unknown>>;
  onClose(): void;
  /** Further fields. */
  children?: ReactNode;
}

export function UploadDialog({ title, isJpegOnly, onUploaded, onClose, children }: UploadDialogProps) {
  const [files, setFiles] = useState<readonly File[]>([]);
  const job = useJob();
  const run = async (dialog: RunningDialog) => {
    const done = await job.run(async (context) => {
      const uploaded = await uploadFiles(files, context, isJpegOnly);
      const used = uploaded.ok ? await onUploaded(uploaded.data, context) : uploaded;
      return mapResult(used, () => true);
    });
    return dialog.closeIf(done === true);
  };
  return (
    <DialogFrame
      open
      draggable
      title={title}
      hasEntries={files.length > 0}
      onClose={onClose}
      main={{ label: "Upload", disabled: files.length === 0, run }}
    >
      <Box sx={{ display: "grid", gridTemplateColumns: "minmax(0, 1fr)", gap: 3 }}>
        <ScanInput files={files} isJpegOnly={isJpegOnly} onChange={setFiles} />
        {files.length > 1 && (
          <Alert severity="warning">
            These files are read as the pages of one document. Upload separate documents one at a time.
          </Alert>
        )}
        {children}
        <JobStatus job={job} />
      </Box>
    </DialogFrame>
  );
}

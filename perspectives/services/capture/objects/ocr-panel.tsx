/*
 * Runs text recognition on one library object with settings the user can edit, then offers the
 * outcome for download and shows it when it is plain text. A click starts recognize as a job: it
 * gets a session copy of the object, has runFullPageOcr work on it, and fetches the file whose id
 * comes back. Each step returns a Result, and the first failure ends the chain. The output enters
 * the state after the job has delivered it.
 */
import { Button } from "@mui/material";
import { DownloadSimpleIcon, ScanIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { fileExtension, saveDocument } from "#base/file";
import { type Result, success } from "#base/result";
import {
  getCaptureSessionFile,
  type OcrSettings,
  runFullPageOcr,
} from "#perspectives/services/clients/capture";
import { BusyButton, CheckInput, Choice, FieldGrid, StackedField, TextInput, TextView } from "#shell/widgets";
import { type JobContext, JobStatus, useJob } from "../upload/job.tsx";
import { ObjectScreen, type PanelProps, useSessionCopy } from "./object-file.tsx";

/**
 * Required makes every setting present, so each bound input starts with a defined value.
 */
const defaults: Required<OcrSettings> = {
  outputVersion: "Pdf",
  country: "USA",
  processingMode: "VoteOcrAndEText",
  compression: "Medium",
  imageSelection: "OriginalImage",
  autoRotate: true,
  newEngine: false,
};

const outputs = [
  { val: "Pdf", label: "Searchable PDF" },
  { val: "Text", label: "Text" },
];

/**
 * The const assertion keeps the keys as literal types, which lets bind accept them and type each
 * input's value.
 */
const textSettings = [
  ["country", "Country"],
  ["processingMode", "Processing mode"],
  ["compression", "Compression"],
  ["imageSelection", "Image selection"],
] as const;

/**
 * The blob serves the download; text is set for text output alone and decides whether the text
 * view appears.
 */
interface Output {
  name: string;
  content: Blob;
  text?: string;
}

/** Recognizes the text of a file of the library. */
export default function OcrPanel(props: PanelProps) {
  const { object } = props;
  const [settings, setSettings] = useState(defaults);
  const [output, setOutput] = useState<Output>();
  const copy = useSessionCopy(object);
  const job = useJob();
  // Gives an input the value and change handler of one setting, both typed by its key.
  const bind = <Key extends keyof OcrSettings>(key: Key) => ({
    value: settings[key],
    onChange: (value: Required<OcrSettings>[Key]) => setSettings({ ...settings, [key]: value }),
  });

  async function recognize(context: JobContext): Promise<Result<Output>> {
    // Clearing first keeps the download of an earlier run from staying on screen while this one
    // runs or after it fails.
    setOutput(undefined);
    const fileId = await copy(context, (files) => {
      context.report("Recognizing the text");
      return runFullPageOcr(files, settings, context.options);
    });
    if (!fileId.ok) return fileId;
    const file = await getCaptureSessionFile(fileId.data, "blob", context.options);
    if (!file.ok) return file;
    // These are the settings of the render in which the run was started, so edits during the run
    // don't alter the name or the handling of its output. Any output other than "Text" is named as
    // a PDF. An empty text is kept as "", which differs from undefined and leads to the message
    // that no text was found.
    const isText = settings.outputVersion === "Text";
    const name = `${object.name.replace(fileExtension, "")}.${isText ? "txt" : "pdf"}`;
    return success({ name, content: file.data, text: isText ? await file.data.text() : undefined });
  }

  return (
    <ObjectScreen {...props} tag="Capture">
      <FieldGrid columns={3}>
        <StackedField label="Output">
          {(field) => <Choice {...field} {...bind("outputVersion")} choices={outputs} />}
        </StackedField>
        {textSettings.map(([key, label]) => (
          <StackedField key={key} label={label}>
            {(field) => <TextInput {...field} {...bind(key)} />}
          </StackedField>
        ))}
      </FieldGrid>
      <div className="buttons">
        <CheckInput label="Rotate pages automatically" {...bind("autoRotate")} />
        <CheckInput label="Use the new engine (English only)" {...bind("newEngine")} />
      </div>
      <div className="buttons">
        <BusyButton
          variant="contained"
          color="primary"
          startIcon={<ScanIcon size={16} />}
          busy={job.progress !== undefined}
          onClick={() => job.run(recognize).then((result) => result && setOutput(result))}
        >
          Recognize text
        </BusyButton>
        {output && (
          <Button
            startIcon={<DownloadSimpleIcon size={16} />}
            onClick={() => saveDocument(output.name, output.content, output.content.type)}
          >
            Download {output.name}
          </Button>
        )}
      </div>
      <JobStatus job={job} />
      {output?.text !== undefined && <TextView text={output.text.trim() || "No text was found."} />}
    </ObjectScreen>
  );
}

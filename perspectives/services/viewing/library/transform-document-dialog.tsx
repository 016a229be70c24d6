/*
 * Lets the user pick a source and a format, then has `transformDocument` do the work and save the
 * file. `DialogFrame` calls `run` with a signal, which is passed on so that the work can be
 * stopped. A failure leaves the dialog open with its reason; success closes it after a
 * notification with the name of the file.
 */
import { Box } from "@mui/material";
import { useState } from "react";
import type { ObjectPanelProps } from "#content/panels";
import type { ExportFormat } from "#content/publications";
import { notify } from "#shell/context";
import {
  Choice,
  DialogFrame,
  FieldGrid,
  LoadStatus,
  ProgressWithLabel,
  type RunningDialog,
  StackedField,
  useLoad,
} from "#shell/widgets";
import { FormatField } from "../exports/format-field.tsx";
import { findSources, transformDocument } from "../exports/transform.ts";
import { MessageLine } from "../publication/publication-status.tsx";

/** Converts a document of the library to PDF or TIFF, and downloads the result. Closing it stops the work. */
export default function TransformDocumentDialog({ object, onClose }: ObjectPanelProps & { onClose(): void }) {
  const load = useLoad(object.id, (signal) => findSources(object, signal));
  // Empty while the sources load and after a failure, which leaves `url` empty and the Transform
  // button disabled.
  const sources = load.data ?? [];
  const [chosen, setChosen] = useState("");
  const [format, setFormat] = useState<ExportFormat>("pdf");
  const [progress, setProgress] = useState(0);
  const [message, setMessage] = useState("");
  // Derived instead of stored, so the first source is selected as soon as the list arrives, and
  // the user's own choice wins from then on.
  const url = chosen || (sources[0]?.id ?? "");

  async function run({ signal, stay, close }: RunningDialog) {
    setMessage("");
    const saved = await transformDocument({ url, name: object.name, format }, signal, setProgress);
    // Zero hides the progress bar. It is reset before the outcome is checked, so a failed attempt
    // doesn't leave a half-filled bar beside its message.
    setProgress(0);
    if (!saved.ok) return stay(() => setMessage(saved.reason));
    notify("success", `Downloaded ${saved.data}.`);
    return close();
  }

  return (
    <DialogFrame
      open
      title={`Transform ${object.name}`}
      onClose={onClose}
      main={{ label: "Transform", run, disabled: url === "" }}
    >
      <Box component="p" sx={{ pb: "8px" }}>
        Converts the stored document, without the markups and redactions that are drawn in the viewer.
      </Box>
      <FieldGrid columns={2}>
        <StackedField
          label="Source"
          error={load.data?.length === 0 ? "The document has no content." : undefined}
        >
          {(field) => (
            <Choice
              {...field}
              choices={sources.map(({ id, name }) => ({ val: id, label: name }))}
              value={url}
              onChange={setChosen}
            />
          )}
        </StackedField>
        <FormatField value={format} onChange={setFormat} />
        <div className="whole">
          <LoadStatus load={load} name="sources" />
          {progress > 0 && <ProgressWithLabel value={progress} caption="Downloading" />}
          <MessageLine message={message} onClear={() => setMessage("")} />
        </div>
      </FieldGrid>
    </DialogFrame>
  );
}

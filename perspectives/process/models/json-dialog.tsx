import { saveFile } from "#base/file";
import type { JsonRecord } from "#base/json";
import { JsonViewer } from "#shell/json";
import { DialogFrame } from "#shell/widgets";
import type { ModelVersion } from "./model-kind.ts";

interface JsonDialogProps {
  model: ModelVersion;
  json: JsonRecord;
  onClose(): void;
}

/** Shows a model as the service sends it. */
export default function JsonDialog({ model: { name, key, version }, json, onClose }: JsonDialogProps) {
  const download = () => saveFile(`${key}.json`, JSON.stringify(json, null, 2), "application/json");
  return (
    <DialogFrame
      open
      width="large"
      title={`JSON of ${name}${version === null ? "" : `, version ${version}`}`}
      closeLabel="Close"
      onClose={onClose}
      main={{ label: "Download", run: download }}
    >
      <JsonViewer jsonValue={json} />
    </DialogFrame>
  );
}

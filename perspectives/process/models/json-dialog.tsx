/*
 * Loads the JSON of one model version through the `read` function it is given, shows it and offers
 * it as a download.
 */
import { saveFile } from "#base/file";
import type { JsonRecord } from "#base/json";
import type { Result } from "#base/result";
import { JsonViewer } from "#shell/json";
import { DialogFrame, LoadStatus, useLoad } from "#shell/widgets";
import type { ModelVersion } from "./model-kind.ts";

interface JsonDialogProps {
  model: ModelVersion;
  read(id: string): Promise<Result<JsonRecord>>;
  onClose(): void;
}

/** Shows a model as the service sends it. */
export default function JsonDialog({ model, read, onClose }: JsonDialogProps) {
  const { id, name, key, version } = model;
  const json = useLoad(id, () => read(id));
  // Writes the loaded data again with an indent of two spaces, named after the key. The button
  // stays disabled until there is data, so no empty file is saved.
  const download = () => saveFile(`${key}.json`, JSON.stringify(json.data, null, 2), "application/json");
  return (
    <DialogFrame
      open
      width="large"
      title={`JSON of ${name}${version === null ? "" : `, version ${version}`}`}
      closeLabel="Close"
      onClose={onClose}
      main={{ label: "Download", run: download, disabled: !json.data }}
    >
      <LoadStatus load={json} name="model" skeleton />
      {json.data && <JsonViewer jsonValue={json.data} />}
    </DialogFrame>
  );
}

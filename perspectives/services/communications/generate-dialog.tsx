import { Alert, Box } from "@mui/material";
import { useState } from "react";
import { saveDocument } from "#base/file";
import { readList, readRecord } from "#base/json";
import { failure, mapResult, type Result, success } from "#base/result";
import { CodeEditor, JsonViewer } from "#shell/json";
import { installationSetting } from "#shell/settings";
import {
  BusyButton,
  CheckInput,
  Choice,
  DialogFrame,
  type Ending,
  FieldGrid,
  LoadStatus,
  type RunningDialog,
  StackedField,
  useBusyKeys,
  useLoad,
  useRunSignal,
} from "#shell/widgets";
import {
  fulfillCommunication,
  type Generated,
  generateCommunication,
  isJsonType,
  loadGenerationSetup,
  loadOutputType,
} from "./generation.ts";
import type { DesignResource } from "./resources.ts";

const pane = { height: 280, py: 2, overflow: "auto", border: 1, borderColor: "edge", borderRadius: 1 };

/** The output types that a document can be fulfilled as. */
const isFinalType = (accept: string): boolean =>
  installationSetting("REACT_APP_COMMS_ALLOWED")
    .trim()
    .split(/\s*,\s*/)
    .includes(accept);

interface DialogProps {
  communication: DesignResource;
  onClose(): void;
}

/** Generates a communication from its sample data, which can be edited first. */
export function CommunicationGenerateDialog({ communication: { id, name }, onClose }: DialogProps) {
  const load = useLoad(id, (signal) => loadGenerationSetup(id, signal));
  const [edited, setEdited] = useState<string>();
  const [outputId, setOutputId] = useState("");
  const [preserveDocuments, setPreserveDocuments] = useState(true);
  /** With what is to be told of a success. */
  const [outcome, setOutcome] = useState<Result<string>>();
  /** The data of the last communication that was made. */
  const [usedText, setUsedText] = useState<string>();
  /** The last answer that wasn't a file, and the data that it was made from. */
  const [answer, setAnswer] = useState<{ json: unknown; text: string }>();
  const busy = useBusyKeys();
  const fulfillSignal = useRunSignal();

  const setup = load.data;
  const text = edited ?? setup?.sample.text ?? "";
  const output = setup?.outputs.find((each) => each.id === outputId) ?? setup?.outputs[0];
  const chosenId = output?.id ?? "";
  const type = useLoad(chosenId, async (signal) =>
    chosenId ? loadOutputType(chosenId, signal) : success("*/*"),
  );
  const accept = type.data ?? "";
  const target = { communicationId: id, driverDataSource: setup?.driverDataSource ?? "", accept };
  const documents = readList(readRecord(answer?.json).documents);
  const isOutdated = documents.length > 0 && answer?.text !== text;

  async function generate(dialog: RunningDialog): Promise<Ending> {
    if (!setup) return dialog.stay();
    setOutcome(undefined);
    const generated = await generateCommunication(target, { ...setup.sample, text });
    return dialog.stay(() => {
      if (generated.ok) setUsedText(text);
      if (generated.ok && "json" in generated.data) setAnswer({ json: generated.data.json, text });
      setOutcome(mapResult(generated, (made) => deliver(made, accept)));
    });
  }

  async function fulfill(signal: AbortSignal): Promise<void> {
    setOutcome(undefined);
    const count = documents.length;
    for (const [index, document] of documents.entries()) {
      const fulfilled = await fulfillCommunication(target, document, preserveDocuments);
      if (signal.aborted) return;
      if (!fulfilled.ok) {
        const saved = index > 0 ? `Only ${index} of ${count} documents were saved. ` : "";
        setOutcome(failure(saved + fulfilled.reason));
        return;
      }
      const told = deliver(fulfilled.data, accept, count > 1 ? `-${index + 1}` : "");
      setOutcome(success(count > 1 ? `Saved ${index + 1} of ${count} documents.` : told));
    }
  }

  return (
    <DialogFrame
      open
      title={`Generate ${name}`}
      width="large"
      closeLabel="Close"
      hasEntries={setup !== undefined && text !== setup.sample.text && text !== usedText}
      onClose={onClose}
      main={{
        label: "Generate",
        disabled: !setup || !accept,
        run: generate,
      }}
    >
      <LoadStatus load={load} name="communication" skeleton />
      {setup && (
        <FieldGrid columns={2}>
          <StackedField label="Output" hint={accept}>
            {(field) => (
              <Choice
                {...field}
                value={chosenId}
                choices={setup.outputs.map((each) => ({ val: each.id, label: each.name }))}
                onChange={setOutputId}
              />
            )}
          </StackedField>
          <LoadStatus load={type} name="output" />
          {setup.isEditorDriver && (
            <StackedField
              label="Fulfillment"
              hint={
                isOutdated
                  ? "The data has changed. Generate the document as JSON again."
                  : "Generate a document as JSON, then choose a file output."
              }
            >
              {() => (
                <Box sx={{ display: "flex", alignItems: "center", gap: 4, height: 32 }}>
                  <BusyButton
                    busy={busy.has("fulfill")}
                    disabled={documents.length === 0 || isOutdated || !isFinalType(accept)}
                    onClick={() => busy.during("fulfill", () => fulfill(fulfillSignal()))}
                  >
                    Fulfill
                  </BusyButton>
                  <CheckInput
                    label="Preserve documents"
                    value={preserveDocuments}
                    onChange={setPreserveDocuments}
                  />
                </Box>
              )}
            </StackedField>
          )}
          <Box sx={{ ...pane, gridColumn: answer === undefined ? "1 / -1" : 1 }}>
            <CodeEditor
              label="Data"
              isJson={isJsonType(setup.sample.contentType)}
              value={text}
              onChange={setEdited}
            />
          </Box>
          {answer !== undefined && (
            <Box component="section" aria-label="Result" sx={{ ...pane, px: 2 }}>
              <JsonViewer jsonValue={answer.json} />
            </Box>
          )}
          {outcome && (
            <Alert className="whole" severity={outcome.ok ? "success" : "error"}>
              {outcome.ok ? outcome.data : outcome.reason}
            </Alert>
          )}
        </FieldGrid>
      )}
    </DialogFrame>
  );
}

/** Saves what is a file, and tells what was done. */
function deliver(generated: Generated, accept: string, suffix = ""): string {
  if ("json" in generated) return "The communication was generated.";
  const name = generated.name.replace(/(?=\.)/, suffix);
  saveDocument(name, generated.file, accept);
  return `Saved as ${name}.`;
}

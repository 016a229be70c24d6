import { Alert, Box } from "@mui/material";
import { useState } from "react";
import { saveFile } from "#base/file";
import { readList, readRecord } from "#base/json";
import type { Result } from "#base/result";
import { CodeEditor, JsonViewer } from "#shell/json";
import { installationSetting } from "#shell/settings";
import {
  BusyButton,
  CheckInput,
  Choice,
  DialogFrame,
  FieldGrid,
  LoadStatus,
  StackedField,
  useBusyKeys,
  useLoad,
} from "#shell/widgets";
import {
  fulfillCommunication,
  type Generated,
  generateCommunication,
  isJsonType,
  loadGenerationSetup,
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
  const [outcome, setOutcome] = useState<Result<Generated>>();
  /** The last answer that wasn't a file. */
  const [answer, setAnswer] = useState<unknown>();
  const busy = useBusyKeys();

  const setup = load.data;
  const text = edited ?? setup?.sample.text ?? "";
  const output = setup?.outputs.find((each) => each.id === outputId) ?? setup?.outputs[0];
  const accept = output?.accept ?? "*/*";
  const target = { communicationId: id, driverDataSource: setup?.driverDataSource ?? "", accept };
  const [document] = readList(readRecord(answer).documents);

  async function deliver(generate: () => Promise<Result<Generated>>): Promise<void> {
    setOutcome(undefined);
    const result = await generate();
    setOutcome(result);
    if (!result.ok) return;
    if ("file" in result.data) saveFile(result.data.name, result.data.file, accept);
    else setAnswer(result.data.json);
  }
  const fulfill = () => deliver(() => fulfillCommunication(target, document, preserveDocuments));

  return (
    <DialogFrame
      open
      title={`Generate ${name}`}
      width="large"
      closeLabel="Close"
      hasEntries={setup !== undefined && text !== setup.sample.text}
      onClose={onClose}
      main={{
        label: "Generate",
        disabled: !setup,
        run: () => setup && deliver(() => generateCommunication(target, { ...setup.sample, text })),
      }}
    >
      <LoadStatus load={load} name="communication" skeleton />
      {setup && (
        <FieldGrid columns={2}>
          <StackedField label="Output" hint={accept}>
            {(field) => (
              <Choice
                {...field}
                value={output?.id ?? ""}
                choices={setup.outputs.map((each) => ({ val: each.id, label: each.name }))}
                onChange={setOutputId}
              />
            )}
          </StackedField>
          {setup.isEditorDriver && (
            <StackedField label="Fulfillment" hint="Generate a document as JSON, then choose a file output.">
              {() => (
                <Box sx={{ display: "flex", alignItems: "center", gap: 4, height: 32 }}>
                  <BusyButton
                    busy={busy.has("fulfill")}
                    disabled={document === undefined || !isFinalType(accept)}
                    onClick={() => busy.during("fulfill", fulfill)}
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
              <JsonViewer jsonValue={answer} />
            </Box>
          )}
          {outcome && (
            <Alert className="whole" severity={outcome.ok ? "success" : "error"}>
              {describe(outcome)}
            </Alert>
          )}
        </FieldGrid>
      )}
    </DialogFrame>
  );
}

function describe(outcome: Result<Generated>): string {
  if (!outcome.ok) return outcome.reason;
  return "file" in outcome.data ? `Saved as ${outcome.data.name}.` : "The communication was generated.";
}

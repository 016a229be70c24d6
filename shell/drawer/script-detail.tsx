import { OutlinedInput, styled } from "@mui/material";
import { type KeyboardEvent, useMemo, useState } from "react";
import { CodeEditor } from "#shell/json";
import type { ApiCallRecord } from "#shell/net";
import { findScriptOperation, type ParameterType } from "#shell/script-calls";
import { tokens } from "#shell/theme";
import { Choice, TextView } from "#shell/widgets";
import { CopyCallButton } from "./copy-button.tsx";
import { CallSummary, DetailFrame, ResponseSection, type Section, Sections } from "./detail-frame.tsx";
import { toDraft } from "./draft.ts";
import { sayOutcome, useDrawer } from "./drawer-store.ts";
import { useEdits } from "./edits.ts";
import { PinButton } from "./pin-button.tsx";
import { Note, ResponseView } from "./response-view.tsx";
import { RunButton } from "./run-button.tsx";
import { runScriptCallAgain, type ScriptOutcome } from "./run-script-again.ts";
import { isInvalid, readParameters, type ScriptParameter, toArguments } from "./script-arguments.ts";

/** A call or an event of a component's script interface. Calls can be repeated with other arguments. */
export function ScriptDetail({ record }: { record: ApiCallRecord }) {
  const isFull = useDrawer((drawer) => drawer.size === "full");
  const recorded = useMemo(() => readParameters(record), [record]);
  const edits = useEdits(record.id, recorded);
  const [chosen, setChosen] = useState<string | null>(null);
  /** Shown while the configuration keeps the repeated call out of the log. */
  const [outcome, setOutcome] = useState<ScriptOutcome & { id: string }>();
  /** The record whose call is running again. */
  const [running, setRunning] = useState<string | null>(null);
  const isCall = record.method === "func";
  const isRunning = running === record.id;
  const invalid = edits.value.some(isInvalid) ? "Correct the arguments first." : "";
  const problem = isRunning ? "The call is running." : invalid;

  /** The call with the arguments that show. */
  const shown = edits.isOpen ? { ...record, data: toArguments(edits.value) } : record;

  const run = () => {
    if (!isCall || problem) return;
    setChosen(null);
    setOutcome(undefined);
    setRunning(record.id);
    sayOutcome("");
    runScriptCallAgain(record, edits.value, (result) => {
      setRunning(null);
      sayOutcome(result.failed ? `Failed: ${result.text}` : "Succeeded");
      setOutcome({ ...result, id: record.id });
    });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if ((!event.ctrlKey && !event.metaKey) || event.key !== "Enter") return;
    event.preventDefault();
    run();
  };

  const response: Section = {
    id: "response",
    label: isCall ? "Response" : "Detail",
    content: isRunning ? (
      <Note>The call is running …</Note>
    ) : outcome?.id === record.id ? (
      <TextView text={outcome.text} />
    ) : (
      <ResponseView record={record} />
    ),
  };
  const request: Section = {
    id: "arguments",
    label: "Arguments",
    count: recorded.length,
    changed: edits.value.filter((parameter, index) => isChanged(parameter, recorded[index])).length,
    content: (
      <Arguments
        record={record}
        parameters={edits.value}
        recorded={recorded}
        onChange={(index, parameter) => edits.change(edits.value.with(index, parameter), `argument ${index}`)}
      />
    ),
  };
  const isSplit = isFull && isCall;
  return (
    <DetailFrame onKeyDown={onKeyDown}>
      <CallSummary record={record} />
      <Sections
        sections={isSplit ? [request] : isCall ? [response, request] : [response]}
        open={chosen}
        onOpen={setChosen}
        actions={
          <>
            {isCall && <RunButton problem={problem} isMain={isFull} onRun={run} />}
            <CopyCallButton record={shown} draft={toDraft(record)} />
            <PinButton record={record} />
          </>
        }
      />
      {isSplit && <ResponseSection record={record}>{response.content}</ResponseSection>}
    </DetailFrame>
  );
}

const Fields = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  gap: 8,
  "& p": { margin: "0 0 4px", color: theme.vars.palette.soft },
  "& .argument": {
    display: "grid",
    gridTemplateColumns: "150px 110px minmax(0, 1fr)",
    gap: 8,
    alignItems: "start",
  },
  "& .name": { paddingTop: 6, fontFamily: tokens.font.code, fontSize: tokens.type.code.size },
  "& .json": {
    maxHeight: 320,
    overflow: "auto",
    padding: "6px 0",
    border: `1px solid ${theme.vars.palette.edge}`,
    borderRadius: tokens.radius.control,
  },
  "& .json:focus-within": { outline: `2px solid ${theme.vars.palette.here}`, outlineOffset: -1 },
  "& [data-changed=true], & [data-changed=true] fieldset": { borderColor: theme.vars.palette.carried },
}));

const types: { val: ParameterType; label: string }[] = [
  { val: "text", label: "Text" },
  { val: "numeric", label: "Number" },
  { val: "boolean", label: "Boolean" },
  { val: "json", label: "JSON" },
];

const truths = ["true", "false"].map((truth) => ({ val: truth, label: truth }));

const isChanged = (parameter: ScriptParameter, recorded?: ScriptParameter): boolean =>
  parameter.value !== recorded?.value || parameter.paramType !== recorded.paramType;

interface ArgumentsProps {
  record: ApiCallRecord;
  parameters: readonly ScriptParameter[];
  recorded: readonly ScriptParameter[];
  onChange(index: number, parameter: ScriptParameter): void;
}

function Arguments({ record, parameters, recorded, onChange }: ArgumentsProps) {
  const description = findScriptOperation(record.service, record.url)?.description;
  return (
    <Fields>
      {description && <p>{description}</p>}
      {parameters.length === 0 && <Note>The call has no arguments.</Note>}
      {parameters.map((parameter, index) => {
        const { name, paramType, value } = parameter;
        const change = (changes: Partial<ScriptParameter>) => onChange(index, { ...parameter, ...changes });
        const changed = isChanged(parameter, recorded[index]);
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: an argument is its place
          <div key={index} className="argument">
            <span className="name">{name}</span>
            <Choice
              aria-label={`Type of ${name}`}
              value={paramType}
              choices={types}
              onChange={(type) => change({ paramType: type as ParameterType })}
            />
            {paramType === "json" ? (
              <div className="json" data-changed={changed}>
                <CodeEditor
                  label={name}
                  isJson
                  value={value}
                  original={recorded[index]?.value}
                  onChange={(text) => change({ value: text })}
                />
              </div>
            ) : paramType === "boolean" ? (
              <div data-changed={changed}>
                <Choice
                  aria-label={name}
                  value={String(value === "true")}
                  choices={truths}
                  onChange={(truth) => change({ value: truth })}
                />
              </div>
            ) : (
              <OutlinedInput
                value={value}
                data-changed={changed}
                onChange={({ target }) => change({ value: target.value })}
                inputProps={{
                  "aria-label": name,
                  inputMode: paramType === "numeric" ? "decimal" : undefined,
                }}
              />
            )}
          </div>
        );
      })}
    </Fields>
  );
}

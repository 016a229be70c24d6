import { IconButton, Tooltip } from "@mui/material";
import { ArrowUUpLeftIcon, PencilSimpleIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, useMemo, useState } from "react";
import { keysOf } from "#base/keys";
import type { ApiCallRecord } from "#shell/net";
import { AddressFields } from "./address-fields.tsx";
import { editableRequest, readableRequest } from "./call-sections.tsx";
import { CopyCallButton } from "./copy-button.tsx";
import { CallSummary, DetailFrame, ResponseSection, type Section, Sections } from "./detail-frame.tsx";
import { toDraft } from "./draft.ts";
import { useDrawer } from "./drawer-store.ts";
import { latestEdit, useEdits } from "./edits.ts";
import { commitFocusedField } from "./focus.ts";
import { PinButton } from "./pin-button.tsx";
import { ResponseView } from "./response-view.tsx";
import { findRunProblem, runAgain } from "./run-again.ts";
import { RunButton } from "./run-button.tsx";

/** An HTTP call. At half height it is read-only until "Edit" is pressed; at full size it is always editable. */
export function CallDetail({ record }: { record: ApiCallRecord }) {
  const isFull = useDrawer((drawer) => drawer.size === "full");
  const recorded = useMemo(() => toDraft(record), [record]);
  const edits = useEdits(record.id, recorded);
  const isEditing = edits.isOpen || isFull;
  /** The selected tab; null for the default. */
  const [chosen, setChosen] = useState<string | null>(null);

  const run = () => {
    // Commits the edit in the focused field.
    commitFocusedField();
    const draft = latestEdit(record.id, recorded);
    // The body's tab shows the error.
    if (findRunProblem(record, draft)) return setChosen("body");
    runAgain(record, draft);
    setChosen(null);
  };
  const edit = () => {
    edits.open();
    if (chosen === "response") setChosen(null);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const keys = keysOf(event);
    if (keys === "mod+Enter") run();
    else if (isEditing && keys === "mod+Z") edits.undo?.();
    else if (isEditing && ["mod+Shift+Z", "mod+Y"].includes(keys)) edits.redo?.();
    else return;
    event.preventDefault();
  };

  const response: Section = { id: "response", label: "Response", content: <ResponseView record={record} /> };
  const request = isEditing
    ? editableRequest({ record, recorded, edits })
    : readableRequest(record, recorded);
  const sections = isFull ? request : isEditing ? [...request, response] : [response, ...request];
  const usual = isEditing ? (recorded.body === "" ? "parameters" : "body") : "response";
  const problem = findRunProblem(record, edits.value);

  return (
    <DetailFrame onKeyDown={onKeyDown}>
      {isEditing ? <AddressFields edits={edits} recorded={recorded} /> : <CallSummary record={record} />}
      <Sections
        sections={sections}
        open={sections.some(({ id }) => id === chosen) ? chosen : usual}
        onOpen={setChosen}
        actions={
          <>
            <RunButton problem={problem} isMain={isEditing} onRun={run} />
            {/* One button for both, so that "Run again" keeps its place and the focus isn't lost. */}
            <Tooltip title={isEditing ? "Undo" : "Edit"}>
              <IconButton aria-disabled={isEditing && !edits.undo} onClick={isEditing ? edits.undo : edit}>
                {isEditing ? <ArrowUUpLeftIcon /> : <PencilSimpleIcon />}
              </IconButton>
            </Tooltip>
            <CopyCallButton record={record} draft={edits.value} />
            <PinButton record={record} />
          </>
        }
      />
      {isFull && <ResponseSection record={record}>{response.content}</ResponseSection>}
    </DetailFrame>
  );
}

import { Box, Button, styled } from "@mui/material";
import { PlayIcon, PlusIcon, StopIcon } from "@phosphor-icons/react";
import { useEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { isSecondClick } from "#base/clicks";
import { success } from "#base/result";
import type { AutomationPanelProps } from "#content/panels";
import { notify } from "#shell/context";
import { tokens } from "#shell/theme";
import { DialogFrame, focusIfLost, LoadStatus, OpenedBar, Tag, UnsavedGuard, useLoad } from "#shell/widgets";
import { loadAutomationFile } from "./automation-file.ts";
import { FileButtons } from "./file-buttons.tsx";
import { RunQuestion } from "./run-question.tsx";
import type { Automation } from "./runner.ts";
import { AutomationSession } from "./session.ts";
import { StepList } from "./step-list.tsx";
import { StepView } from "./step-view.tsx";
import { newStep } from "./steps.ts";
import { isComplete, UserInputPrompt } from "./user-input-prompt.tsx";

const Panel = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  "& > .body": { display: "flex", flex: 1, minHeight: 0, borderTop: `1px solid ${theme.vars.palette.line}` },
  "& .steps": {
    display: "grid",
    alignContent: "start",
    gap: 8,
    flex: "none",
    width: tokens.width.sidePanel,
    padding: 8,
    overflow: "auto",
    borderRight: `1px solid ${theme.vars.palette.line}`,
  },
}));

type Props = AutomationPanelProps & { onClose(): void };

/** Edits and runs an automation, over the library. */
export default function AutomationPanel(props: Props) {
  const { automationId = "", title, onClose } = props;
  const automation = useLoad<Automation>(automationId, async (signal) =>
    automationId ? loadAutomationFile(automationId, signal) : success({ steps: [], file: null }),
  );
  if (automation.data) return <OpenAutomation {...props} automation={automation.data} />;
  return (
    <Panel>
      <OpenedBar listName="Library" name={title || "Automation"} onClose={onClose} />
      <Box sx={{ px: 5 }}>
        <LoadStatus load={automation} name="automation" skeleton />
      </Box>
    </Panel>
  );
}

function OpenAutomation({
  automation,
  object,
  title,
  run,
  customMode,
  autoClose,
  onClose,
}: Props & { automation: Automation }) {
  const finish = () => {
    if (!autoClose) return;
    notify("success", `${title || "The automation"} has finished${object ? ` for ${object.name}` : ""}.`);
    onClose();
  };
  const [session] = useState(() => new AutomationSession(automation, object, finish, run));
  const { steps, file, isRunning } = useStore(session.runner.store);
  const { selected, hasChanges, requests, question, unreadInputs } = useStore(session.store);
  const isLoaded = automation.file !== null;
  const canEdit = !(customMode && isLoaded);
  const startsAtOnce = isLoaded && (customMode || run);
  useEffect(() => {
    if (startsAtOnce) session.start();
    return () => session.close();
  }, [session, startsAtOnce]);

  // A run disables the editor, and the last step takes its buttons with it.
  const runButton = useRef<HTMLButtonElement>(null);
  const addButton = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (isRunning) focusIfLost(runButton.current);
    else if (steps.length === 0) focusIfLost(addButton.current);
  }, [isRunning, steps.length]);

  return (
    <Panel>
      <OpenedBar
        listName="Library"
        name={title || file?.name || "New automation"}
        tags={
          <>
            {object && <Tag>{object.name}</Tag>}
            {hasChanges && <Tag tone="carried">Changed</Tag>}
          </>
        }
        onClose={onClose}
      >
        {canEdit && <FileButtons session={session} />}
        <Button
          ref={runButton}
          variant="contained"
          color="primary"
          startIcon={isRunning ? <StopIcon size={16} /> : <PlayIcon size={16} />}
          disabled={steps.length === 0 || unreadInputs > 0}
          onClick={(event) => isSecondClick(event) || (isRunning ? session.runner.stop() : session.start())}
        >
          {isRunning ? "Stop" : "Run"}
        </Button>
      </OpenedBar>
      <div className="body">
        <div className="steps">
          <StepList steps={steps} selected={selected} onSelect={session.select} />
          {canEdit && (
            <Button
              ref={addButton}
              startIcon={<PlusIcon size={14} />}
              disabled={isRunning}
              onClick={() => session.edit([...steps, newStep("capture")], steps.length)}
            >
              Add step
            </Button>
          )}
        </div>
        <StepView session={session} canEdit={canEdit} />
      </div>
      {question && (
        <RunQuestion
          file={file}
          steps={steps}
          origin={question.origin}
          onAnswer={(isConfirmed) => session.answer(isConfirmed)}
        />
      )}
      {requests.length > 0 && (
        <DialogFrame
          open
          title="Run automation"
          hasEntries={false}
          onClose={() => session.closePrompt()}
          main={{
            label: "DONE",
            disabled: !isComplete(steps, requests),
            run: () => void session.proceed(),
          }}
        >
          <UserInputPrompt
            inputAutomations={steps}
            setAutomations={(entered) => session.runner.store.setState({ steps: entered })}
            userInputArray={requests}
          />
        </DialogFrame>
      )}
      <UnsavedGuard
        hasChanges={hasChanges || isRunning}
        onDiscard={() => session.store.setState({ hasChanges: false })}
      >
        {isRunning && <p>The automation is running. If you leave, its remaining steps aren't carried out.</p>}
        {hasChanges && <p>The changes to this automation aren't saved.</p>}
      </UnsavedGuard>
    </Panel>
  );
}

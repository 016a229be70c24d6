/*
 * Puts together the screen of the selected step from two stores: the runner's, with the steps and
 * the run, and the session's, with the selection and the count of unread inputs. Edits go back
 * through `session.edit`, which replaces the step list, and a run starts through `session.start`.
 * Both stores then update this view.
 */
import { Button, IconButton, styled, Tooltip } from "@mui/material";
import { ArrowDownIcon, ArrowUpIcon, PlayIcon, TrashIcon } from "@phosphor-icons/react";
import { useStore } from "zustand";
import { notify } from "#shell/context";
import { FormScreen } from "#shell/widgets";
import type { AutomationSession } from "./session.ts";
import { AutomationStepEditor } from "./step-editor.tsx";
import { StepResultView } from "./step-result.tsx";
import { actionLabel, emptiedInputs, moveStep, removeStep } from "./steps.ts";

const Column = styled(FormScreen)(({ theme }) => ({
  paddingTop: 10,
  "& .buttons h2": { flex: 1, margin: 0 },
  "& h3": { ...theme.typography.h3, margin: "8px 0 0" },
  "& section": { display: "grid", gridTemplateColumns: "minmax(0, 1fr)", gap: 8 },
  "& .editor": {
    display: "grid",
    gap: 8,
    paddingBottom: 16,
    borderBottom: `1px solid ${theme.vars.palette.line}`,
  },
  "& .editor[inert]": { opacity: 0.6 },
}));

/** The selected step: its commands, its editor and its last run. */
export function StepView({ session, canEdit }: { session: AutomationSession; canEdit: boolean }) {
  // Without a selector this renders again on every change of the runner, including each progress
  // report. The two selectors below limit the session's store to what is used here.
  const { steps, isRunning, transfer } = useStore(session.runner.store);
  const position = useStore(session.store, ({ selected }) => selected);
  // Compared as a boolean, so a second workflow being read, from 1 to 2, causes no further render.
  const isReadingInputs = useStore(session.store, ({ unreadInputs }) => unreadInputs > 0);
  const step = steps[position];
  // An empty automation has no step at position 0, which is how this hint comes up.
  if (!step) {
    return (
      <Column>
        <p className="hint">
          An automation runs its steps from the top. Add the first one, or open a saved automation.
        </p>
      </Column>
    );
  }
  // The target is also passed as the selection, so the moved step stays on screen. `session.edit`
  // ignores the call while a run is under way.
  const move = (to: number) => session.edit(moveStep(steps, position, to), to);
  const remove = () => {
    // Has to be worked out on the list that still holds the step, since the removal below already
    // empties those inputs.
    const emptied = emptiedInputs(steps, position);
    // The step before the removed one is selected next: after step 3 it is step 2, and after step
    // 0 it stays 0, which is then the former step 1 or the hint.
    session.edit(removeStep(steps, position), Math.max(position - 1, 0));
    if (emptied.length > 0)
      notify("warning", `What used the result of the removed step is empty now.|${emptied.join(", ")}`);
  };
  // `isOff` guards the ends of the list, and the click handler checks it itself because
  // `aria-disabled` doesn't block clicks. Of three steps, step 0 can't go up and step 2 can't go
  // down.
  const commands = [
    { label: "Move up", Icon: ArrowUpIcon, isOff: position === 0, run: () => move(position - 1) },
    {
      label: "Move down",
      Icon: ArrowDownIcon,
      isOff: position === steps.length - 1,
      run: () => move(position + 1),
    },
    { label: "Remove step", Icon: TrashIcon, isOff: false, run: remove },
  ];
  // "Run this step" passes its position, so the other steps keep their results. It is off while
  // inputs are being read, because the run would start without them. The key on the result view
  // gives each position a view of its own.
  return (
    <Column>
      <div className="buttons">
        <h2>
          Step {position}: {actionLabel(step.runAction)}
        </h2>
        <Button
          startIcon={<PlayIcon size={14} />}
          disabled={isRunning || isReadingInputs}
          onClick={() => session.start(position)}
        >
          Run this step
        </Button>
        {canEdit &&
          commands.map(({ label, Icon, isOff, run }) => (
            <Tooltip key={label} title={label}>
              <IconButton
                aria-label={label}
                // A disabled button would lose the focus when its step reaches the end.
                aria-disabled={isOff || isRunning}
                onClick={() => isOff || run()}
              >
                <Icon size={16} />
              </IconButton>
            </Tooltip>
          ))}
      </div>
      {canEdit && (
        <div className="editor" inert={isRunning}>
          <AutomationStepEditor
            steps={steps}
            position={position}
            step={step}
            onChange={(changed) => session.edit(changed)}
            onWorkflowChosen={(componentName) => session.loadWorkflowModelVariables(componentName, position)}
          />
        </div>
      )}
      <StepResultView key={position} step={step} transfer={transfer} />
    </Column>
  );
}

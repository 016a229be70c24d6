/*
 * Draws the steps as a list of buttons, each with its position, action, state and a short note.
 * The list holds no state: `selected` comes in and a click goes out through `onSelect`. What a row
 * says is derived from its step at each render, and the note passes through `maskTokens` before it
 * is shown.
 */
import { ButtonBase, CircularProgress, styled } from "@mui/material";
import { memo } from "react";
import { readRecord, readText } from "#base/json";
import { maskTokens } from "#shell/net";
import { tokens } from "#shell/theme";
import { Tag, type TagTone } from "#shell/widgets";
import { type AutomationStep, actionLabel, processKeyOf, type RunState, type Steps } from "./steps.ts";

/**
 * The note starts in the second grid column and spans to the end, so it sits below the action's
 * name and leaves the position alone in its column.
 */
const List = styled("ol")(({ theme }) => ({
  margin: 0,
  padding: 0,
  listStyle: "none",
  "& button": {
    display: "grid",
    gridTemplateColumns: "20px minmax(0, 1fr) auto",
    gap: "0 6px",
    width: "100%",
    padding: "8px 10px",
    borderRadius: tokens.radius.control,
    font: "inherit",
    textAlign: "left",
  },
  "& button:hover": { background: theme.vars.palette.hover },
  "& button[aria-current=true]": { background: theme.vars.palette.hereSoft },
  "& .position, & .note": { color: theme.vars.palette.soft },
  "& .note": { ...theme.typography.caption, gridColumn: "2 / -1", overflowWrap: "anywhere" },
}));

/**
 * Typed as a `Record` over all values of `execution`, so a new one doesn't compile until it has a
 * label and a tone here.
 */
const states: Record<RunState["execution"], [label: string, tone: TagTone]> = {
  pending: ["Pending", "neutral"],
  running: ["Running", "here"],
  success: ["Done", "done"],
  successwait: ["Done", "done"],
  error: ["Failed", "failed"],
};

interface StepListProps {
  steps: Steps;
  selected: number;
  onSelect(position: number): void;
}

/** The steps with their states. They count from 0, as references do. */
export function StepList({ steps, selected, onSelect }: StepListProps) {
  return (
    <List aria-label="Steps">
      {steps.map((step, position) => (
        <StepRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a step is known by its position.
          key={position}
          step={step}
          position={position}
          isSelected={position === selected}
          onSelect={onSelect}
        />
      ))}
    </List>
  );
}

interface StepRowProps extends Pick<StepListProps, "onSelect"> {
  step: AutomationStep;
  position: number;
  isSelected: boolean;
}

/**
 * `memo` skips a row whose props are the same objects as before. That works as long as unchanged
 * steps keep their identity and `onSelect` isn't created anew on each render.
 */
const StepRow = memo(function StepRow({ step, position, isSelected, onSelect }: StepRowProps) {
  // The label gives way to "Waiting" while `timerRun` is 0 or more. The runner sets it to -1 when
  // a step ends, which brings the label back.
  const [label, tone] = states[step.execution];
  return (
    <li>
      <ButtonBase aria-current={isSelected} onClick={() => onSelect(position)}>
        <span className="position">{position}</span>
        <span>{actionLabel(step.runAction)}</span>
        <Tag tone={tone}>
          {step.execution === "running" && <CircularProgress size={10} color="inherit" aria-hidden />}
          {step.timerRun >= 0 ? "Waiting" : label}
        </Tag>
        <span className="note">{maskTokens(noteOn(step))}</span>
      </ButtonBase>
    </li>
  );
});

/**
 * The failure comes first, so a failed workflow step shows its error in place of its process key.
 */
function noteOn(step: AutomationStep): string {
  if (step.execution === "error") return readText(readRecord(step.result).error);
  if (step.runAction !== "workflow") return step.fileName;
  const { componentName, refreshVar, refreshValue } = step;
  // An empty `refreshValue` adds nothing. With the key "claim", the variable "state" and the value
  // "open", the note reads "claim, state: open".
  return processKeyOf(componentName) + (refreshValue && `, ${refreshVar}: ${refreshValue}`);
}

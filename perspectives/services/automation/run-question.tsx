import { Alert, styled } from "@mui/material";
import { type ContentObject, principalName } from "#content/objects";
import { maskTokens } from "#shell/net";
import { ConfirmationDialog } from "#shell/widgets";
import { describeValue } from "./choices.ts";
import type { ForeignOrigin } from "./session.ts";
import { actionLabel, processKeyOf, type Steps, stepsWithToken } from "./steps.ts";

const StepsToRun = styled("ol")(({ theme }) => ({
  display: "grid",
  gap: 8,
  margin: "12px 0 0",
  paddingLeft: 20,
  overflowWrap: "anywhere",
  "& ul": { margin: 0, padding: 0, listStyle: "none", color: theme.vars.palette.soft },
}));

/** Characters of a name or value. Longer ones would push the rest out of sight. */
const shownLength = 200;

/** A text of the file. Its direction marks can't change how the texts around it read. */
const Stored = ({ text }: { text: string }) => (
  <bdi>{text.length > shownLength ? `${text.slice(0, shownLength)}…` : text}</bdi>
);

interface RunQuestionProps {
  file: ContentObject | null;
  steps: Steps;
  origin: ForeignOrigin;
  onAnswer(confirmed: boolean): void;
}

/** Asks before steps run that others can have written. They may do all that the user may. */
export function RunQuestion({ file, steps, origin, onAnswer }: RunQuestionProps) {
  const withToken = stepsWithToken(steps);
  return (
    <ConfirmationDialog
      dialogOpen
      inMaxWidth="medium"
      title={`Run ${file?.name ?? "the automation"}`}
      buttonCaption="Run"
      onDialogClose={onAnswer}
    >
      <p>
        {origin === "link" && "A link has led here. "}
        {origin === "model" || !file
          ? "The workflow's model has filled in inputs."
          : `${principalName(file.updated_by)} has changed this automation last.`}{" "}
        These steps run with your rights:
      </p>
      {withToken.length > 0 && (
        <Alert severity="warning">
          {withToken.length === 1 ? "Step" : "Steps"} {withToken.join(", ")} would get your access token.
          Whoever can read it there can act in your name.
        </Alert>
      )}
      <StepsToRun start={0}>
        {steps.map(({ runAction, componentName, variableMappings }, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a step is known by its position.
          <li key={position}>
            <Stored text={actionLabel(runAction)} /> <Stored text={processKeyOf(componentName)} />
            <ul>
              {variableMappings.map(({ name, value }, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: names can occur twice.
                <li key={index}>
                  <Stored text={name} />: <Stored text={maskTokens(describeValue(value))} />
                </li>
              ))}
            </ul>
          </li>
        ))}
      </StepsToRun>
    </ConfirmationDialog>
  );
}

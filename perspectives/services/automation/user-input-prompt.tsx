import { Box } from "@mui/material";
import { StackedField, TextInput } from "#shell/widgets";
import { userInputText } from "./references.ts";
import { enterInput, type Steps, type UserInputRequest } from "./steps.ts";

interface UserInputPromptProps {
  inputAutomations: Steps;
  setAutomations(steps: Steps): void;
  userInputArray: readonly UserInputRequest[];
}

export const enteredText = (steps: Steps, { index, varIndex }: UserInputRequest): string =>
  userInputText(steps[index]?.variableMappings[varIndex]?.value ?? "");

/** Asks for the values of the `${userInput}` inputs. */
export function UserInputPrompt({
  inputAutomations: steps,
  setAutomations,
  userInputArray,
}: UserInputPromptProps) {
  return (
    <Box sx={{ display: "grid", gap: 3 }}>
      <strong>Please enter the variable values below and click 'DONE' when finished.</strong>
      {userInputArray.map((request, place) => {
        const { index, varIndex, name, type } = request;
        return (
          <StackedField
            key={`${index} ${varIndex}`}
            label={name}
            required
            hint={`Step: ${steps[index]?.runAction}, variable name: ${name}, variable type: ${type}`}
          >
            {(field) => (
              <TextInput
                {...field}
                autoFocus={place === 0}
                value={enteredText(steps, request)}
                onChange={(text) => setAutomations(enterInput(steps, request, text))}
              />
            )}
          </StackedField>
        );
      })}
    </Box>
  );
}

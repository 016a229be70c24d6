import { Box } from "@mui/material";
import { numberProblem } from "#base/number";
import { DateField, dataTypeOf, NumberInput, StackedField, TextInput } from "#shell/widgets";
import { literalProblem } from "./conversion.ts";
import { userInputText, withUserInput } from "./references.ts";
import { enterInput, type Steps, type UserInputRequest } from "./steps.ts";

interface UserInputPromptProps {
  inputAutomations: Steps;
  setAutomations(steps: Steps): void;
  userInputArray: readonly UserInputRequest[];
}

const enteredText = (steps: Steps, { index, varIndex }: UserInputRequest): string =>
  userInputText(steps[index]?.variableMappings[varIndex]?.value ?? "");

/** Whether all the values are there, each of its type. */
export const isComplete = (steps: Steps, requests: readonly UserInputRequest[]): boolean =>
  requests.every((request) => {
    const text = enteredText(steps, request);
    return text !== "" && !literalProblem({ ...request, value: withUserInput(text) });
  });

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
        const text = enteredText(steps, request);
        const dataType = dataTypeOf(type);
        const isNumber = dataType.control === "number";
        return (
          <StackedField
            key={`${index} ${varIndex}`}
            label={name}
            required
            hint={`Step: ${steps[index]?.runAction}, variable name: ${name}, variable type: ${type}`}
            error={
              isNumber && text !== ""
                ? numberProblem(text, dataType)
                : literalProblem({ name, type, value: withUserInput(text) })
            }
          >
            {(field) => {
              const onChange = (text: string) => setAutomations(enterInput(steps, request, text));
              const input = { ...field, autoFocus: place === 0, value: text, onChange };
              if (dataType.control === "date")
                return <DateField {...input} withTime={dataType.withTime} utcDay />;
              return isNumber ? <NumberInput {...input} /> : <TextInput {...input} />;
            }}
          </StackedField>
        );
      })}
    </Box>
  );
}

import { Autocomplete, Box, Button, IconButton, OutlinedInput, styled, Tooltip } from "@mui/material";
import { CaretDownIcon, PlusIcon, XIcon } from "@phosphor-icons/react";
import { useId, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { RowKeys } from "#base/row-keys";
import { tokens } from "#shell/theme";
import { Choice, TextInput } from "#shell/widgets";
import { quarrowChoices, type Suggestion, suggestValues } from "./choices.ts";
import { exampleOf, literalProblem } from "./conversion.ts";
import { misreading } from "./references.ts";
import {
  type AutomationStep,
  adjustQuarrowMappings,
  changeMapping,
  emptyMapping,
  hasOwnInputs,
  type Steps,
  setStepField,
  type VariableMapping,
} from "./steps.ts";

const Row = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "minmax(0, 2fr) 96px minmax(0, 4fr) 28px",
  alignItems: "center",
  gap: 8,
  "& .type": { color: theme.vars.palette.soft },
  "& p": { ...theme.typography.caption, gridColumn: "3 / -1", margin: 0, color: theme.vars.palette.warn },
  "& .problem": { color: theme.vars.palette.failed },
  "&.headings": { ...theme.typography.caption, color: theme.vars.palette.soft },
}));

const ValueField = styled(OutlinedInput)({
  fontFamily: tokens.font.code,
  fontSize: tokens.type.code.size,
  "&.MuiAutocomplete-inputRoot": { padding: 0 },
  "& .MuiOutlinedInput-input.MuiAutocomplete-input": { padding: "6px 10px" },
});

const valueTypes = ["string", "json", "integer", "long", "double", "boolean", "date"];

export interface StepProps {
  steps: Steps;
  position: number;
  step: AutomationStep;
  onChange(steps: Steps): void;
}

/** The inputs of a step. Those of workflow and output steps can be added, named and removed. */
export function MappingRows(props: StepProps) {
  const { steps, position, step, onChange } = props;
  const { runAction, variableMappings } = step;
  const isOpen = hasOwnInputs(runAction);
  const types = runAction === "output" ? [...valueTypes, "file"] : valueTypes;
  const setMappings = (mappings: VariableMapping[]) =>
    onChange(setStepField(steps, position, "variableMappings", mappings));
  const [rowKeys] = useState(() => new RowKeys<VariableMapping>());
  const keys = rowKeys.of(variableMappings);
  const id = useId();
  const addButton = useRef<HTMLButtonElement>(null);
  const lastName = useRef<HTMLInputElement>(null);
  const add = () => {
    flushSync(() => setMappings([...variableMappings, emptyMapping("")]));
    lastName.current?.focus();
  };
  const remove = (index: number) => {
    if (index === variableMappings.length - 1) addButton.current?.focus();
    setMappings(variableMappings.toSpliced(index, 1));
  };
  return (
    <>
      {variableMappings.length > 0 && (
        <Row className="headings" aria-hidden>
          <span>Name</span>
          <span>Type</span>
          <span>Value</span>
        </Row>
      )}
      {variableMappings.map((mapping, index) => {
        const { name, type, value } = mapping;
        const label = name || `input ${index + 1}`;
        const problem = literalProblem(mapping);
        const note = problem ?? misreading(value);
        const noteId = `${id}${keys[index]}`;
        const changed = (changes: Partial<VariableMapping>) => changeMapping(steps, position, index, changes);
        return (
          <Row key={keys[index]}>
            {isOpen ? (
              <>
                <TextInput
                  code
                  aria-label={`Name of ${label}`}
                  inputRef={index === variableMappings.length - 1 ? lastName : undefined}
                  value={name}
                  onChange={(name) => onChange(changed({ name }))}
                />
                <Choice
                  aria-label={`Type of ${label}`}
                  choices={[...new Set([...types, type])].map((val) => ({ val, label: val }))}
                  value={type}
                  onChange={(type) => onChange(changed({ type }))}
                />
              </>
            ) : (
              <>
                <span className="code">{name}</span>
                <span className="type">{type}</span>
              </>
            )}
            {runAction === "quarrow" && type !== "file" ? (
              <Choice
                aria-label={`Value of ${label}`}
                choices={withStored(
                  [{ name: "", label: "None" }, ...quarrowChoices(name, step)].map(({ name, label }) => ({
                    val: name,
                    label,
                  })),
                  value,
                )}
                value={value}
                onChange={(value) =>
                  onChange(adjustQuarrowMappings(changed({ value }), value, name, position))
                }
              />
            ) : (
              <ValueInput
                label={`Value of ${label}`}
                suggestions={suggestValues(steps, position, type === "file")}
                value={value}
                onChange={(value) => onChange(changed({ value }))}
                placeholder={exampleOf(type)}
                noteId={note && noteId}
                isWrong={problem !== undefined}
              />
            )}
            {isOpen && (
              <Tooltip title={`Remove ${label}`}>
                <IconButton onClick={() => remove(index)}>
                  <XIcon size={14} />
                </IconButton>
              </Tooltip>
            )}
            {note && (
              <p id={noteId} className={problem && "problem"}>
                {note}
              </p>
            )}
          </Row>
        );
      })}
      {isOpen && (
        <div>
          <Button ref={addButton} startIcon={<PlusIcon size={14} />} onClick={add}>
            Add input
          </Button>
        </div>
      )}
    </>
  );
}

type Choices = readonly { val: string; label: string }[];

/** A file may hold a value that isn't offered. It shows until another one is chosen. */
export const withStored = (choices: Choices, val: string, label = val): Choices =>
  choices.some((choice) => choice.val === val) ? choices : [...choices, { val, label }];

interface ValueInputProps {
  label: string;
  value: string;
  suggestions: readonly Suggestion[];
  onChange(value: string): void;
  placeholder?: string;
  /** The element that says what is wrong or unexpected about the value. */
  noteId?: string;
  /** The value can't be used. */
  isWrong: boolean;
}

/** Any text, with the placeholders and references as suggestions. */
function ValueInput({ label, value, suggestions, onChange, placeholder, noteId, isWrong }: ValueInputProps) {
  const hints = new Map(suggestions.map((suggestion) => [suggestion.value, suggestion.hint]));
  return (
    <Autocomplete
      freeSolo
      disableClearable
      forcePopupIcon
      popupIcon={<CaretDownIcon size={14} />}
      openText="Show suggestions"
      options={[...hints.keys()]}
      value={value}
      inputValue={value}
      onInputChange={(_, text) => text !== value && onChange(text)}
      slotProps={{
        popper: { placement: "bottom-start", sx: { minWidth: 520 } },
        paper: { sx: { boxShadow: tokens.shadow.dialog } },
      }}
      renderOption={({ key, ...option }, text) => (
        <li key={key} {...option}>
          <span className="code">{text}</span>
          <Box component="span" sx={{ ml: "auto", pl: 3, color: "soft" }}>
            {hints.get(text)}
          </Box>
        </li>
      )}
      renderInput={({ slotProps }) => (
        <ValueField
          {...slotProps.input}
          fullWidth
          placeholder={placeholder}
          error={isWrong}
          inputProps={{ ...slotProps.htmlInput, "aria-label": label, "aria-describedby": noteId }}
        />
      )}
    />
  );
}

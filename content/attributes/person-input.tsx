import { Autocomplete, OutlinedInput, styled } from "@mui/material";
import { useAppContext } from "#shell/context";
import { type FieldProps, firstMatches, useTyped } from "#shell/widgets";
import type { Attribute } from "./attribute.ts";
import { singleText } from "./field-value.ts";
import { readTyped } from "./typed-text.ts";

const Field = styled(OutlinedInput)({
  "&.MuiAutocomplete-inputRoot": { padding: 0 },
  "& .MuiOutlinedInput-input.MuiAutocomplete-input": { padding: "6px 10px" },
});

interface PersonInputProps {
  attribute: Attribute;
  field: FieldProps<string>;
}

/** A person of the subscription by address, or anyone else as JSON. */
export function PersonInput({ attribute, field }: PersonInputProps) {
  const { id, value, onChange, onBlur, error, autoFocus, ...labels } = field;
  const people = useAppContext((appCtx) => appCtx.cmsUsers);
  const [typed, setTyped] = useTyped(value);
  const text = typed ?? singleText(attribute, value);
  return (
    <Autocomplete
      id={id}
      freeSolo
      disableClearable
      options={people.map(({ email }) => email)}
      filterOptions={firstMatches}
      value={text}
      inputValue={text}
      onInputChange={(_, input, reason) => {
        if (reason === "reset") return;
        setTyped(input);
        onChange(readTyped(attribute, input, people));
      }}
      onChange={(_, chosen) => {
        setTyped(undefined);
        onChange(readTyped(attribute, chosen, people));
      }}
      onBlur={() => {
        setTyped(undefined);
        onBlur?.();
      }}
      renderInput={({ slotProps }) => (
        <Field
          {...slotProps.input}
          fullWidth
          error={error}
          autoFocus={autoFocus}
          inputProps={{ ...slotProps.htmlInput, ...labels }}
        />
      )}
    />
  );
}

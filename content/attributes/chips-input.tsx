/*
 * Edits a list of values as chips with a text field behind them. Text in the field counts as the
 * last value at once, so the caller's list is complete even if nobody presses Enter. Typing,
 * choosing, removing and pasting all end in one function, change, which takes the chips and the
 * text that stays in the field, and passes the joined list to onChange.
 */
import { Autocomplete, IconButton, OutlinedInput, styled } from "@mui/material";
import { XIcon } from "@phosphor-icons/react";
import type { ClipboardEvent } from "react";
import { useAppContext } from "#shell/context";
import { tokens } from "#shell/theme";
import { type FieldProps, firstMatches, Tag, useTyped } from "#shell/widgets";
import type { Attribute } from "./attribute.ts";
import { type SingleValue, singleText } from "./field-value.ts";
import { readTyped } from "./typed-text.ts";

const Field = styled(OutlinedInput)({
  "&.MuiAutocomplete-inputRoot": { flexWrap: "wrap", gap: 4, padding: "5px 10px" },
  "& .MuiOutlinedInput-input.MuiAutocomplete-input": { flex: 1, width: 40, minWidth: 40, padding: 0 },
  "& .MuiIconButton-root": { flex: "none", width: 14, height: 14, marginRight: -3 },
  // A long value takes several lines.
  "& > span": {
    flexShrink: 1,
    minWidth: 0,
    height: "auto",
    minHeight: tokens.height.tag,
    whiteSpace: "normal",
    overflowWrap: "anywhere",
  },
});

interface ChipsInputProps {
  attribute: Attribute;
  field: FieldProps<readonly SingleValue[]>;
}

/** A list of values, each a chip. What is typed is the last value, and becomes a chip by Enter or when the field is left. */
export function ChipsInput({ attribute, field }: ChipsInputProps) {
  // What is left in labels goes to the input element as it is, so dense is taken out here.
  const { id, value, onChange, onBlur, error, autoFocus, dense: _, ...labels } = field;
  const people = useAppContext((appCtx) => appCtx.cmsUsers);
  const [typed = "", setTyped] = useTyped(value);
  const hasEntry = typed.trim() !== "";
  // While glass is typed after fire, the value is fire and glass, and cutting the last one leaves
  // fire as the only chip. With a blank text nothing is cut.
  const chips = value.slice(0, hasEntry ? -1 : undefined).map(String);
  // A blank text adds no value but stays in the field. After Enter the text is "", as the entry is
  // among the chips by then; after a removal it is kept.
  const change = (present: readonly string[], text: string) => {
    const next = text.trim() === "" ? present : [...present, readTyped(attribute, text, people)];
    setTyped(text);
    onChange(next);
  };
  /** Several cells of a spreadsheet are as many values. */
  const paste = (event: ClipboardEvent) => {
    // A run of separators divides once, so a Windows line break or an empty cell gives no value.
    const cells = event.clipboardData.getData("text/plain").split(/[\t\r\n]+/);
    const texts = cells.filter((cell) => cell.trim() !== "");
    // A single cell is left to the browser, which inserts it into the text at the cursor.
    if (texts.length < 2) return;
    event.preventDefault();
    // Text typed before stays in the field and therefore last: with the chip fire and gl typed,
    // pasting two cells a and b gives fire, a, b, gl.
    change([...chips, ...texts.map((text) => readTyped(attribute, text, people))], typed);
  };
  return (
    <Autocomplete
      id={id}
      multiple
      freeSolo
      disableClearable
      options={attribute.dataType.isJson ? people.map(({ email }) => email) : []}
      // A value may be there twice. A refused one would stay in the field, where the next is typed after it.
      isOptionEqualToValue={() => false}
      filterOptions={firstMatches}
      getOptionLabel={(one) => singleText(attribute, one)}
      value={chips}
      inputValue={typed}
      onInputChange={(_, input, reason) => reason === "input" && change(chips, input)}
      onChange={(_, next, reason) =>
        change(
          next.map((one) => (chips.includes(one) ? one : readTyped(attribute, one, people))),
          reason === "removeOption" ? typed : "",
        )
      }
      onBlur={() => {
        // Without a typed text the last value is drawn as a chip. The list needs no change, as it
        // has that value already.
        setTyped(undefined);
        onBlur?.();
      }}
      renderValue={(shown, getItemProps) =>
        shown.map((one, index) => {
          const { key, onDelete } = getItemProps({ index });
          const text = singleText(attribute, one);
          return (
            <Tag key={key}>
              {text}
              <IconButton tabIndex={-1} aria-label={`Remove ${text}`} onClick={onDelete}>
                <XIcon size={12} />
              </IconButton>
            </Tag>
          );
        })
      }
      renderInput={({ slotProps }) => (
        <Field
          {...slotProps.input}
          fullWidth
          error={error}
          autoFocus={autoFocus}
          inputProps={{ ...slotProps.htmlInput, ...labels, onPaste: paste }}
        />
      )}
    />
  );
}

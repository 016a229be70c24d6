import { MenuItem, Select } from "@mui/material";
import { CaretDownIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, useRef, useState } from "react";
import { type FieldProps, labelIdOf } from "./field-props.ts";
import { fieldStyle } from "./field-style.ts";

interface ChoiceProps extends FieldProps<string> {
  choices: readonly { val: string; label: string }[];
  disabled?: boolean;
}

/** A menu of more choices would take seconds to open, so the browser draws its own. */
export const mostMenuItems = 200;

/** Milliseconds after which the menu takes a typed letter for the first one of another name. */
const typingPause = 500;

/** One of the given values. */
export function Choice({ choices, onChange, dense, autoFocus, "aria-label": label, ...select }: ChoiceProps) {
  const isLong = choices.length > mostMenuItems;
  const field = useRef<HTMLDivElement>(null);
  // The choices can come later, and replace the control: then it has the focus only if it had it before.
  const [control, setControl] = useState({ isLong, autoFocus });
  if (control.isLong !== isLong)
    setControl({ isLong, autoFocus: field.current ? hasFocus(field.current) : autoFocus });
  const lastTyped = useRef(Number.NEGATIVE_INFINITY);
  /** A space within a typed name would choose what has been found so far. */
  const type = (event: KeyboardEvent) => {
    const isTyping = event.timeStamp - lastTyped.current < typingPause;
    if (event.key === " " && isTyping) event.preventDefault();
    if (event.key.length === 1) lastTyped.current = event.timeStamp;
  };
  return (
    <Select
      {...select}
      ref={field}
      native={isLong}
      autoFocus={control.autoFocus}
      // A label element can't name the div that the control renders.
      labelId={!isLong && label === undefined && select.id ? labelIdOf(select.id) : undefined}
      fullWidth
      displayEmpty
      sx={fieldStyle({ dense })}
      onChange={({ target }) => onChange(target.value)}
      IconComponent={(props) => <CaretDownIcon {...props} size={14} style={{ top: "calc(50% - 7px)" }} />}
      slotProps={{ input: { "aria-label": label } }}
    >
      {choices.map(({ val, label: text }) =>
        isLong ? (
          <option key={val} value={val}>
            {text}
          </option>
        ) : (
          <MenuItem key={val} value={val} onKeyDown={type}>
            {text}
          </MenuItem>
        ),
      )}
    </Select>
  );
}

/** Also while its menu is open, which has the focus itself. */
const hasFocus = (field: HTMLElement): boolean =>
  field.contains(document.activeElement) || field.querySelector("[aria-expanded=true]") !== null;

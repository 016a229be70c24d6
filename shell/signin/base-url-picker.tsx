import { ClickAwayListener, IconButton, MenuItem, MenuList, Paper, Popper } from "@mui/material";
import { CaretDownIcon, CaretUpIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, useRef, useState } from "react";
import { tokens } from "#shell/theme";
import { Field } from "./field.tsx";

interface BaseUrlPickerProps<Row> {
  title: string;
  value: string;
  setValue(value: string): void;
  options: readonly Row[];
  /** The key of a row whose value is taken. */
  optValue: keyof Row;
  /** The key shown, and the one shown behind it in brackets. */
  optName?: keyof Row;
  optDetail?: keyof Row;
  disabled?: boolean;
  error?: string;
}

/** An address that can be typed, or chosen from a menu of known ones. */
export function BaseUrlPicker<Row extends Record<keyof Row, string>>({
  title,
  value,
  setValue,
  options,
  optValue,
  optName = "name" as keyof Row,
  optDetail,
  disabled = false,
  error,
}: BaseUrlPickerProps<Row>) {
  const field = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);

  const close = () => {
    setOpen(false);
    field.current?.querySelector("input")?.focus();
  };
  const press = (event: KeyboardEvent) => {
    if (event.key === "ArrowDown" && !open) setOpen(true);
    else if (event.key === "Escape" && open) close();
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <ClickAwayListener onClickAway={() => setOpen(false)}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: keys of the field and its menu meet here */}
      <div onKeyDown={press}>
        <Field
          ref={field}
          label={title}
          value={value}
          code
          required
          autoFocus
          fullWidth
          disabled={disabled}
          error={error}
          spellCheck={false}
          onChange={(typed) => {
            setOpen(false);
            setValue(typed);
          }}
          endAdornment={
            <IconButton
              size="small"
              aria-label="select region"
              aria-haspopup="menu"
              aria-expanded={open}
              disabled={disabled}
              onClick={() => setOpen(!open)}
            >
              {open ? <CaretUpIcon size={14} /> : <CaretDownIcon size={14} />}
            </IconButton>
          }
        />
        <Popper open={open} anchorEl={field.current} placement="bottom-end" sx={{ zIndex: "modal" }}>
          <Paper sx={{ mt: 1, boxShadow: tokens.shadow.dialog, borderRadius: `${tokens.radius.panel}px` }}>
            <MenuList autoFocusItem={open} aria-label={title}>
              {options.map((row) => (
                <MenuItem
                  key={row[optName]}
                  selected={row[optValue] === value}
                  onClick={() => {
                    setValue(row[optValue] ?? "");
                    close();
                  }}
                >
                  {row[optName]}
                  {optDetail && ` (${row[optDetail]})`}
                </MenuItem>
              ))}
            </MenuList>
          </Paper>
        </Popper>
      </div>
    </ClickAwayListener>
  );
}

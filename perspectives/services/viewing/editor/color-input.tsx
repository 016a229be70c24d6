/*
 * Shows a color as text with a swatch that opens a picker. Text, swatch and picker all follow the
 * value that the caller holds, and both typing and picking report through the same onChange; just
 * the popup's state is kept here. Importing the two picker modules registers the custom elements
 * that are created by name further down.
 */
import {
  Box,
  ButtonBase,
  ClickAwayListener,
  InputAdornment,
  OutlinedInput,
  Paper,
  Popper,
} from "@mui/material";
import { createElement, type KeyboardEvent, useState } from "react";
import "vanilla-colorful/hex-alpha-color-picker.js";
import "vanilla-colorful/hex-color-picker.js";
import { tokens } from "#shell/theme";

/**
 * The distance in pixels that the popup keeps from the edges when it is shifted into view.
 */
const windowPadding = 8;

interface ColorInputProps {
  title: string;
  value: string;
  onChange(value: string): void;
  withAlpha: boolean;
}

/** A color that is typed, or picked in a popup. */
export function ColorInput({ title, value, onChange, withAlpha }: ColorInputProps) {
  // State and not a ref, so that mounting the box causes a render in which the popup has its
  // anchor.
  const [field, setField] = useState<HTMLElement | null>(null);
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  // An open popup uses up the Escape key, which would otherwise also close a dialog around it.
  // With the popup closed, the key passes on as usual.
  function closeByKey(event: KeyboardEvent) {
    if (!isOpen || event.key !== "Escape") return;
    event.stopPropagation();
    close();
  }
  const swatch = { width: 18, height: 18, border: "1px solid", borderColor: "edge", borderRadius: "4px" };
  // Inside a dialog the popup is attached to the dialog's container, because the dialog's focus
  // trap would pull the focus back from an element outside it. Without a dialog it goes to the
  // page body.
  return (
    <ClickAwayListener mouseEvent="onMouseDown" onClickAway={close}>
      <Box ref={setField} onKeyDown={closeByKey}>
        <OutlinedInput
          required
          fullWidth
          sx={{ height: tokens.height.control }}
          inputProps={{ "aria-label": title }}
          placeholder={title}
          value={value}
          onChange={({ target }) => {
            // Typing closes the picker. Half-typed text such as "#12" is reported as it is; a
            // picker opened on it starts from black, since it needs three to eight hex digits.
            close();
            onChange(target.value);
          }}
          endAdornment={
            <InputAdornment position="end">
              <ButtonBase
                aria-label={`Pick ${title}`}
                aria-expanded={isOpen}
                sx={swatch}
                style={{ backgroundColor: value }}
                onClick={() => setIsOpen(!isOpen)}
              />
            </InputAdornment>
          }
        />
        <Popper
          open={isOpen}
          anchorEl={field}
          container={() => field?.closest(".MuiDialog-container") ?? null}
          placement="bottom-end"
          modifiers={[{ name: "preventOverflow", options: { padding: windowPadding, altAxis: true } }]}
        >
          <Paper sx={{ p: 1, boxShadow: tokens.shadow.dialog }} onDoubleClick={close}>
            {createElement(withAlpha ? "hex-alpha-color-picker" : "hex-color-picker", {
              color: /^#[\da-f]{3,8}$/i.test(value) ? value : "#000000",
              "oncolor-changed": ({ detail }: CustomEvent<{ value: string }>) => onChange(detail.value),
            })}
          </Paper>
        </Popper>
      </Box>
    </ClickAwayListener>
  );
}

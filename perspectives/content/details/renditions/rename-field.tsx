/*
 * Edits a name in a small form and ends through `onDiscard`, both after a successful change and
 * when the edit is dropped. Submitting trims the text and waits for `onChange`; a false answer
 * leaves the field open with what was entered. Escape and the discard button end the edit at once,
 * whereas a blur does so only while the name is untouched.
 */
import { styled, Tooltip } from "@mui/material";
import { CheckIcon, XIcon } from "@phosphor-icons/react";
import { type FocusEvent, type MouseEvent, useRef, useState } from "react";
import { tokens } from "#shell/theme";
import { BusyButton, TextInput } from "#shell/widgets";

const Form = styled("form")({
  display: "flex",
  alignItems: "center",
  gap: 2,
  "& .MuiButton-root": {
    width: tokens.height.iconButtonSmall,
    minWidth: 0,
    height: tokens.height.iconButtonSmall,
    padding: 0,
  },
});

/** Selects the name without its extension. */
function selectStem({ target }: FocusEvent): void {
  // Focus events bubble in React, so the form also hears when one of its buttons gets the focus;
  // there is nothing to select then.
  if (!(target instanceof HTMLInputElement)) return;
  // In "scan.final.pdf" the last dot is at 10, so "scan.final" is selected. Without a dot (-1), or
  // with only a leading one (0) as in ".profile", the whole name is.
  const dot = target.value.lastIndexOf(".");
  target.setSelectionRange(0, dot > 0 ? dot : target.value.length);
}

/** A press on a button would blur the field, which ends the edit while the name is the same. */
const keepFocus = (event: MouseEvent) => event.preventDefault();

interface RenameFieldProps {
  name: string;
  /** True when the thing has the new name. */
  onChange(name: string): Promise<boolean>;
  onDiscard(): void;
}

/** Renames a rendition where its name stands. */
export function RenameField({ name: former, onChange, onDiscard }: RenameFieldProps) {
  const [name, setName] = useState(former);
  const [busy, setBusy] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  const goBack = () => {
    // The row is looked up from the form, so this comes before `onDiscard` takes the form away.
    // Moving the focus can also blur the field, so `onDiscard` has to bear being called twice.
    form.current?.closest("tr")?.focus();
    onDiscard();
  };
  const change = async () => {
    const entered = name.trim();
    if (entered === "" || busy) return;
    setBusy(true);
    // An unchanged name counts as done and sends no request.
    const isChanged = entered === former || (await onChange(entered));
    setBusy(false);
    if (isChanged) goBack();
  };
  return (
    <Form
      ref={form}
      onFocus={selectStem}
      onSubmit={(event) => {
        event.preventDefault();
        change();
      }}
      onKeyDown={(event) => {
        if (event.key !== "Escape") return;
        // Otherwise the same key press would also close a preview that is open beside the list.
        event.stopPropagation();
        goBack();
      }}
      onMouseDown={(event) => event.stopPropagation()}
      onDoubleClick={(event) => event.stopPropagation()}
    >
      <TextInput
        dense
        autoFocus
        aria-label="Rendition name"
        placeholder="Name"
        value={name}
        onChange={setName}
        // A new name stays until it is taken or discarded.
        onBlur={() => name === former && !busy && onDiscard()}
      />
      <Tooltip title="Change">
        <span>
          <BusyButton
            type="submit"
            variant="text"
            aria-label="Change"
            busy={busy}
            disabled={name.trim() === ""}
            onMouseDown={keepFocus}
          >
            <CheckIcon size={14} />
          </BusyButton>
        </span>
      </Tooltip>
      <Tooltip title="Discard">
        <BusyButton busy={false} variant="text" aria-label="Discard" onMouseDown={keepFocus} onClick={goBack}>
          <XIcon size={14} />
        </BusyButton>
      </Tooltip>
    </Form>
  );
}

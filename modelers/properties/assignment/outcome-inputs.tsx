import { type KeyboardEvent, useState } from "react";
import { takeEscape } from "#base/layers";
import { FieldError, Icon, IconButton, modelerClass } from "#modelers/kit";
import { isOutcomeName, outcomeNameRule } from "./outcomes.ts";

interface CellProps {
  readonly label: string;
  readonly value: string;
  onChange(value: string): void;
}

/** Edits a name in place. A valid text takes effect at once; an invalid one is dropped when the edit ends. */
export function OutcomeCell({ label, value, onChange }: CellProps) {
  const [edit, setEdit] = useState<{ readonly original: string; readonly text: string }>();
  const isInvalid = edit !== undefined && !isOutcomeName(edit.text);
  const type = (text: string) => {
    const original = edit?.original ?? value;
    setEdit({ original, text });
    onChange(isOutcomeName(text) ? text : original);
  };
  const cancel = () => {
    if (edit) onChange(edit.original);
    setEdit(undefined);
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.key === "Enter") setEdit(undefined);
    else if (edit && takeEscape(event)) cancel();
  };
  return (
    <div className={`outcome-input ${modelerClass("grid-cell-edit")}`}>
      <input
        className="form-control"
        aria-label={label}
        aria-invalid={isInvalid}
        spellCheck={false}
        value={edit?.text ?? value}
        onChange={(event) => type(event.target.value)}
        onKeyDown={handleKey}
        onBlur={() => setEdit(undefined)}
      />
      {edit && (
        <button
          type="button"
          className="icon-button"
          aria-label="Cancel the edit"
          tabIndex={-1}
          // The focus stays in the field.
          onMouseDown={(event) => event.preventDefault()}
          onClick={cancel}
        >
          <Icon name="edit_cancel" />
        </button>
      )}
      <FieldError>{isInvalid && outcomeNameRule}</FieldError>
    </div>
  );
}

interface NewOutcomeProps {
  readonly value: string;
  readonly error: string | undefined;
  onChange(value: string): void;
  onAdd(name: string): void;
  onClose(): void;
}

/** The input row for a new outcome. Enter or Tab adds a valid name. */
export function NewOutcomeInput({ value, error, onChange, onAdd, onClose }: NewOutcomeProps) {
  const handleKey = (event: KeyboardEvent) => {
    if (takeEscape(event)) return onClose();
    if (!["Enter", "Tab"].includes(event.key) || value === "" || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    if (!error) onAdd(value);
  };
  return (
    <div className="outcome-input new-outcome">
      <input
        // biome-ignore lint/a11y/noAutofocus: the row opens on request
        autoFocus
        className="form-control"
        aria-label="New outcome"
        aria-invalid={error !== undefined}
        placeholder="Type a name and press Enter"
        spellCheck={false}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={handleKey}
      />
      <IconButton label="Discard the new outcome" icon="close" onClick={onClose} />
      <FieldError>{error}</FieldError>
    </div>
  );
}

import { WarningCircleIcon } from "@phosphor-icons/react";

interface FieldNotesProps {
  /** Id of the field, which names these texts with `describedBy`. */
  id: string;
  required?: boolean;
  error?: string;
  hint?: string;
}

/** The texts below a field: what is wrong with it, or else what it is for. That it is required is only read out. */
export function FieldNotes({ id, required, error, hint }: FieldNotesProps) {
  const note = error ?? hint;
  return (
    <>
      {required && (
        <span id={`${id}required`} hidden>
          Required
        </span>
      )}
      {note && (
        <p id={`${id}note`} role={error ? "alert" : undefined}>
          {error && <WarningCircleIcon size={14} />}
          {note}
        </p>
      )}
    </>
  );
}

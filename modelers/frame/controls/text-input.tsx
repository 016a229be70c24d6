import { useId } from "react";

interface Props {
  readonly label: string;
  readonly value: string;
  /** For how many there is room at least. */
  readonly lines?: number;
  readonly isCode?: boolean;
  readonly placeholder?: string;
  /** Why the text can't stay as it is. */
  readonly problem?: string | undefined;
  onChange(value: string): void;
}

/** A labelled text in a popup, where nothing counts before it is saved. The panel has `TextField`. */
export function TextInput({ label, value, lines = 1, isCode, placeholder, problem, onChange }: Props) {
  const id = useId();
  const Field = lines > 1 ? "textarea" : "input";
  return (
    <div className="form-group">
      <label className="control-label" htmlFor={id}>
        {label}
      </label>
      <Field
        id={id}
        className={`form-control ${lines > 1 ? "text-form-control" : ""} ${isCode ? "code" : ""}`}
        rows={lines > 1 ? lines : undefined}
        value={value}
        placeholder={placeholder}
        spellCheck={!isCode}
        aria-invalid={problem !== undefined}
        aria-describedby={problem && `${id}problem`}
        onChange={(event) => onChange(event.target.value)}
      />
      {problem && (
        <p id={`${id}problem`} className="field-problem">
          {problem}
        </p>
      )}
    </div>
  );
}

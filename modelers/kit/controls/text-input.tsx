import { type ReactNode, useState } from "react";
import { classNames } from "#base/class-names";
import { FormField } from "./form-field.tsx";

interface Props {
  readonly id?: string;
  /** Added to the input, for hosts' stylesheets. */
  readonly className?: string;
  readonly label: string;
  readonly value: string;
  /** The minimum height in lines. */
  readonly lines?: number;
  readonly isCode?: boolean;
  readonly isRequired?: boolean;
  readonly isInvalid?: boolean;
  readonly isDisabled?: boolean;
  readonly placeholder?: string;
  /** Shown below the input. */
  readonly note?: ReactNode;
  onChange(value: string): void;
  onBlur?(): void;
}

/** A controlled, labeled text input for dialogs. The property panel uses `TextField`. */
export function TextInput({
  id: fixedId,
  className: ownClass,
  label,
  value,
  lines = 1,
  isCode,
  isRequired,
  isInvalid,
  isDisabled,
  placeholder,
  note,
  onChange,
  onBlur,
}: Props) {
  // An input of one line would remove the line breaks of a stored text with the first edit.
  const [isMultiline, setMultiline] = useState(lines > 1);
  if (!isMultiline && value.includes("\n")) setMultiline(true);
  return (
    <FormField id={fixedId} label={label} isRequired={isRequired}>
      {(id) => {
        const field = {
          id,
          value,
          placeholder,
          onBlur,
          disabled: isDisabled,
          "aria-invalid": isInvalid,
          spellCheck: !isCode,
          onChange: ({ target }: { target: { value: string } }) => onChange(target.value),
        };
        const className = classNames("form-control", isCode && "code", ownClass);
        return (
          <>
            {isMultiline ? (
              <textarea
                {...field}
                className={`${className} text-form-control`}
                style={{ minHeight: `calc(${lines}lh + 12px)` }}
              />
            ) : (
              <input {...field} className={className} />
            )}
            {note && <p className="field-note">{note}</p>}
          </>
        );
      }}
    </FormField>
  );
}

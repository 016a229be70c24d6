import { FormField } from "./form-field.tsx";

interface Props {
  readonly label: string;
  readonly value: string;
  /** The minimum height in lines. */
  readonly lines?: number;
  readonly isCode?: boolean;
  readonly isRequired?: boolean;
  readonly isDisabled?: boolean;
  readonly placeholder?: string;
  onChange(value: string): void;
}

/** A controlled, labeled text input for dialogs. The property panel uses `TextField`. */
export const TextInput = ({
  label,
  value,
  lines = 1,
  isCode,
  isRequired,
  isDisabled,
  placeholder,
  onChange,
}: Props) => (
  <FormField label={label} isRequired={isRequired}>
    {(id) => {
      const field = {
        id,
        value,
        placeholder,
        disabled: isDisabled,
        spellCheck: !isCode,
        onChange: ({ target }: { target: { value: string } }) => onChange(target.value),
      };
      const className = isCode ? "form-control code" : "form-control";
      return lines === 1 ? (
        <input {...field} className={className} />
      ) : (
        <textarea
          {...field}
          className={`${className} text-form-control`}
          style={{ minHeight: `calc(${lines}lh + 12px)` }}
        />
      );
    }}
  </FormField>
);

import { FormField } from "./form-field.tsx";

interface Props {
  readonly label: string;
  readonly value: string;
  /** For how many there is room at least. */
  readonly lines?: number;
  readonly isCode?: boolean;
  readonly placeholder?: string;
  onChange(value: string): void;
}

/** A text in a popup, where nothing counts before it is saved. The panel has `TextField`. */
export const TextInput = ({ label, value, lines = 1, isCode, placeholder, onChange }: Props) => (
  <FormField label={label}>
    {(id) => {
      const field = {
        id,
        value,
        placeholder,
        spellCheck: !isCode,
        onChange: ({ target }: { target: { value: string } }) => onChange(target.value),
      };
      const look = isCode ? "form-control code" : "form-control";
      return lines === 1 ? (
        <input {...field} className={look} />
      ) : (
        <textarea
          {...field}
          className={`${look} text-form-control`}
          style={{ minHeight: `calc(${lines}lh + 12px)` }}
        />
      );
    }}
  </FormField>
);

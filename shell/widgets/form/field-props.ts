/** What a field takes from its form row. */
export interface FieldProps<Value> {
  id?: string;
  value: Value;
  onChange(value: Value): void;
  onBlur?(): void;
  /** The value is wrong; the row says why. */
  error?: boolean;
  /** Placed in a row with other fields. */
  dense?: boolean;
  autoFocus?: boolean;
  "aria-describedby"?: string;
  "aria-label"?: string;
}

/** Id of the label that a form row draws for a field. */
export const labelIdOf = (fieldId: string): string => `${fieldId}label`;

/** Ids of the texts that a form row has for a field: its note, and that it can't stay empty. */
export const describedBy = (fieldId: string, hasNote: boolean, isRequired = false): string | undefined =>
  [hasNote && `${fieldId}note`, isRequired && `${fieldId}required`].filter(Boolean).join(" ") || undefined;

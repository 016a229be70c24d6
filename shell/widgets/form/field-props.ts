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

import { numberOf, numberProblem } from "#base/number";
import type { FieldProps } from "./field-props.ts";
import { NumberInput, type NumberInputProps } from "./number-input.tsx";

type FigureInputProps = Omit<NumberInputProps, keyof FieldProps<string>> &
  FieldProps<number | undefined> & { hasDecimal?: boolean };

/** A field for a size, a count or a position, which is kept as a number. What is none is undefined. */
export const FigureInput = ({ value, onChange, hasDecimal, ...input }: FigureInputProps) => (
  <NumberInput
    {...input}
    useGrouping={false}
    value={value === undefined ? "" : String(value)}
    onChange={(digits) => onChange(numberProblem(digits, { hasDecimal }) ? undefined : numberOf(digits))}
  />
);

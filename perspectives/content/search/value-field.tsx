import {
  Choice,
  DateField,
  dataTypeOf,
  NumberInput,
  TextInput,
  type TextInputProps,
  useTyped,
} from "#shell/widgets";
import { type SearchColumn, valueProblem } from "./query/index.ts";

const truthValues = [
  { val: "true", label: "True" },
  { val: "false", label: "False" },
];

interface ValueFieldProps {
  column: SearchColumn;
  value: string;
  onChange(value: string): void;
  autoFocus: boolean;
}

/** The value of a condition, entered as its attribute's data type asks for. */
export function ValueField({ column, ...input }: ValueFieldProps) {
  const field = { ...input, dense: true, "aria-label": `Value of ${column.label}` };
  const { control } = dataTypeOf(column.type);
  if (control === "boolean") return <Choice {...field} choices={truthValues} />;
  if (control === "date") return <DateField {...field} />;
  if (control !== "number") return <SoughtText {...field} />;
  const problem = valueProblem(column, input.value);
  return <NumberInput {...field} error={problem !== undefined} problem={problem} />;
}

/** A pasted or dictated text often has blanks around it, and would match nothing with them. */
function SoughtText({ value, onChange, ...input }: TextInputProps) {
  const [typed, setTyped] = useTyped(value);
  return (
    <TextInput
      {...input}
      value={typed ?? value}
      onChange={(text) => {
        setTyped(text);
        onChange(text.trim());
      }}
      onBlur={() => setTyped(undefined)}
    />
  );
}

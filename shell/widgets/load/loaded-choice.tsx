import { useEffect } from "react";
import { Choice } from "../form/choice.tsx";
import type { FieldProps } from "../form/field-props.ts";
import type { FilterChoice } from "../list/head-cell.ts";
import { LoadStatus } from "./load-status.tsx";
import type { Load } from "./use-load.ts";

interface LoadedChoiceProps extends FieldProps<string> {
  load: Load<readonly FilterChoice[]>;
  /** Label of the value "". */
  placeholder: string;
}

/** One of the choices that a service lists, or none. A value that the loaded list lacks is cleared. */
export function LoadedChoice({ load, placeholder, ...field }: LoadedChoiceProps) {
  const { value, onChange } = field;
  const choices = [{ val: "", label: placeholder }, ...(load.data ?? [])];
  const isListed = choices.some(({ val }) => val === value);
  const isGone = !isListed && load.data !== undefined;
  useEffect(() => {
    if (isGone) onChange("");
  }, [isGone, onChange]);
  return (
    <>
      <Choice {...field} choices={isListed ? choices : [...choices, { val: value, label: value }]} />
      <LoadStatus load={load} name="choices" />
    </>
  );
}

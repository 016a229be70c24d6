import { CaretDownIcon } from "@phosphor-icons/react";
import type { KeyboardEvent } from "react";

export interface Option {
  readonly value: string;
  readonly label: string;
}

interface Props {
  readonly id?: string;
  readonly value: string;
  readonly options: readonly Option[];
  readonly isOff?: boolean;
  onChange(value: string): void;
}

/** A value that isn't among the options stays, and shows as it is. */
export function Select({ id, value, options, isOff, onChange }: Props) {
  const isKnown = options.some((option) => option.value === value);
  return (
    <span className="qv-dropdown">
      <select
        id={id}
        className="form-control"
        value={value}
        disabled={isOff}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === "ArrowUp" || event.key === "ArrowDown") openList(event);
        }}
      >
        {!isKnown && <option value={value}>{value || "None"}</option>}
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </select>
      <CaretDownIcon size={14} />
    </span>
  );
}

/** On a closed list, some browsers take each option on the way: one step of the history after the other. */
function openList(event: KeyboardEvent<HTMLSelectElement>): void {
  try {
    event.currentTarget.showPicker();
    event.preventDefault();
  } catch {
    // Frames of another origin may not open it.
  }
}

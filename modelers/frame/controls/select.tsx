import { CaretDownIcon } from "@phosphor-icons/react";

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
          // Some browsers would take each option on the way, one step of the history after the other.
          if (event.key !== "ArrowUp" && event.key !== "ArrowDown") return;
          event.preventDefault();
          event.currentTarget.showPicker();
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

import type { KeyboardEvent } from "react";
import { classNames } from "#base/class-names";
import { Icon } from "../icons/icon.tsx";

export interface Option {
  readonly value: string;
  readonly label: string;
}

interface Props {
  readonly id?: string;
  /** The accessible name, where no label refers to it. */
  readonly label?: string;
  readonly value: string;
  readonly options: readonly Option[];
  readonly isDisabled?: boolean;
  onChange(value: string): void;
}

/** A native select. A value that isn't among the options is kept and shown as an extra option. */
export function Select({ id, label, value, options, isDisabled, onChange }: Props) {
  const isListed = options.some((option) => option.value === value);
  return (
    <span
      className={classNames(
        "qv-dropdown qv-select-dropdown",
        isDisabled && "qv-dropdown--disabled disabledDropdown",
      )}
    >
      <select
        id={id}
        aria-label={label}
        className="form-control qv-select"
        value={value}
        disabled={isDisabled}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === "ArrowUp" || event.key === "ArrowDown") openPicker(event);
        }}
      >
        {(isListed ? options : [{ value, label: value || "None" }, ...options]).map((option) => (
          <option key={option.value} className="qv-dropdown__item" value={option.value}>
            {option.label}
          </option>
        ))}
      </select>
      <Icon name="canvas_caret_down" />
    </span>
  );
}

/** On a closed select, some browsers fire `change` for each arrow key, which would be one undo step each. */
function openPicker(event: KeyboardEvent<HTMLSelectElement>): void {
  try {
    event.currentTarget.showPicker();
    event.preventDefault();
  } catch {
    // Not allowed in cross-origin frames.
  }
}

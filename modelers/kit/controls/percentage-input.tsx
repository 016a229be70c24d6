import type { ChangeEvent, KeyboardEvent } from "react";
import { IconButton } from "./icon-button.tsx";

interface Props {
  readonly label: string;
  /** A whole number from 0 to 100. */
  readonly value: number | undefined;
  onChange(value: number | undefined): void;
}

/** A percentage between a minus and a plus button. Typing ignores other characters and numbers above 100. */
export function PercentageInput({ label, value, onChange }: Props) {
  const text = value ? `${value}%` : "";
  const step = (by: number) => onChange(Math.max(0, Math.min((value ?? 0) + by, 100)));
  const type = ({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) => {
    // Backspace after the percent sign deletes the last digit.
    const isBackspace = (nativeEvent as InputEvent).inputType === "deleteContentBackward";
    const typed = isBackspace && !target.value.endsWith("%") ? target.value.slice(0, -1) : target.value;
    const digits = typed.replace(/\D/g, "");
    if (digits === "") onChange(undefined);
    else if (Number(digits) <= 100) onChange(Number(digits));
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.key !== "ArrowUp" && event.key !== "ArrowDown") return;
    event.preventDefault();
    step(event.key === "ArrowUp" ? 1 : -1);
  };
  return (
    <div className="percentage-int-container">
      <IconButton label="Decrease" icon="minus" className="grid-icon-position" onClick={() => step(-1)} />
      <input
        className="form-control qv-form-control"
        aria-label={label}
        inputMode="numeric"
        placeholder="%"
        value={text}
        onChange={type}
        onKeyDown={handleKey}
      />
      <IconButton label="Increase" icon="add" className="grid-icon-position" onClick={() => step(1)} />
    </div>
  );
}

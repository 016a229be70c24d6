import { type ComponentProps, type ReactNode, useState } from "react";
import { classNames } from "#base/class-names";
import type { Choice } from "#viewer/store";
import { useIntl } from "./context.ts";

type TextInputProps = Omit<ComponentProps<"input">, "value" | "type"> & {
  value: string | number;
  ariaLabel?: string;
  /** Stand in the field's frame, after the text. */
  addons?: ReactNode;
  testId?: string;
};

export function TextInput({
  ariaLabel,
  addons,
  className,
  testId,
  style,
  onFocus,
  onBlur,
  ...input
}: TextInputProps) {
  const [hasFocus, setHasFocus] = useState(false);
  const states = classNames(Boolean(input.value) && "has-value", hasFocus && "has-focus");
  return (
    <div className={classNames("qv-ny-input-container", states)} style={style}>
      <input
        autoComplete="off"
        readOnly={!input.onChange}
        {...input}
        type="text"
        name={input.name ?? ariaLabel}
        aria-label={ariaLabel}
        className={classNames("qv-ny-input-element", className, states)}
        data-testid={testId}
        onFocus={(event) => {
          setHasFocus(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setHasFocus(false);
          onBlur?.(event);
        }}
      />
      {addons}
    </div>
  );
}

interface SelectProps {
  value: string;
  /** A label may be a message id. */
  choices: Choice[];
  onChange(value: string): void;
  ariaLabel?: string;
  /** Shows while `value` is none of the choices. */
  placeholder?: string;
  disabled?: boolean;
}

export function Select({ value, choices, onChange, ariaLabel, placeholder, disabled }: SelectProps) {
  const intl = useIntl();
  return (
    <select
      className="qv-ny-select"
      aria-label={ariaLabel}
      value={value}
      disabled={disabled}
      onChange={({ target }) => onChange(target.value)}
    >
      {choices.every((choice) => choice.value !== value) && (
        <option value={value} hidden>
          {placeholder ?? value}
        </option>
      )}
      {choices.map((choice) => (
        <option key={choice.value} value={choice.value}>
          {intl.formatLabel(choice.label ?? choice.value)}
        </option>
      ))}
    </select>
  );
}

export function Checkbox(props: { label: string; checked: boolean; onChange(checked: boolean): void }) {
  return (
    <label className="qv-ny-checkbox">
      <input
        type="checkbox"
        checked={props.checked}
        onChange={({ target }) => props.onChange(target.checked)}
      />
      {props.label}
    </label>
  );
}

/** A label above one control. */
export function Field({ label, children }: { label: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is the child
    <label className="qv-ny-field">
      <span>{label}</span>
      {children}
    </label>
  );
}

/*
 * Draws two controlled form fields, a radio group and a checkbox. Neither keeps the choice itself:
 * a click only calls `onChange`, and the mark moves once the parent renders again with the new
 * value. The one effect here scrolls a long radio list to its chosen option.
 */
import { useId, useLayoutEffect, useRef } from "react";
import { classNames } from "#base/class-names";

interface RadioOption<Value> {
  readonly value: Value;
  readonly label: string;
  /** Disables the option, and is shown as its tooltip. */
  readonly disabledReason?: string | undefined;
}

interface RadioGroupProps<Value> {
  readonly id?: string;
  readonly label: string;
  /** `undefined` while nothing is chosen. */
  readonly value: Value | undefined;
  /**
   * The values must be unique, since they serve as React keys and decide which radio is checked.
   */
  readonly options: readonly RadioOption<Value>[];
  /** One option a line, in a box that scrolls. */
  readonly isList?: boolean;
  readonly isDisabled?: boolean;
  /** Added to the element around the options, for hosts' stylesheets. */
  readonly className?: string;
  optionClassName?(isChecked: boolean): string;
  /**
   * Called when another option is chosen. A click on the chosen radio raises no change event, so
   * only `onRepeat` reports it.
   */
  onChange(value: Value): void;
  /** Called for a click on the option that is chosen already. */
  onRepeat?(): void;
}

/** A labeled choice whose options are all visible. */
export function RadioGroup<Value extends string>(props: RadioGroupProps<Value>) {
  const { id, label, value, options, isList, isDisabled, className, optionClassName, onChange } = props;
  // The shared name makes the browser treat the radios as one group for the arrow keys, apart from
  // other groups on the page.
  const name = useId();
  const box = useRef<HTMLDivElement>(null);
  // This is -1 while `value` is undefined or matches no option. `children[-1]` is then undefined,
  // and the effect scrolls nothing.
  const checkedIndex = options.findIndex((option) => option.value === value);
  // The index works because the labels are the box's only children, in the order of `options`. The
  // effect runs only when the choice or `isList` changes, so that other renders leave the user's
  // scroll position alone.
  useLayoutEffect(() => {
    if (isList) box.current?.children[checkedIndex]?.scrollIntoView({ block: "nearest" });
  }, [isList, checkedIndex]);
  return (
    <fieldset className="form-group radio-group" disabled={isDisabled}>
      <legend className="control-label">{label}</legend>
      <div ref={box} id={id} className={classNames("radio-options", isList && "radio-list", className)}>
        {options.map((option) => (
          <label
            key={option.value}
            className={classNames("choice", optionClassName?.(option.value === value))}
            data-tooltip={option.disabledReason}
          >
            <input
              type="radio"
              name={name}
              checked={option.value === value}
              disabled={option.disabledReason !== undefined}
              onChange={() => onChange(option.value)}
              onClick={() => option.value === value && props.onRepeat?.()}
            />
            <span className="radio-label-text">{option.label}</span>
          </label>
        ))}
      </div>
    </fieldset>
  );
}

interface CheckboxProps {
  readonly label: string;
  readonly isChecked: boolean;
  readonly isDisabled?: boolean;
  onChange(isChecked: boolean): void;
}

export const CheckboxField = ({ label, isChecked, isDisabled, onChange }: CheckboxProps) => (
  <div className="form-group">
    <label className="choice">
      <input
        type="checkbox"
        checked={isChecked}
        disabled={isDisabled}
        onChange={(event) => onChange(event.target.checked)}
      />
      {label}
    </label>
  </div>
);

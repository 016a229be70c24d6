import { classNames } from "#base/class-names";
import { Icon } from "../icons/icon.tsx";

interface Props {
  readonly id?: string;
  readonly isChecked: boolean;
  readonly isDisabled?: boolean;
  readonly tooltip?: string | undefined;
  onChange(isChecked: boolean): void;
}

export const Switch = ({ id, isChecked, isDisabled, tooltip, onChange }: Props) => (
  <span
    className={classNames("qv-toggle-control", isDisabled && "qv-toggle-disabled")}
    data-tooltip={tooltip}
  >
    <input
      id={id}
      type="checkbox"
      role="switch"
      aria-checked={isChecked}
      checked={isChecked}
      disabled={isDisabled}
      onChange={(event) => onChange(event.target.checked)}
    />
    <Icon name={isChecked ? "check" : "close"} />
  </span>
);

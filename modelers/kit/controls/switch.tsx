import { CheckIcon, XIcon } from "@phosphor-icons/react";

interface Props {
  readonly id?: string;
  readonly isOn: boolean;
  readonly isOff?: boolean;
  readonly hint?: string | undefined;
  onChange(isOn: boolean): void;
}

/** `isOff` says that it can't be used. */
export function Switch({ id, isOn, isOff = false, hint, onChange }: Props) {
  return (
    <span className={isOff ? "qv-toggle-control qv-toggle-disabled" : "qv-toggle-control"} data-hint={hint}>
      <input
        id={id}
        type="checkbox"
        role="switch"
        aria-checked={isOn}
        checked={isOn}
        disabled={isOff}
        onChange={(event) => onChange(event.target.checked)}
      />
      {isOn ? <CheckIcon size={12} weight="bold" /> : <XIcon size={12} weight="bold" />}
    </span>
  );
}

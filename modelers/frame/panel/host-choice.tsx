import { useRef } from "react";
import type { Option } from "#modelers/kit";
import { Combobox } from "#modelers/kit";
import type { HostList } from "./host-list.ts";

interface Props {
  readonly list: HostList;
  readonly options: readonly Option[];
  /** What the list holds, such as "forms". */
  readonly what: string;
  readonly id?: string;
  readonly label?: string;
  readonly value: string;
  readonly placeholder?: string;
  /** While the host works on what was chosen. */
  readonly isBusy?: boolean;
  onChoose(value: string): void;
}

/** A choice from a list of the host. A value that the list lacks stays until another one is chosen. */
export function HostChoice({ list, options, what, value, isBusy = false, ...field }: Props) {
  const area = useRef<HTMLDivElement>(null);
  const { rows, hasFailed, retry } = list;
  const isInvalid = value !== "" && rows?.length && !options.some((option) => option.value === value);
  return (
    <div ref={area}>
      <Combobox
        {...field}
        isBusy={isBusy || !(rows || hasFailed)}
        value={value}
        options={isInvalid ? [...options, { value, label: "Invalid Selection" }] : options}
        note={rows || hasFailed ? `No ${what}` : "Loading…"}
      />
      {hasFailed && (
        <p className="field-problem" role="alert">
          The {what} couldn't be loaded.{" "}
          <button
            type="button"
            onClick={() => {
              retry();
              area.current?.querySelector("input")?.focus();
            }}
          >
            Try again
          </button>
        </p>
      )}
    </div>
  );
}

import { useRef } from "react";
import type { GlyphName } from "#modelers/icons";
import { Combobox, FieldError, type Option } from "#modelers/kit";
import type { HostList } from "./host-list.ts";

interface Props {
  readonly list: HostList;
  readonly options: readonly Option[];
  /** The plural noun for messages, such as "forms". */
  readonly itemsName: string;
  readonly id?: string;
  readonly label?: string;
  readonly value: string;
  readonly optionIcon?: GlyphName;
  readonly placeholder?: string;
  /** Shows a spinner, as while the list loads. */
  readonly isBusy?: boolean;
  onSelect(value: string): void;
}

/** A combobox over a `HostList`. A value that the list lacks is kept and shown as "Invalid Selection". */
export function HostCombobox({ list, options, itemsName, value, isBusy = false, ...field }: Props) {
  const container = useRef<HTMLDivElement>(null);
  const { rows, problem, retry } = list;
  const hasFailed = problem !== undefined;
  const isInvalid = value !== "" && rows?.length && !options.some((option) => option.value === value);
  return (
    <div ref={container}>
      <Combobox
        {...field}
        // Other screens may have added to it since it was loaded.
        onOpen={retry}
        isBusy={isBusy || !(rows || hasFailed)}
        value={value}
        options={isInvalid ? [...options, { value, label: "Invalid Selection" }] : options}
        // The open list hides the message below.
        emptyText={problem || (rows || hasFailed ? `No ${itemsName}` : "Loading…")}
      />
      {hasFailed && (
        <FieldError>
          The {itemsName} couldn't be loaded. {problem}{" "}
          <button
            type="button"
            onClick={() => {
              retry();
              container.current?.querySelector("input")?.focus();
            }}
          >
            Try again
          </button>
        </FieldError>
      )}
    </div>
  );
}

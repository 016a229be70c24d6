import { Button, IconButton, styled, Tooltip } from "@mui/material";
import { PlusIcon, TrashIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { RowKeys } from "#base/row-keys";
import type { FieldProps } from "#shell/widgets";
import type { Attribute } from "./attribute.ts";
import type { SingleValue } from "./field-value.ts";
import { SingleInput } from "./single-input.tsx";

const Values = styled("div")({
  display: "grid",
  gap: 6,
  "& .value": { display: "grid", gridTemplateColumns: "minmax(0, 1fr) auto", alignItems: "center", gap: 4 },
  "& > .MuiButton-root": { justifySelf: "start" },
});

interface StackedInputProps {
  attribute: Attribute;
  field: FieldProps<readonly SingleValue[]>;
}

/** A list of days, moments or booleans, each in a field of its own. */
export function StackedInput({ attribute, field }: StackedInputProps) {
  const { id, value: values, onChange, ...rest } = field;
  const { displayName } = attribute;
  const [rowKeys] = useState(() => new RowKeys<SingleValue>());
  const keys = rowKeys.of(values);
  /** The value whose field takes the focus when it appears. */
  const [addedAt, setAddedAt] = useState<number>();
  return (
    <Values>
      {values.map((value, index) => (
        <div className="value" key={keys[index]}>
          <SingleInput
            attribute={attribute}
            field={{
              ...rest,
              value,
              autoFocus: index === addedAt,
              "aria-label": `${displayName} ${index + 1}`,
              onChange: (changed) => onChange(values.with(index, changed)),
            }}
          />
          <Tooltip title="Remove">
            <IconButton
              aria-label={`Remove ${displayName} ${index + 1}`}
              onClick={() => {
                rowKeys.remove(index);
                onChange(values.toSpliced(index, 1));
              }}
            >
              <TrashIcon size={16} />
            </IconButton>
          </Tooltip>
        </div>
      ))}
      <Button
        id={id}
        variant="text"
        startIcon={<PlusIcon size={16} />}
        onClick={() => {
          setAddedAt(values.length);
          onChange([...values, attribute.dataType.control === "boolean" ? false : ""]);
        }}
      >
        Add value
      </Button>
    </Values>
  );
}

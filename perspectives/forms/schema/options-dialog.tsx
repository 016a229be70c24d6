import { Box, Button, FormHelperText, IconButton, Tooltip } from "@mui/material";
import { PlusIcon, TrashIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { readText } from "#base/json";
import { numberOf } from "#base/number";
import { RowKeys } from "#base/row-keys";
import type { JsonSchema, SchemaOption } from "#forms/definition";
import { Choice, DialogFrame, NumberInput, StackedField, TextInput } from "#shell/widgets";
import {
  getOptions,
  getReferenceTarget,
  getShownType,
  type PropertyAddress,
  type Schemas,
  setOptions,
} from "./schema-edits.ts";

/** By the member of a reference's target that names the source. */
const sourceLabels: Record<string, string> = { dictionaryId: "Dictionary ID", dataSource: "Data source" };

const sources = [
  { val: "", label: "A list" },
  { val: "dictionaryId", label: "A dictionary" },
  { val: "dataSource", label: "A data source of users or groups" },
];

interface OptionsDialogProps {
  schemas: Schemas;
  address: PropertyAddress;
  property: JsonSchema;
  onChange(schemas: Schemas): void;
  onClose(): void;
}

/** The values that a property offers: listed in the schema, or fetched from a source. */
export function OptionsDialog({ schemas, address, property, onChange, onClose }: OptionsDialogProps) {
  const target = getReferenceTarget(schemas, address);
  const [source, setSource] = useState(Object.keys(sourceLabels).find((member) => target[member]) ?? "");
  const [sourceId, setSourceId] = useState(readText(target[source]));
  const [options, setRows] = useState(() => getOptions(property));
  const [rowKeys] = useState(() => new RowKeys<SchemaOption>());
  const keys = rowKeys.of(options);
  const isNumeric = ["integer", "number"].includes(getShownType(property));
  const isWrong = ({ value }: SchemaOption) =>
    readText(value).trim() === "" || (isNumeric && numberOf(readText(value)) === undefined);

  const apply = () => {
    const listed = options.map(({ value, text, ...more }) => ({
      ...more,
      value: isNumeric ? numberOf(readText(value)) : value,
      text: readText(text || value),
    }));
    onChange(
      source
        ? setOptions(schemas, address, [], { [source]: sourceId.trim() })
        : setOptions(schemas, address, listed),
    );
    onClose();
  };
  const disabled = source ? sourceId.trim() === "" : options.some(isWrong);
  return (
    <DialogFrame
      open
      title={`Options of ${address.name}`}
      onClose={onClose}
      main={{ label: "Apply", run: apply, disabled }}
    >
      <Box sx={{ display: "grid", gap: 2 }}>
        <StackedField label="Options come from">
          {(field) => <Choice {...field} choices={sources} value={source} onChange={setSource} />}
        </StackedField>
        {source ? (
          <StackedField
            label={sourceLabels[source] ?? ""}
            hint={source === "dataSource" ? 'Lumetry has "users" and "groups".' : undefined}
          >
            {(field) => <TextInput {...field} code value={sourceId} onChange={setSourceId} />}
          </StackedField>
        ) : (
          <>
            {options.map((option, at) => (
              <Box key={keys[at]} sx={{ display: "flex", alignItems: "center", gap: 2 }}>
                {(["Value", "Text"] as const).map((label) => {
                  const Input = label === "Value" && isNumeric ? NumberInput : TextInput;
                  return (
                    <Input
                      key={label}
                      dense
                      placeholder={label}
                      autoFocus={label === "Value" && option.value === undefined}
                      aria-label={`${label} of option ${at + 1}`}
                      error={label === "Value" && isWrong(option)}
                      value={readText(option[label.toLowerCase()])}
                      onChange={(text) =>
                        setRows(options.with(at, { ...option, [label.toLowerCase()]: text }))
                      }
                    />
                  );
                })}
                <Tooltip title={`Remove option ${at + 1}`}>
                  <IconButton onClick={() => setRows(options.toSpliced(at, 1))}>
                    <TrashIcon size={16} />
                  </IconButton>
                </Tooltip>
              </Box>
            ))}
            {options.some(isWrong) && (
              <FormHelperText error role="alert">
                Each option needs {isNumeric ? "a number as its value" : "a value"}.
              </FormHelperText>
            )}
            <Button
              sx={{ justifySelf: "start" }}
              startIcon={<PlusIcon size={16} />}
              onClick={() => setRows([...options, {}])}
            >
              Add option
            </Button>
          </>
        )}
      </Box>
    </DialogFrame>
  );
}

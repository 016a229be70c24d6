/*
 * Draws one row for each named value, with a name, a type, a field and optional controls to remove
 * or add rows. The list belongs to the caller: each edit builds a new list and hands it to
 * setInputFields, and the rows change only when that comes back as inputFields. The component
 * itself keeps just the position of the row to focus and the keys that tie rows to their inputs.
 * Whether a value is valid is decided when it is updated; here that result is only turned into a
 * message.
 */
import { Button, IconButton, styled, Tooltip } from "@mui/material";
import { PlusIcon, TrashIcon, WarningCircleIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { numberProblem } from "#base/number";
import { RowKeys } from "#base/row-keys";
import { Choice } from "../form/choice.tsx";
import { TextInput } from "../form/text-input.tsx";
import { dataTypeOf, typesOfService } from "./data-types.ts";
import { newTypedValue, type TypedValue, updateTypedValue } from "./typed-value.ts";
import { TypedValueField } from "./typed-value-field.tsx";

const Rows = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  gap: 6,
  "& .row": {
    display: "grid",
    gridTemplateColumns: "minmax(0, 3fr) minmax(96px, 110px) minmax(0, 5fr) 28px",
    columnGap: 8,
    alignItems: "center",
  },
  "& .heads": { ...theme.typography.caption, color: theme.vars.palette.soft, marginBottom: -4 },
  "& .fixed": { overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" },
  "& .wrong": {
    ...theme.typography.caption,
    gridColumn: 3,
    display: "flex",
    gap: 4,
    margin: "3px 0 0",
    color: theme.vars.palette.failed,
  },
  "& > .MuiButton-root": { alignSelf: "flex-start", marginTop: 8 },
}));

/** The validation message for a value that doesn't fit its type. */
function correction({ type, text }: TypedValue): string | undefined {
  const dataType = dataTypeOf(type);
  // Two cases are enough, because only JSON and number types ever produce an entry that isn't
  // valid. The number message is worked out again from the text, as the entry stores only the
  // flag.
  return dataType.isJson ? "Not a valid JSON" : numberProblem(text, dataType);
}

interface TypedValueListEditorProps {
  /**
   * Treated as immutable: additions, removals and edits all make a new array.
   */
  inputFields: readonly TypedValue[];
  setInputFields(values: TypedValue[]): void;
  canAdd?: boolean;
  /** Names and types can be changed; values always can. */
  canEdit?: boolean;
  canRemove?: boolean;
  /** Shows display names in place of names. */
  showDisplayName?: boolean;
  /** Marks texts that should be JSON and aren't. */
  validateJson?: boolean;
  /** The service whose types are offered: "workflow", or the content service. */
  serviceName?: string;
}

/** Edits named values of several types, such as the variables of an instance. */
export function TypedValueListEditor({
  inputFields,
  setInputFields,
  canAdd = false,
  canEdit = false,
  canRemove = false,
  showDisplayName = false,
  validateJson = false,
  serviceName = "",
}: TypedValueListEditorProps) {
  /** The row whose name takes the focus when it appears. */
  const [addedAt, setAddedAt] = useState(() => inputFields.findIndex(({ name }) => name === ""));
  const add = () => {
    // The length before the addition is the position of the new entry: with three rows, the new
    // one is at 3. The name field reads this through autoFocus, which acts only when the field
    // mounts, so later renders don't steal the focus.
    setAddedAt(inputFields.length);
    setInputFields([...inputFields, newTypedValue("string")]);
  };
  // Made once and kept for the life of the component, since keys must be remembered from one
  // render to the next. A new instance on each render could not carry them over.
  const [rowKeys] = useState(() => new RowKeys<TypedValue>());
  // Keys can't come from names, which may be empty or repeated, nor from positions, which shift on
  // removal and would leave an input's half-typed state with the wrong row.
  const keys = rowKeys.of(inputFields);
  const types = typesOfService(serviceName);
  return (
    <Rows>
      {inputFields.length > 0 && (
        <div className="row heads">
          <span>Name</span>
          <span>Type</span>
          <span>Value</span>
        </div>
      )}
      {inputFields.map((entry, position) => {
        // Ties the type of the new value to the chosen member. A change of "type" or "value" also
        // recomputes the text and validity; other members are simply replaced.
        const update = <Key extends keyof TypedValue>(key: Key, value: TypedValue[Key]) =>
          setInputFields(updateTypedValue(inputFields, position, key, value));
        // An integer with the text "12abc" is marked in any case, but a JSON text such as {"a is
        // marked only if the caller asks for validateJson.
        const wrong = !entry.valid && (validateJson || !dataTypeOf(entry.type).isJson);
        // Only a missing display name falls back to the name. One that the user has cleared stays
        // empty, so the field doesn't refill while they type.
        const name = showDisplayName ? (entry.displayName ?? entry.name) : entry.name;
        // An entry may have a type that the service doesn't offer, such as "long" outside
        // "workflow". It is appended for this row alone, so that the choice can still show the
        // current type.
        const choices = (types.includes(entry.type) ? types : [...types, entry.type]).map((type) => ({
          val: type,
          label: type,
        }));
        return (
          <div className="row" key={keys[position]}>
            {canEdit ? (
              <TextInput
                code
                aria-label="Name"
                autoFocus={position === addedAt}
                dense
                value={name}
                onChange={(value) => update(showDisplayName ? "displayName" : "name", value)}
              />
            ) : (
              <span className="fixed" title={name}>
                {name}
              </span>
            )}
            {canEdit ? (
              <Choice
                aria-label="Type"
                dense
                value={entry.type}
                choices={choices}
                onChange={(value) => update("type", value)}
              />
            ) : (
              <span className="fixed">{entry.type}</span>
            )}
            <TypedValueField entry={entry} error={wrong} onChange={(value) => update("value", value)} />
            {canRemove && (
              <Tooltip title="Remove">
                <IconButton
                  aria-label={`Remove ${name}`}
                  onClick={() => setInputFields(inputFields.toSpliced(position, 1))}
                >
                  <TrashIcon size={16} />
                </IconButton>
              </Tooltip>
            )}
            {wrong && (
              <p className="wrong" role="alert">
                <WarningCircleIcon size={14} />
                {correction(entry)}
              </p>
            )}
          </div>
        );
      })}
      {canAdd && (
        <Button variant="text" startIcon={<PlusIcon size={16} />} onClick={add}>
          Add variable
        </Button>
      )}
    </Rows>
  );
}

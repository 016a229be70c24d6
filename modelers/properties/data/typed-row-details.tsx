/*
 * Renders the form for one row of typed values. A row is a plain JSON record, and the format names
 * the members that hold its id, name, type and value, so the same form serves differently stored
 * rows. The row's type steers the rest: it picks the control for the default value and decides
 * whether the list of enum values appears. The rules of the editor variant decide whether currency
 * is offered and how a required member is marked. Changes go to the caller's `onChange` as a
 * copied row.
 */
import { useState } from "react";
import { type JsonRecord, readList, readRecord, readText, storedValue } from "#base/json";
import { writeDigits } from "#base/number";
import { useEditorVariant } from "#modelers/frame";
import {
  FieldColumns,
  FieldError,
  FormField,
  ListEditor,
  NumberInput,
  Select,
  TextInput,
} from "#modelers/kit";
import { CurrencyService } from "#modelers/values";
import {
  RequiredRowText,
  type RowProps,
  RowSelect,
  RowSwitch,
  RowText,
  textColumn,
} from "../lists/row-fields.tsx";
import {
  changeType,
  currencyValue,
  getTypeDisplayLabel,
  isUnreadableDate,
  type TypedRowFormat,
  valueText,
} from "./typed-row.ts";

interface Props extends RowProps {
  /**
   * Supplies the member names, the required member and the flags, so that nothing below is tied to
   * one kind of row.
   */
  readonly format: TypedRowFormat;
  readonly isDisabled: boolean;
}

/**
 * The values are what a row stores and the labels are only for display: `bigDecimal` shows as
 * "decimal". Currency is part of this shared list and is filtered out at render time where the
 * variant doesn't offer it.
 */
const typeOptions = "string boolean int long double bigInteger bigDecimal currency date datetime enum json"
  .split(" ")
  .map((value) => ({ value, label: getTypeDisplayLabel(value) }));

/**
 * Compared exactly with the stored type, so these must be spelled as in `typeOptions`.
 */
const numberTypes = ["int", "long", "double", "bigInteger", "bigDecimal"];

/** Examples of the text that each type takes. */
const placeholders: Readonly<Record<string, string>> = {
  boolean: "true or false",
  double: writeDigits("12.5"),
  bigDecimal: writeDigits("12.5"),
  date: "01-31-2030 08:00",
  datetime: "2030-01-31T08:00:00Z",
};

/**
 * Keyed by the flag members of the formats. A flag without an entry here is shown under its raw
 * member name.
 */
const flagLabels: Readonly<Record<string, string>> = {
  dataproperty_istransient: "Transient",
  dataproperty_encryptData: "Encrypted",
  readable: "Readable",
  writable: "Writable",
};

/** The form for a data object or a form property. */
export function TypedRowDetails({ format, ...field }: Props) {
  // `field` still holds the row, `onChange` and `isDisabled`, so spreading it hands all of them to
  // the row fields.
  const { row, isDisabled, onChange } = field;
  const { members, required, flags } = format;
  const type = readText(row[members.type]);
  const value = row[members.value];
  // Only the value member is replaced. Its name is computed, so the result lands in
  // `dataproperty_value` or in `value`, depending on the format.
  const changeValue = (next: unknown) => onChange({ ...row, [members.value]: next });
  const { typedRows } = useEditorVariant();
  const { isValidated, offersCurrency } = typedRows;
  // A change from "string" to "int" swaps the component, so React mounts a new input; from "int"
  // to "long" it keeps the same one.
  const ValueInput = numberTypes.includes(type) ? NumberInput : TextInput;
  const placeholder = required === "name" ? "Used in conditions, such as netAmount" : "";
  // Shared by both versions of the name field below. With validation on and the name required, it
  // feeds the field marked as required; otherwise it feeds a plain one, which gets a hint while a
  // required name is blank.
  const name = { ...field, member: members.name, label: "Name", placeholder };
  return (
    <>
      <RowText {...field} member={members.id} label="Id" isRequired={isValidated && required === "id"} />
      {isValidated && required === "name" ? (
        <RequiredRowText {...name} groupClassName="nameField required" />
      ) : (
        <div className="checked-field">
          <RowText {...name} />
          <FieldError>
            {required === "name" &&
              !readText(row[members.name]).trim() &&
              "Without a name, no instance gets it."}
          </FieldError>
        </div>
      )}
      <FormField label="Type">
        {(id) => (
          <Select
            id={id}
            value={type}
            options={typeOptions.filter(({ value }) => offersCurrency || value !== "currency")}
            isDisabled={isDisabled}
            onChange={(next) => onChange(changeType(format, row, next, typedRows))}
          />
        )}
      </FormField>
      {offersCurrency && type === "currency" ? (
        <CurrencyFields row={readRecord(value)} onChange={(next) => changeValue(currencyValue(next))} />
      ) : type === "json" ? (
        <JsonValue value={value} isDisabled={isDisabled} onChange={changeValue} />
      ) : (
        <div className="checked-field">
          <ValueInput
            label="Default value"
            value={valueText(value)}
            isDisabled={isDisabled}
            placeholder={placeholders[type] ?? ""}
            onChange={changeValue}
          />
          <FieldError>{isUnreadableDate(type, value) && `Write it like ${placeholders[type]}.`}</FieldError>
        </div>
      )}
      <FieldColumns count={Object.keys(flags).length}>
        {Object.keys(flags).map((flag) => (
          <RowSwitch key={flag} {...field} member={flag} label={flagLabels[flag] ?? flag} />
        ))}
      </FieldColumns>
      {type === "enum" && <EnumValues row={row} onChange={onChange} />}
    </>
  );
}

interface JsonProps {
  readonly value: unknown;
  readonly isDisabled: boolean;
  onChange(value: unknown): void;
}

/** A value that is stored as an object stays one, as long as the text describes an object. */
function JsonValue({ value, isDisabled, onChange }: JsonProps) {
  // Decided once, at mount. Half-typed JSON is stored as text, so judging by the current value
  // would forget that it was an object, and the finished text would then stay a string.
  const [isObject] = useState(value !== null && typeof value === "object");
  // The typed text is kept apart from the value, because `valueText` would serialize the object
  // again on each key press: `{"a": 1}` would turn into `{"a":1}` under the cursor.
  const [text, setText] = useState(() => valueText(value));
  const change = (next: string) => {
    setText(next);
    // For a value that began as text this is `false`, which is no object, so the text is passed on
    // unparsed.
    const parsed = isObject && storedValue(next);
    onChange(typeof parsed === "object" ? parsed : next);
  };
  return (
    <TextInput
      label="Default value"
      value={text}
      lines={3}
      isCode
      isDisabled={isDisabled}
      onChange={change}
    />
  );
}

/**
 * Here `row` is the currency value itself, not the row around it. The form passes each change
 * through `currencyValue`, so choosing "None" stores a null type, and "Required" shows while the
 * type is empty.
 */
const CurrencyFields = (field: RowProps) => (
  <FieldColumns>
    <div className="checked-field currencyTypeField required">
      <RowSelect
        {...field}
        member="type"
        label="Currency"
        options={[{ value: "", label: "None" }, ...CurrencyService.getCurrencyOptions()]}
      />
      <FieldError>{!field.row.type && "Required"}</FieldError>
    </div>
    <NumberInput
      label="Amount"
      value={readText(field.row.amount)}
      onChange={(amount) => field.onChange({ ...field.row, amount })}
    />
  </FieldColumns>
);

const enumColumns = [textColumn("id", "Id"), textColumn("name", "Name")];

function EnumValues({ row, onChange }: RowProps) {
  // No entry is selected at first, as -1 is no index.
  const [selected, setSelected] = useState(-1);
  return (
    <ListEditor<JsonRecord>
      label="Enum values"
      list={{ items: readList(row.enumValues).map(readRecord), selected }}
      columns={enumColumns}
      isReorderable
      emptyText="Select a value, or add one."
      create={() => ({ id: "", name: "" })}
      renderDetails={(entry, change) => (
        <FieldColumns>
          <RowText row={entry} member="id" label="Value id" onChange={change} />
          <RowText row={entry} member="name" label="Value name" onChange={change} />
        </FieldColumns>
      )}
      onChange={(list) => {
        // The list reports its selection and its items together. The selection stays in this
        // component, and only the items go into the row.
        setSelected(list.selected);
        onChange({ ...row, enumValues: list.items });
      }}
    />
  );
}

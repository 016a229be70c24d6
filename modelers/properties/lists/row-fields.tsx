/*
 * Form controls that edit one member of a stored record, and a column helper that shows one member
 * as text. A control reads its value from `row` and reports an edit by calling `onChange` with a
 * copy of the record in which only that member differs. The record is held by the caller, which
 * has to pass the changed one back as `row`. The only state kept here is whether a required text
 * has been left.
 */
import { type ComponentProps, useState } from "react";
import { classNames } from "#base/class-names";
import { type JsonRecord, readText } from "#base/json";
import {
  type Column,
  FieldError,
  FormField,
  type Option,
  SecretInput,
  Select,
  Switch,
  TextInput,
} from "#modelers/kit";
import { isTrue } from "#modelers/values";

/** A stored record under edit. Fields change one member and preserve the others. */
export interface RowProps {
  readonly row: JsonRecord;
  onChange(row: JsonRecord): void;
}

interface MemberProps extends RowProps {
  readonly member: string;
  readonly label: string;
  readonly isDisabled?: boolean;
}

export const textColumn = (member: string, title: string): Column<JsonRecord> => ({
  title,
  render: (row) => readText(row[member]),
});

type InputProps = Omit<ComponentProps<typeof TextInput>, "value" | "onChange">;

/**
 * `InputProps` omits `value` and `onChange` because both are derived from `row` and `member` here.
 * Two edits made from the same `row` don't add up: the later copy lacks the earlier change.
 */
export const RowText = ({ row, member, onChange, ...input }: MemberProps & InputProps) => (
  <TextInput
    {...input}
    value={readText(row[member])}
    onChange={(text) => onChange({ ...row, [member]: text })}
  />
);

interface RequiredProps extends MemberProps, InputProps {
  /** Added to the element around label and input, for hosts' stylesheets. */
  readonly groupClassName?: string;
  /** Called when the input loses the focus. */
  onLeave?(text: string): void;
}

/** Shows a message once the user has left it empty. */
export function RequiredRowText({ groupClassName, onLeave, ...field }: RequiredProps) {
  // Starts false, so a new row isn't marked before the user has been in the field. Nothing here
  // resets it when another `row` is passed.
  const [wasLeft, setLeft] = useState(false);
  const text = readText(field.row[field.member]);
  // Typing a character clears the message at once, and emptying the text again brings it back
  // without another blur.
  const isMissing = wasLeft && text === "";
  const leave = () => {
    setLeft(true);
    onLeave?.(text);
  };
  return (
    <div className={classNames("checked-field", groupClassName)}>
      <RowText {...field} isInvalid={isMissing || field.isInvalid === true} isRequired onBlur={leave} />
      <FieldError>{isMissing && "This is a required field"}</FieldError>
    </div>
  );
}

export const RowSecret = ({ row, member, label, onChange }: MemberProps) => (
  <SecretInput
    label={label}
    value={readText(row[member])}
    onChange={(text) => onChange({ ...row, [member]: text })}
  />
);

export const RowSelect = ({
  row,
  member,
  label,
  onChange,
  ...select
}: MemberProps & { readonly options: readonly Option[] }) => (
  <FormField label={label}>
    {(id) => (
      <Select
        {...select}
        id={id}
        value={readText(row[member])}
        onChange={(value) => onChange({ ...row, [member]: value })}
      />
    )}
  </FormField>
);

/** Reads `true` and "true"; writes a boolean. */
export const RowSwitch = ({ row, member, label, onChange, ...toggle }: MemberProps) => (
  <FormField label={label}>
    {(id) => (
      <Switch
        {...toggle}
        id={id}
        isChecked={isTrue(row[member])}
        onChange={(isChecked) => onChange({ ...row, [member]: isChecked })}
      />
    )}
  </FormField>
);

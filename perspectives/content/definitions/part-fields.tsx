import { Box, styled } from "@mui/material";
import { readRecord, readText, textOrJson } from "#base/json";
import { TraitChoice } from "#content/attributes";
import type { SchemaKind } from "#content/definitions";
import { tokens } from "#shell/theme";
import {
  CheckInput,
  Choice,
  DateField,
  dataTypeOf,
  FieldGrid,
  type FieldProps,
  LinesInput,
  NumberInput,
  StackedField,
  SwitchInput,
  TextInput,
  typesOfService,
} from "#shell/widgets";
import { type AttributeRow, changeAttributeRow, entryProblem, validatorsProblem } from "./attribute-row.ts";
import type { IndexDefinition, RequiredTrait } from "./definition.ts";

export interface PartFieldsProps<Row> {
  row: Row;
  onChange(row: Row): void;
  /** The definition that the row belongs to. */
  owner: { kind: SchemaKind; attributes: readonly AttributeRow[] };
}

interface TextFieldProps extends FieldProps<string> {
  label: string;
  required?: boolean;
  code?: boolean;
  disabled?: boolean;
}

const TextField = ({ label, required, ...input }: TextFieldProps) => (
  <StackedField label={label} required={required}>
    {(field) => <TextInput {...field} {...input} />}
  </StackedField>
);

const attributeFlags = [
  ["repeating", "Repeating"],
  ["required", "Required"],
  ["unique", "Unique"],
  ["readOnly", "Read only"],
  ["searchable", "Searchable"],
  ["sortable", "Sortable"],
] as const;

const dataTypes = typesOfService("cms").map((name) => ({ val: name, label: name }));

function DefaultInput({ type, value, ...field }: FieldProps<unknown> & { type: string }) {
  const { control, withTime } = dataTypeOf(type);
  // The service may keep the default of a repeating attribute as a list.
  const single = Array.isArray(value) && value.length === 1 ? value[0] : value;
  if (control === "boolean") return <SwitchInput {...field} value={single === true} />;
  if (control === "number") return <NumberInput {...field} value={textOrJson(single)} />;
  // A user is kept as a record.
  if (control !== "date")
    return <TextInput {...field} value={readText(readRecord(single).email) || textOrJson(single)} />;
  const text = textOrJson(single);
  return <DateField {...field} withTime={withTime} value={withTime ? text : text.split("T", 1).join()} />;
}

const Validators = styled("details")(({ theme }) => ({
  "& summary": { width: "fit-content", marginBottom: 4, color: theme.vars.palette.soft, cursor: "pointer" },
  "& textarea": { fontFamily: tokens.font.code },
}));

/** The attribute editor's fields for one attribute. A stored one keeps its name and data type, which its values depend on. */
export function AttributeFields({ row, onChange, owner }: PartFieldsProps<AttributeRow>) {
  const setter = (field: keyof AttributeRow) => (value: unknown) =>
    onChange(changeAttributeRow(row, field, value));
  const text = (field: keyof AttributeRow) => ({ value: textOrJson(row[field]), onChange: setter(field) });
  const digits = (field: "size" | "precision" | "scale", label: string) => (
    <StackedField label={label} error={entryProblem(row, field)}>
      {(props) => <NumberInput {...props} value={row[field]} onChange={setter(field)} />}
    </StackedField>
  );
  const { hasDecimal, currency } = dataTypeOf(row.type);
  const isStored = row.id !== "";
  return (
    <FieldGrid columns={4}>
      <TextField label="Name" required code disabled={isStored} autoFocus={!isStored} {...text("name")} />
      <TextField label="Display name" autoFocus={isStored} {...text("displayName")} />
      {isStored ? (
        <TextField label="Data type" code disabled {...text("type")} />
      ) : (
        <StackedField
          label="Data type"
          hint={
            row.type === "date"
              ? "Has a time. A localdate is just a day, but retention can't start from it."
              : undefined
          }
        >
          {(field) => <Choice {...field} {...text("type")} choices={dataTypes} />}
        </StackedField>
      )}
      <StackedField label="Default value" error={entryProblem(row, "defaultValue")}>
        {(field) => (
          <DefaultInput
            {...field}
            type={row.type}
            value={row.defaultValue}
            onChange={setter("defaultValue")}
          />
        )}
      </StackedField>
      <Box className="whole" sx={{ display: "flex", alignItems: "end", gap: 2, "& > div": { width: 84 } }}>
        <Box component="span" sx={{ flex: 1 }}>
          {attributeFlags.map(([flag, label]) => (
            <CheckInput key={flag} label={label} value={row[flag]} onChange={setter(flag)} />
          ))}
        </Box>
        {row.type === "string" && digits("size", "Size")}
        {hasDecimal && digits("precision", "Precision")}
        {hasDecimal && digits("scale", "Scale")}
        {currency && owner.kind === "type" && <TextField label="Currency" {...text("currency_code")} />}
      </Box>
      <Validators className="whole">
        <summary>Validators ({row.validators.length})</summary>
        <StackedField
          label="Validators as JSON"
          hint="A list of objects, in the form that the content service takes."
          error={validatorsProblem(row)}
        >
          {(field) => <LinesInput {...field} {...text("validatorsText")} />}
        </StackedField>
      </Validators>
    </FieldGrid>
  );
}

export function RequiredTraitFields({ row, onChange }: PartFieldsProps<RequiredTrait>) {
  const text = (field: keyof RequiredTrait) => ({
    value: row[field],
    onChange: (value: string) => onChange({ ...row, [field]: value }),
  });
  return (
    <FieldGrid columns={3}>
      <TextField label="Instance name" required code autoFocus {...text("instance_name")} />
      <TextField label="Display name" {...text("display_name")} />
      <StackedField label="Trait" required>
        {(field) => <TraitChoice {...field} {...text("trait_name")} />}
      </StackedField>
    </FieldGrid>
  );
}

export function IndexFields({ row, onChange, owner }: PartFieldsProps<IndexDefinition>) {
  const { name, unique, columns } = row;
  const offered = [...new Set([...owner.attributes.map((one) => one.name), ...columns])].filter(Boolean);
  const tick = (column: string, isTicked: boolean) =>
    onChange({ ...row, columns: isTicked ? [...columns, column] : columns.filter((one) => one !== column) });
  return (
    <FieldGrid columns={3}>
      <TextField
        label="Name"
        required
        code
        autoFocus
        value={name}
        onChange={(name) => onChange({ ...row, name })}
      />
      <Box sx={{ alignSelf: "end" }}>
        <CheckInput label="Unique" value={unique} onChange={(unique) => onChange({ ...row, unique })} />
      </Box>
      <Box component="fieldset" className="whole" sx={{ m: 0, p: 0, border: 0 }}>
        <Box component="legend" sx={{ p: 0, typography: "caption", color: "soft" }}>
          Columns: {columns.join(", ") || (offered.length > 0 ? "none yet" : "add an attribute first")}
        </Box>
        {offered.map((column) => (
          <CheckInput
            key={column}
            label={column}
            value={columns.includes(column)}
            onChange={(isTicked) => tick(column, isTicked)}
          />
        ))}
      </Box>
    </FieldGrid>
  );
}

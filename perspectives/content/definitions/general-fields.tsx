import { TypeChoice } from "#content/attributes";
import {
  Choice,
  type FieldProps,
  type Form,
  type FormFields,
  type FormRow,
  LinesInput,
  requiredText,
  SwitchInput,
  TextInput,
} from "#shell/widgets";
import {
  type Definition,
  type RelationField,
  relationFields,
  relationLabels,
  traitFlagLabels,
  traitFlags,
} from "./definition.ts";

export const generalFields: FormFields<Definition> = {
  name: requiredText("Name"),
  display_name: { label: "Display name" },
  description: { label: "Description" },
  ...Object.fromEntries(
    Object.entries({ ...relationLabels, ...traitFlagLabels }).map(([name, label]) => [name, { label }]),
  ),
};

const relationChoices: Partial<Record<RelationField, string[]>> = {
  rel_cardinality: ["one-to-one", "one-to-many", "many-to-one", "many-to-many"],
  rel_direction: ["unidirectional", "bidirectional"],
  rel_integrity_type: ["none", "restrict", "cascade"],
};

export const relationDefaults = {
  rel_source_type: "cms_any",
  rel_source_name: "source",
  rel_source_display_name: "Source",
  rel_target_type: "cms_any",
  rel_target_name: "target",
  rel_target_display_name: "Target",
  rel_cardinality: "one-to-many",
  rel_direction: "unidirectional",
  rel_integrity_type: "none",
} satisfies Record<RelationField, string>;

function RelationInput({ name, ...field }: FieldProps<string> & { name: RelationField }) {
  if (name === "rel_source_type" || name === "rel_target_type") return <TypeChoice {...field} category="" />;
  const known = relationChoices[name];
  if (!known) return <TextInput {...field} />;
  const choices = [...new Set([...known, field.value])].map((val) => ({ val, label: val }));
  return <Choice {...field} choices={choices} />;
}

interface GeneralFieldsProps {
  form: Form<Definition>;
  /** `FormRow` in a panel, `StackedRow` in a dialog. */
  Row: typeof FormRow;
}

export function NameFields({ form, Row }: GeneralFieldsProps) {
  return (
    <>
      <Row form={form} name="name">
        {(field) => <TextInput {...field} code autoFocus={form.original.name === ""} />}
      </Row>
      <Row form={form} name="display_name">
        {(field) => <TextInput {...field} />}
      </Row>
      <Row form={form} name="description">
        {(field) => <LinesInput {...field} />}
      </Row>
    </>
  );
}

/** The flags of a trait, or the settings of a relation type. */
export function SettingFields({ form, Row }: GeneralFieldsProps) {
  const { kind, category } = form.values;
  if (kind === "trait") {
    return traitFlags.map((name) => (
      <Row key={name} form={form} name={name}>
        {(field) => <SwitchInput {...field} />}
      </Row>
    ));
  }
  if (category !== "relation") return null;
  return relationFields.map((name) => (
    <Row key={name} form={form} name={name}>
      {(field) => <RelationInput {...field} name={name} />}
    </Row>
  ));
}

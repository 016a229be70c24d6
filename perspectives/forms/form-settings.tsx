import { formLocales } from "#content/forms";
import { Choice, StackedField, TextInput } from "#shell/widgets";

/** What is said about a form beside its schema and design. */
export interface FormSettings {
  namespace: string;
  name: string;
  displayName: string;
  description: string;
  /** Separated by commas. */
  versionLabels: string;
  defaultLocale: string;
}

const textFields = [
  { key: "name", label: "Name", code: true, whenEmpty: "tmp" },
  { key: "namespace", label: "Namespace", code: true, whenEmpty: "tmp" },
  { key: "displayName", label: "Display name", whenEmpty: "tmp_tmp" },
  { key: "description", label: "Description" },
  { key: "versionLabels", label: "Version labels", hint: "Separate them with commas." },
] satisfies { key: keyof FormSettings; [setting: string]: unknown }[];

const localeChoices = formLocales.map((val) => ({
  val,
  label: new Intl.DisplayNames("en", { type: "language" }).of(val) ?? val,
}));

export const splitLabels = (text: string): string[] =>
  text
    .split(",")
    .map((label) => label.trim())
    .filter(Boolean);

interface SettingsFieldsProps {
  value: FormSettings;
  onChange(value: FormSettings): void;
  /** Only a new form can choose its language, since its texts are then written in it. */
  isNew?: boolean;
}

/** The fields of a form's settings, for a `FieldGrid`. */
export const SettingsFields = ({ value, onChange, isNew = false }: SettingsFieldsProps) => (
  <>
    {textFields.map(({ key, label, code, hint, whenEmpty }) => (
      <StackedField key={key} label={label} hint={hint}>
        {(field) => (
          <TextInput
            {...field}
            code={code}
            placeholder={isNew ? whenEmpty : undefined}
            autoFocus={isNew && key === "name"}
            value={value[key]}
            onChange={(text) => onChange({ ...value, [key]: text })}
          />
        )}
      </StackedField>
    ))}
    <StackedField label="Default language">
      {(field) =>
        isNew ? (
          <Choice
            {...field}
            choices={localeChoices}
            value={value.defaultLocale}
            onChange={(defaultLocale) => onChange({ ...value, defaultLocale })}
          />
        ) : (
          <TextInput {...field} readOnly value={value.defaultLocale} onChange={() => {}} />
        )
      }
    </StackedField>
  </>
);

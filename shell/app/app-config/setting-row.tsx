/*
 * Picks the control for one setting from the type of its present value, as no schema tells the
 * types. FormRow supplies the value, the change handler and the field's attributes to a function,
 * which returns the control. Label, help and unit come from settingTexts.
 */
import { FigureInput, type Form, FormRow, SwitchInput, TextInput } from "#shell/widgets";
import { type ConfigValues, settingName } from "./config-values.ts";
import { ContextMenuEditor } from "./context-menu-editor.tsx";
import { JsonField } from "./json-field.tsx";
import { settingTexts } from "./setting-texts.ts";

interface SettingRowProps {
  form: Form<ConfigValues>;
  perspective: string;
  setting: string;
}

/** One setting of a perspective, with the control that fits its value. */
export function SettingRow({ form, perspective, setting }: SettingRowProps) {
  const name = settingName(perspective, setting);
  // A setting without a text is labelled with its own key, and the system name is then left out,
  // as it would repeat the label.
  const { label = setting, help, unit } = settingTexts[setting] ?? {};
  // Compares the full name, so a context_menu of another perspective gets the control for its
  // type.
  const isRowMenu = name === "library.context_menu";
  return (
    <FormRow
      form={form}
      name={name}
      systemName={label === setting ? undefined : setting}
      help={help}
      format={isRowMenu ? (keys) => (keys as string[]).join(", ") : undefined}
    >
      {({ value, onChange, ...field }) => {
        if (isRowMenu) {
          return <ContextMenuEditor id={field.id} value={value as string[]} onChange={onChange} />;
        }
        switch (typeof value) {
          case "boolean":
            return <SwitchInput {...field} value={value} onChange={onChange} />;
          case "string":
            return <TextInput {...field} value={value} onChange={onChange} />;
          case "number":
            // An undefined figure is stored as 0. The value thus stays a number, and the next
            // render chooses this control again.
            return (
              <FigureInput
                {...field}
                hasDecimal
                unit={unit}
                value={value}
                onChange={(number = 0) => onChange(number)}
              />
            );
          // Takes lists, objects and null. An InvalidJson is an object too, so unfinished text
          // stays in the JSON editor.
          default:
            return (
              <JsonField label={label} value={value} original={form.original[name]} onChange={onChange} />
            );
        }
      }}
    </FormRow>
  );
}

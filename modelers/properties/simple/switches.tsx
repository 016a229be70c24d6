import { type FieldProps, type PropertyEditor, Switch } from "#modelers/frame";
import { clearOtherDefaults } from "./default-flow.ts";

/** Models hold flags as booleans and as texts. */
const isOn = (value: unknown) => value === true || value === "true";

const BooleanField = ({ entry, id }: FieldProps) => (
  <Switch
    id={id}
    isOn={isOn(entry.value)}
    onChange={(value) => {
      const isDefaultFlow = value && entry.property.id === "defaultflow";
      entry.write(value, isDefaultFlow ? (edit) => clearOtherDefaults(edit, entry.shape) : undefined);
    }}
  />
);

/** For flags that diagrams know only as texts. */
const TextFlagField = ({ entry, id }: FieldProps) => (
  <Switch id={id} isOn={isOn(entry.value)} onChange={(value) => entry.write(`${value}`)} />
);

export const switchEditors: readonly PropertyEditor[] = [
  { type: "boolean", edit: { place: "panel", Field: BooleanField, besideLabel: true } },
  { type: "cancelactivity", edit: { place: "panel", Field: TextFlagField, besideLabel: true } },
];

import type { FieldProps, PropertyEditor } from "#modelers/frame";
import { Switch } from "#modelers/kit";
import { clearOtherDefaults } from "./default-flow.ts";
import { followingFlags, isFixed, isOn } from "./http-flags.ts";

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

/** How an HTTP task keeps the response. */
const HttpFlagField = ({ entry, id }: FieldProps) => {
  const { shape, property } = entry;
  const isOff = isFixed(property.key, shape.properties);
  return (
    <Switch
      id={id}
      isOn={isOn(entry.value)}
      isOff={isOff}
      hint={isOff ? "A base64 response is always transient" : undefined}
      onChange={(value) => {
        const others = followingFlags(property.key, value, shape.properties);
        entry.write(value, (edit) => {
          for (const [key, flag] of others) edit.setProperty(shape, key, flag);
        });
      }}
    />
  );
};

const besideLabel = (type: string, Field: typeof BooleanField): PropertyEditor => ({
  type,
  edit: { place: "panel", Field, besideLabel: true },
});

export const switchEditors: readonly PropertyEditor[] = [
  besideLabel("boolean", BooleanField),
  besideLabel("cancelactivity", TextFlagField),
  besideLabel("httptask-base64encoded", HttpFlagField),
  besideLabel("httptask-saveasjson", HttpFlagField),
  besideLabel("httptask-transient-conditional", HttpFlagField),
];

/*
 * Edits the on/off properties as switches within the panel, without a popup. The three fields
 * differ in what they write: a boolean, the text "true" or "false", or a flag together with the
 * flags that depend on it. Changes to further properties are passed to the entry's write as a
 * callback on the edit.
 */
import type { FieldProps, PropertyEditor } from "#modelers/frame";
import { Switch } from "#modelers/kit";
import { isTrue } from "#modelers/values";
import { clearOtherDefaults } from "./default-flow.ts";
import { dependentFlags, isLocked } from "./http-flags.ts";

const BooleanField = ({ entry, id }: FieldProps) => (
  <Switch
    id={id}
    isChecked={isTrue(entry.value)}
    onChange={(value) => {
      // Only switching on hands over the callback that clears other defaults. Switching off writes
      // just this flag.
      const isDefaultFlow = value && entry.property.id === "defaultflow";
      entry.write(value, isDefaultFlow ? (edit) => clearOtherDefaults(edit, entry.shape) : undefined);
    }}
  />
);

/** For flags that are stored as "true" and "false". */
const TextFlagField = ({ entry, id }: FieldProps) => (
  <Switch id={id} isChecked={isTrue(entry.value)} onChange={(value) => entry.write(`${value}`)} />
);

/** The flags of an HTTP task's response, which depend on each other. */
const HttpFlagField = ({ entry, id }: FieldProps) => {
  const { shape, property } = entry;
  const isDisabled = isLocked(property.key, shape.properties);
  return (
    <Switch
      id={id}
      isChecked={isTrue(entry.value)}
      isDisabled={isDisabled}
      tooltip={isDisabled ? "A base64 response is always transient" : undefined}
      onChange={(value) => {
        // The dependent flags are worked out from the properties as they are before this write,
        // and the callback then sets them on the same shape.
        const others = dependentFlags(property.key, value, shape.properties);
        entry.write(value, (edit) => {
          for (const [key, flag] of others) edit.setProperty(shape, key, flag);
        });
      }}
    />
  );
};

const inlineEditor = (type: string, Field: typeof BooleanField): PropertyEditor => ({
  type,
  edit: { place: "panel", Field, isInline: true },
});

export const switchEditors: readonly PropertyEditor[] = [
  inlineEditor("boolean", BooleanField),
  inlineEditor("cancelactivity", TextFlagField),
  inlineEditor("httptask-base64encoded", HttpFlagField),
  inlineEditor("httptask-saveasjson", HttpFlagField),
  inlineEditor("httptask-transient-conditional", HttpFlagField),
];

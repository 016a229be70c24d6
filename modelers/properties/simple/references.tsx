/*
 * Lets an event in the panel choose the signal, message or escalation it refers to. The property's
 * type picks a row of one table, which names the canvas property holding the definitions; their
 * ids become the options, and the chosen id is written back through the entry.
 */
import { readList, readRecord, readText } from "#base/json";
import { type FieldProps, type Option, type PropertyEditor, Select } from "#modelers/frame";
import { storedValue } from "#modelers/values";

/** By type: which property of the process defines what events refer to, and what that is called. */
const definitions: Record<string, readonly [key: string, many: string]> = {
  "signal-ref": ["diagram-signaldefinitions", "signals"],
  "message-ref": ["diagram-messagedefinitions", "messages"],
  "escalation-ref": ["diagram-escalationdefinitions", "escalations"],
};

function ReferenceField({ entry, id }: FieldProps) {
  const [key, many] = definitions[entry.property.type] ?? ["", ""];
  const { canvas } = entry.editor.diagram;
  const value = readText(entry.value);
  // A definition without an id is dropped, since its "" would coincide with "None". One without a
  // name is labelled by its id.
  const options = readList(storedValue(canvas.properties.get(key)))
    .map(readRecord)
    .map((definition): Option => {
      const value = readText(definition.id);
      return { value, label: readText(definition.name) || value };
    })
    .filter((option) => option.value !== "");
  // A stored id that has no definition gets an option of its own, so that the select can still
  // show it. With definitions "a" and "b", a stored "c" adds "c (not defined)".
  const isMissing = value !== "" && !options.some((option) => option.value === value);
  return (
    <>
      <Select
        id={id}
        value={value}
        options={[
          { value: "", label: "None" },
          ...options,
          ...(isMissing ? [{ value, label: `${value} (not defined)` }] : []),
        ]}
        onChange={(next) => entry.write(next)}
      />
      {options.length === 0 && <p className="field-note">The process defines no {many} yet.</p>}
    </>
  );
}

/** What signal, message and escalation events throw or catch: something that the process defines. */
export const referenceEditors: readonly PropertyEditor[] = Object.keys(definitions).map((type) => ({
  type,
  edit: { place: "panel", Field: ReferenceField },
}));

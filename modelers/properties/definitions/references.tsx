import { PencilSimpleIcon } from "@phosphor-icons/react";
import { readList, readRecord, readText } from "#base/json";
import { textOf } from "#diagram/stencilsets";
import {
  type FieldProps,
  openProperty,
  type PropertyEditor,
  propertyEntry,
  useModeler,
} from "#modelers/frame";
import { type Option, Select } from "#modelers/kit";
import { storedValue } from "#modelers/values";

/** The property of the process that defines what events refer to, by the type of the reference. */
const definitions: Readonly<Record<string, string>> = {
  "signal-ref": "diagram-signaldefinitions",
  "message-ref": "diagram-messagedefinitions",
  "escalation-ref": "diagram-escalationdefinitions",
};

function ReferenceField({ entry, id }: FieldProps) {
  const modeler = useModeler();
  const { canvas } = entry.editor.diagram;
  const property = canvas.stencil.properties.get(definitions[entry.property.type] ?? "");
  const value = readText(entry.value);
  const options = readList(storedValue(property && canvas.properties.get(property.key)))
    .map(readRecord)
    .map((definition): Option => {
      const value = readText(definition.id);
      return { value, label: readText(definition.name) || value };
    })
    .filter((option) => option.value !== "");
  if (value !== "" && !options.some((option) => option.value === value)) {
    options.push({ value, label: `${value} (not defined)` });
  }
  return (
    <div className="field-with-tool">
      <Select
        id={id}
        value={value}
        options={[{ value: "", label: "None" }, ...options]}
        onChange={(next) => entry.write(next)}
      />
      {property && (
        <button
          type="button"
          aria-label={textOf(property.title)}
          data-hint={textOf(property.title)}
          onClick={() => openProperty(modeler, propertyEntry(entry.config, entry.editor, canvas, property))}
        >
          <PencilSimpleIcon size={14} />
        </button>
      )}
    </div>
  );
}

/** What signal, message and escalation events throw or catch: something that the process defines. */
export const referenceEditors: readonly PropertyEditor[] = Object.keys(definitions).map((type) => ({
  type,
  edit: { place: "panel", Field: ReferenceField },
}));

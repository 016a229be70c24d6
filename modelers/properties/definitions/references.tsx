/*
 * Lets an element refer to a signal, message or escalation by id. The choices are read from the
 * canvas's list of definitions, and the chosen id is written to the element's own property. A
 * button beside the dropdown opens the editor of that list.
 */
import { readList, readRecord, readText, storedValue } from "#base/json";
import { textOf } from "#diagram/stencilsets";
import {
  type FieldProps,
  openProperty,
  type PropertyEditor,
  propertyEntry,
  useModeler,
} from "#modelers/frame";
import { Icon, type Option, Select } from "#modelers/kit";

/** The key of the process property that holds the definitions, by reference type. */
const definitions: Readonly<Record<string, string>> = {
  "signal-ref": "diagram-signaldefinitions",
  "message-ref": "diagram-messagedefinitions",
  "escalation-ref": "diagram-escalationdefinitions",
};

function ReferenceField({ entry, id }: FieldProps) {
  const modeler = useModeler();
  const { canvas } = entry.editor.diagram;
  // Undefined if the canvas's stencil has no such property. The field then offers no definitions
  // and has no edit button.
  const property = canvas.stencil.properties.get(definitions[entry.property.type] ?? "");
  const value = readText(entry.value);
  const options = readList(storedValue(property && canvas.properties.get(property.key)))
    .map(readRecord)
    .map((definition): Option => {
      // This `value` is the definition's id and hides the outer one, which is the current
      // reference. The id "paid" with the name "Paid" is labeled "Paid (paid)".
      const [value, name] = [readText(definition.id), readText(definition.name)];
      return { value, label: name ? `${name} (${value})` : value };
    })
    .filter((option) => option.value !== "");
  // An id without a definition gets an option of its own, so that the dropdown can still show what
  // is stored.
  if (value !== "" && !options.some((option) => option.value === value)) {
    options.push({ value, label: `${value} (not defined)` });
  }
  return (
    <div className="field-with-button">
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
          data-tooltip={textOf(property.title)}
          onClick={() => openProperty(modeler, propertyEntry(entry.config, entry.editor, canvas, property))}
        >
          <Icon name="edit" />
        </button>
      )}
    </div>
  );
}

/** Dropdowns over the process's signal, message and escalation definitions. */
export const referenceEditors: readonly PropertyEditor[] = Object.keys(definitions).map((type) => ({
  type,
  edit: { place: "panel", Field: ReferenceField },
}));

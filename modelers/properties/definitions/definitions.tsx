import { type JsonRecord, readRecord, readText } from "#base/json";
import { type FormProps, type PropertyEditor, popupEditor } from "#modelers/frame";
import { type EditedList, FormField, ListEditor, Select, TextInput } from "#modelers/kit";
import { displayValue, formatCount, storedValue } from "#modelers/values";

/** The noun for one definition, by property type. */
const names: Readonly<Record<string, string>> = {
  "signal-definitions": "signal",
  "message-definitions": "message",
  "escalation-definitions": "escalation",
};

const scopes = [
  { value: "global", label: "Global" },
  { value: "processInstance", label: "Process instance" },
];

const columnOf = (key: string, title: string) => ({
  title,
  render: (definition: JsonRecord) => readText(definition[key]),
});

/** `undefined` for an unreadable value. */
function readDefinitions(value: unknown): JsonRecord[] | undefined {
  const stored = storedValue(value);
  if (!stored) return [];
  return Array.isArray(stored) ? stored.map(readRecord) : undefined;
}

function DefinitionsForm({ draft, entry, onChange }: FormProps<EditedList<JsonRecord>>) {
  const name = names[entry.property.type] ?? "";
  // Signals reach all processes, or only their own instance.
  const hasScope = name === "signal";
  return (
    <ListEditor
      label={`All ${name}s of the process`}
      list={draft}
      columns={[
        columnOf("id", "Id"),
        columnOf("name", "Name"),
        ...(hasScope ? [columnOf("scope", "Scope")] : []),
      ]}
      emptyText={`Select a ${name}, or add one.`}
      create={() => ({ id: "", name: "", ...(hasScope && { scope: "global" }) })}
      renderDetails={(definition, change) => (
        <>
          <TextInput
            label="Id"
            value={readText(definition.id)}
            onChange={(id) => change({ ...definition, id })}
          />
          <TextInput
            label="Name"
            value={readText(definition.name)}
            onChange={(name) => change({ ...definition, name })}
          />
          {hasScope && (
            <FormField label="Scope">
              {(id) => (
                <Select
                  id={id}
                  value={readText(definition.scope)}
                  options={scopes}
                  onChange={(scope) => change({ ...definition, scope })}
                />
              )}
            </FormField>
          )}
        </>
      )}
      onChange={onChange}
    />
  );
}

/** The signal, message and escalation definitions of a process. */
export const definitionEditors: readonly PropertyEditor[] = Object.entries(names).map(([type, name]) => ({
  type,
  display(value) {
    const definitions = readDefinitions(value);
    if (!definitions) return displayValue(value);
    return definitions.length > 0 ? formatCount(definitions.length, name) : undefined;
  },
  edit: popupEditor<EditedList<JsonRecord>>({
    read(value) {
      const items = readDefinitions(value);
      return items && { items, selected: -1 };
    },
    write: ({ items }) => ({ value: items.length > 0 ? items : null }),
    Form: DefinitionsForm,
  }),
}));

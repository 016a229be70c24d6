/*
 * Edits a process's namespace with a dropdown filled by the host or with a plain text field,
 * depending on the editor's configuration.
 */
import { readRecord, readText } from "#base/json";
import { type FieldProps, HostCombobox, type PropertyEditor, useHostList } from "#modelers/frame";
import { StringField } from "./text-fields.tsx";

function NamespaceCombobox({ entry, id }: FieldProps) {
  const list = useHostList("getNameSpacesFn");
  const options = (list.rows ?? [])
    .map(readRecord)
    .map((row) => {
      // The label falls back from the display name to the name and then the id; rows without an id
      // are dropped below.
      const value = readText(row.id);
      return { value, label: readText(row.display_name) || readText(row.name) || value };
    })
    .filter(({ value }) => value !== "");
  // If ids 1 and 2 share a label, selecting 2 writes 1. A value that isn't among the options is
  // written as it is.
  const select = (value: string) => {
    const label = options.find((option) => option.value === value)?.label;
    // Of namespaces with the same display name, the first is selected.
    entry.write(options.find((option) => option.label === label)?.value ?? value);
  };
  return (
    <HostCombobox
      id={id}
      list={list}
      options={options}
      itemsName="namespaces"
      value={readText(entry.value)}
      placeholder="No value"
      onSelect={select}
    />
  );
}

/** The namespace of a process: a dropdown with `showTargetNameSpaceAsDropdown`, a text field otherwise. */
export const namespaceEditor: PropertyEditor = {
  type: "namespace",
  edit: {
    place: "panel",
    // The hook for the host's list sits inside `NamespaceCombobox`, so it runs only when the
    // dropdown is in use.
    Field: (props) =>
      props.entry.config.showTargetNameSpaceAsDropdown ? (
        <NamespaceCombobox {...props} />
      ) : (
        <StringField {...props} />
      ),
  },
};

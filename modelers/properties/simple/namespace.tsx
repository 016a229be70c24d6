import { readRecord, readText } from "#base/json";
import { type FieldProps, HostChoice, type PropertyEditor, useHostList } from "#modelers/frame";
import { StringField } from "./text-fields.tsx";

function NamespaceChoice({ entry, id }: FieldProps) {
  const list = useHostList("getNameSpacesFn");
  const options = (list.rows ?? []).map(readRecord).map((row) => {
    const value = readText(row.id);
    return { value, label: readText(row.display_name) || readText(row.name) || value };
  });
  const choose = (value: string) => {
    const label = options.find((option) => option.value === value)?.label;
    // Nobody can tell namespaces of one name apart, so all of them stand for the first.
    entry.write(options.find((option) => option.label === label)?.value ?? value);
  };
  return (
    <HostChoice
      id={id}
      list={list}
      options={options}
      what="namespaces"
      value={readText(entry.value)}
      placeholder="No value"
      onChoose={choose}
    />
  );
}

/** The namespace of a process: one of the host's, or any text where the host offers none. */
export const namespaceEditor: PropertyEditor = {
  type: "namespace",
  edit: {
    place: "panel",
    Field: (props) =>
      props.entry.config.showTargetNameSpaceAsDropdown ? (
        <NamespaceChoice {...props} />
      ) : (
        <StringField {...props} />
      ),
  },
};

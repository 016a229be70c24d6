import { type JsonRecord, readRecord, readText } from "#base/json";
import { success } from "#base/result";
import { readAllRows } from "#content/objects";
import { useAppContext } from "#shell/context";
import { Choice, type FieldProps, LoadedChoice, useLoad } from "#shell/widgets";
import { definitionLists, definitionPath, type SchemaKind } from "./definitions.ts";

/** The caller reports a failure. */
function loadAll<Row>(path: string, query: string[], read: (row: JsonRecord) => Row, signal: AbortSignal) {
  const parameters = query.filter(Boolean).join("&");
  return readAllRows(path + (parameters && `?${parameters}`), (row) => read(readRecord(row)), signal);
}

export const loadNamespaces = (signal: AbortSignal) =>
  loadAll(
    definitionLists.namespace,
    [],
    ({ name, display_name, prefix }) => ({
      val: readText(name),
      label: `${readText(display_name)} ${readText(prefix)}`,
    }),
    signal,
  );

/** The attributes of a trait, or of a type with those that it inherits. None while `systemName` is "". */
export async function loadAttributes(kind: SchemaKind, systemName: string, signal: AbortSignal) {
  if (systemName === "") return success<JsonRecord[]>([]);
  const path = `${definitionPath(kind, systemName)}/${kind === "type" ? "attributes-all" : "attributes"}`;
  return loadAll(path, [], readRecord, signal);
}

interface ChoiceProps extends FieldProps<string> {
  /** Label of the value "". */
  placeholder: string;
}

/** A namespace by its name. */
export const NamespaceChoice = (field: ChoiceProps) => (
  <LoadedChoice {...field} load={useLoad("namespaces", loadNamespaces)} />
);

interface DefinitionChoiceProps extends ChoiceProps {
  kind: SchemaKind;
  /** Each narrows the choices unless it is "". */
  category: string;
  namespace: string;
  /** Called with the category of a chosen type. */
  onCategory?(category: string): void;
}

/** A type or trait by its system name. */
export function DefinitionChoice({ kind, category, namespace, onCategory, ...field }: DefinitionChoiceProps) {
  const query = [
    category && `category=${encodeURIComponent(category)}`,
    namespace && `namespace=${encodeURIComponent(namespace)}`,
  ];
  const read = (row: JsonRecord) => ({
    val: readText(row.system_name),
    label: `${readText(row.display_name)} (${readText(row.system_name)})`,
    category: readText(row.category),
  });
  const load = useLoad(kind + query, (signal) => loadAll(definitionLists[kind], query, read, signal));
  const choose = (name: string) => {
    field.onChange(name);
    onCategory?.(load.data?.find(({ val }) => val === name)?.category ?? "");
  };
  return <LoadedChoice {...field} onChange={choose} load={load} />;
}

/** One of the tenant's categories. With a `placeholder` the choice may be empty, and "any" is among them. */
export function CategoryChoice({ placeholder, ...field }: FieldProps<string> & { placeholder?: string }) {
  const categories = useAppContext((appCtx) => appCtx.cmsCategories);
  const all = categories.map(({ name }) => ({ val: name, label: name }));
  const choices = placeholder
    ? [{ val: "", label: placeholder }, ...all]
    : all.filter(({ val }) => val !== "any");
  return <Choice {...field} choices={choices} />;
}

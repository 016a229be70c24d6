import { create } from "zustand";
import { readRecord, readText } from "#base/json";
import { allOf, type Result, success } from "#base/result";
import { isPlainType, readAttribute } from "#content/attributes";
import { readAllRows } from "#content/objects";
import { notify } from "#shell/context";
import { type Load, useLoad } from "#shell/widgets";
import { isAbout, type SearchColumn, type SearchConfig, type SearchFilter } from "./query/index.ts";

/** A trait that objects of the type can have. */
export interface TraitChoice {
  trait: string;
  /** Where the type requires one; "" for any. */
  instance: string;
  label: string;
}

interface KnownAttributes {
  /** The type that the rest belongs to. */
  type: string;
  columns: readonly SearchColumn[];
  traits: readonly TraitChoice[];
}

export const useSearchAttributes = create<KnownAttributes>(() => ({ type: "", columns: [], traits: [] }));

/** Makes the next search read the attributes again. */
export const clearSearchAttributes = (): void =>
  useSearchAttributes.setState(useSearchAttributes.getInitialState());

const readDefinitions = <Row>(path: string, readRow: (row: unknown) => Row | null): Promise<Result<Row[]>> =>
  readAllRows(`/cms/${path}`, readRow);

/** An attribute of a definition; null for those that the service keeps for itself. */
const readColumn =
  ({ trait, instance }: Pick<TraitChoice, "trait" | "instance">) =>
  (row: unknown): SearchColumn | null => {
    const attribute = readRecord(row);
    const id = readText(attribute.name);
    if (id === "" || attribute.internal === true) return null;
    return {
      id,
      label: readText(attribute.display_name) || id,
      type: readText(attribute.data_type),
      decimals: attribute.data_type === "currency" ? readAttribute(row)?.scale : undefined,
      repeating: attribute.repeating === true,
      system: attribute.system === true,
      trait,
      traitInstance: instance,
      search_name: readText(attribute.search_name),
      sorting: attribute.sortable === true,
      filter: attribute.searchable !== false,
      disablePadding: false,
      showActions: id === "name",
    };
  };

const readRequiredTrait = (row: unknown): TraitChoice => {
  const { trait_name, instance_name, display_name } = readRecord(row);
  return { trait: readText(trait_name), instance: readText(instance_name), label: readText(display_name) };
};

const readTrait = (row: unknown): TraitChoice => {
  const { system_name, display_name } = readRecord(row);
  return { trait: readText(system_name), instance: "", label: readText(display_name) };
};

const byLabel = (one: { label: string }, other: { label: string }): number =>
  one.label.localeCompare(other.label);

/** Reads the attributes and traits of a type, unless they are known. The caller reports a failure. */
export async function loadSearchAttributes(type: string, signal: AbortSignal): Promise<Result<unknown>> {
  if (type === useSearchAttributes.getState().type) return success(null);
  clearSearchAttributes();
  const owner = `type-definitions/${encodeURIComponent(type)}`;
  const [columns, required, traits] = await Promise.all([
    readDefinitions(`${owner}/attributes-all`, readColumn({ trait: "", instance: "" })),
    isPlainType(type)
      ? success<TraitChoice[]>([])
      : readDefinitions(`${owner}/required-traits`, readRequiredTrait),
    readDefinitions("trait-definitions", readTrait),
  ]);
  if (!columns.ok || signal.aborted) return columns;
  if (!required.ok) return required;
  if (!traits.ok) return traits;
  console.log(`Set the type attributes ${columns.data.length}`);
  const others = traits.data.filter(({ trait }) => !required.data.some((one) => one.trait === trait));
  useSearchAttributes.setState({
    type,
    columns: columns.data.sort(byLabel),
    traits: [...required.data, ...others].sort(byLabel),
  });
  return columns;
}

/** Adds the attributes of a trait to the known ones. The caller reports a failure. */
async function readTraitColumns(choice: TraitChoice): Promise<Result<unknown>> {
  const path = `trait-definitions/${encodeURIComponent(choice.trait)}/attributes`;
  const columns = await readDefinitions(path, readColumn(choice));
  if (!columns.ok) return columns;
  useSearchAttributes.setState((known) =>
    known.traits.includes(choice)
      ? {
          columns: [...known.columns, ...columns.data.sort(byLabel)],
          traits: known.traits.filter((one) => one !== choice),
        }
      : known,
  );
  return columns;
}

/** The same at the user's choice. */
export async function loadTrait(choice: TraitChoice): Promise<void> {
  const columns = await readTraitColumns(choice);
  if (!columns.ok)
    notify("error", `The attributes of ${choice.label} could not be loaded.|${columns.reason}`);
}

/** Loads the attributes of the traits that the conditions use, as long as they aren't known. */
export function useUsedTraits(filters: readonly SearchFilter[]): Load<unknown> {
  const traits = useSearchAttributes((known) => known.traits);
  const used = traits.filter(({ trait }) => filters.some(({ selTrait }) => selTrait === trait));
  return useLoad(JSON.stringify(used), async () => allOf(await Promise.all(used.map(readTraitColumns))));
}

/** The attribute that a condition asks for; undefined while it isn't known, and where the type has none of that name. */
export const findColumn = (
  columns: readonly SearchColumn[],
  { headCells }: SearchConfig,
  filter: SearchFilter,
): SearchColumn | undefined => [...columns, ...headCells].find((column) => isAbout(filter, column));

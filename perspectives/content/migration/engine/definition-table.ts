import { isRecord, type JsonRecord, readList, readRecord, readText, toPresentForm } from "#base/json";

/** Leads from a system name to the name of its definition. */
interface NameEntry {
  system_name: string;
  name: string;
}

/** What the source's definition holds, and its counterpart once that is known. */
export interface DefinitionEntry extends JsonRecord {
  system_name?: undefined;
  name: string;
  destName?: string;
  destDefinition?: JsonRecord;
}

export type TableEntry = NameEntry | DefinitionEntry;

/** Stands in an address for a definition that the table lacks, so that the call fails. */
export const missingName = "missing-definition";

const definitionNamed = (table: readonly TableEntry[], name: string | undefined) =>
  table.find((entry): entry is DefinitionEntry => entry.system_name === undefined && entry.name === name);

const nameOf = (table: readonly TableEntry[], systemName: string): string | undefined =>
  table.find((entry) => entry.system_name === systemName)?.name;

export const definitionOf = (table: readonly TableEntry[], systemName: string): DefinitionEntry | undefined =>
  definitionNamed(table, nameOf(table, systemName));

/** Enters a source definition, unless it is there. Names aren't unique, so a second one takes its system name. */
export function enterDefinition(
  table: TableEntry[],
  systemName: string,
  source: JsonRecord,
): DefinitionEntry {
  const known = definitionOf(table, systemName);
  if (known) return known;
  const { system_name, ...fields } = source;
  const name = definitionNamed(table, readText(source.name)) ? systemName : readText(source.name);
  const entry = { ...fields, name };
  table.push({ system_name: systemName, name }, entry);
  return entry;
}

interface NameMapping {
  toDestination?: boolean;
  /** The given name is that of a definition, not a system name. */
  byName?: boolean;
  /** Gives the system name of the root folders of a workspace type. */
  rootFolderType?: boolean;
}

export function mapTypeName(
  table: readonly TableEntry[],
  name: string,
  { toDestination, byName, rootFolderType }: NameMapping,
): string {
  const sourceName = byName ? definitionNamed(table, name)?.name : nameOf(table, name);
  if (!toDestination) return sourceName ?? missingName;
  const definition = definitionNamed(table, sourceName);
  const rootType = readRecord(definition?.destDefinition?.root_folder_type);
  return (rootFolderType ? readText(rootType.system_name) : definition?.destName) || missingName;
}

export function attributesOf(definition: JsonRecord = {}): JsonRecord[] {
  const own = readList(definition.attributes);
  return (own.length > 0 ? own : readList(readRecord(definition.root_folder_type).attributes)).map(
    readRecord,
  );
}

/** Properties as the destination's attributes with the same display names take them. */
export function mapPropertiesToDestination(
  properties: JsonRecord,
  typeSystemName: string,
  table: readonly TableEntry[],
): JsonRecord {
  const definition = definitionOf(table, typeSystemName);
  if (!definition?.destDefinition) return properties;
  const [sources, targets] = [attributesOf(definition), attributesOf(definition.destDefinition)];
  const mapKey = (key: string): string => {
    const shown = sources.find(({ name }) => name === key)?.display_name;
    const matches = targets.filter(({ display_name }) => shown !== undefined && display_name === shown);
    // Display names needn't be unique, and two properties must not end up under one key.
    return matches.some(({ name }) => name === key) ? key : readText(matches[0]?.name) || key;
  };
  return Object.fromEntries(
    Object.entries(properties).map(([key, value]) => {
      const name = mapKey(key);
      const target = targets.find((attribute) => attribute.name === name);
      return [name, target ? toPresentForm(value, target.repeating === true) : value];
    }),
  );
}

/** Compares objects member by member. The elements of lists are compared strictly. */
export function sameJson(a: unknown, b: unknown): boolean {
  if (!isRecord(a) || !isRecord(b)) return false;
  return Object.keys({ ...a, ...b }).every((key) => key in a && key in b && sameValue(a[key], b[key]));
}

export function sameValue(a: unknown, b: unknown): boolean {
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((one, at) => one === b[at]);
  return a === b || sameJson(a, b);
}

/** Whether two lists hold equal records, in any order. */
export function sameRecords(a: unknown, b: unknown): boolean {
  const within = (some: unknown, all: unknown) =>
    readList(some).every((record) => readList(all).some((other) => sameJson(record, other)));
  return within(a, b) && within(b, a);
}

import { useState } from "react";
import { create, type StoreApi, type UseBoundStore } from "zustand";
import { readRecord, readText } from "#base/json";
import { allOf, mapResult, type Result, success } from "#base/result";
import { type ContentObject, readAllRows } from "#content/objects";
import { appContext } from "#shell/context";
import { type Load, useLoad } from "#shell/widgets";
import { readAttribute } from "./attribute.ts";

/** A cache of lists of one kind, by their owner: the type, trait or category that they belong to. */
export interface DefinitionLists<Row> {
  useRows: UseBoundStore<StoreApi<Record<string, readonly Row[]>>>;
  /** The caller reports a failure. */
  load(owner: string): Promise<Result<unknown>>;
}

function definitionLists<Row>(
  pathOf: (owner: string) => string,
  readRow: (row: unknown) => Row | null,
): DefinitionLists<Row> {
  const useRows = create<Record<string, readonly Row[]>>(() => ({}));
  return {
    useRows,
    async load(owner) {
      const result = await readAllRows(`/cms/${pathOf(encodeURIComponent(owner))}`, readRow);
      if (result.ok) useRows.setState({ [owner]: result.data });
      return result;
    },
  };
}

interface Definitions<Row> {
  /** By owner; a list that hasn't been read yet is missing. */
  rows: Readonly<Record<string, readonly Row[]>>;
  load: Load<unknown>;
}

/** The lists of some owners. With `refresh`, as in forms, cached lists are shown at once and read once more. */
export function useDefinitions<Row>(
  lists: DefinitionLists<Row>,
  owners: readonly string[],
  { refresh = false } = {},
): Definitions<Row> {
  const rows = lists.useRows();
  const [refreshed] = useState(() => new Set<string>());
  const loadOwner = async (owner: string) => {
    const result = await lists.load(owner);
    if (result.ok) refreshed.add(owner);
    return result;
  };
  const load = useLoad(JSON.stringify(owners), async () => {
    const missing = [...new Set(owners)].filter((owner) =>
      refresh ? !refreshed.has(owner) : !(owner in rows),
    );
    return allOf(await Promise.all(missing.map(loadOwner)));
  });
  return { rows, load };
}

export const typeAttributes = definitionLists(
  (type) => `type-definitions/${type}/attributes-all`,
  readAttribute,
);

export const traitAttributes = definitionLists(
  (trait) => `trait-definitions/${trait}/attributes`,
  readAttribute,
);

/** A trait instance that objects of a type can't be without. */
export interface RequiredTrait {
  definition: string;
  name: string;
}

export const requiredTraits = definitionLists(
  (type) => `type-definitions/${type}/required-traits`,
  (row): RequiredTrait => {
    const { trait_name, instance_name } = readRecord(row);
    return { definition: readText(trait_name), name: readText(instance_name) };
  },
);

/** Empties the caches of attributes and required traits. Call it where definitions can be changed. */
export function clearDefinitionCache(): void {
  typeAttributes.useRows.setState({}, true);
  traitAttributes.useRows.setState({}, true);
  requiredTraits.useRows.setState({}, true);
}

export interface Definition {
  /** System name. */
  id: string;
  displayName: string;
  /** A trait that doesn't go on to the next version of its file. */
  isOfOneVersion: boolean;
}

const readDefinition = (row: unknown): Definition | null => {
  const { system_name, display_name, include_on_version } = readRecord(row);
  const id = readText(system_name);
  const isOfOneVersion = include_on_version === false;
  return id === "" ? null : { id, displayName: readText(display_name) || id, isOfOneVersion };
};

/** The types of a category; all under the owner "". */
export const typeDefinitions = definitionLists(
  (category) =>
    `type-definitions${category && `?category=${category}`}${category === "relation" ? "&expandAll=true" : ""}`,
  readDefinition,
);

/** All traits, under the owner "". */
export const traitDefinitions = definitionLists(() => "trait-definitions", readDefinition);

/** A file with the traits that its next version takes over. */
export async function withLastingTraits(file: ContentObject): Promise<Result<ContentObject>> {
  if (Object.keys(file.traits).length === 0) return success(file);
  return mapResult(await traitDefinitions.load(""), () => {
    const definitions = traitDefinitions.useRows.getState()[""] ?? [];
    const lasting = { ...file.traits };
    for (const { id, isOfOneVersion } of definitions) if (isOfOneVersion) delete lasting[id];
    return { ...file, traits: lasting };
  });
}

/** Types without attributes of their own, and none at all. */
const plainTypes = ["", "cms_file", "cms_folder", "cms_relation"];

export const isPlainType = (type: string): boolean => plainTypes.includes(type);

/** Whether a type belongs to the platform: each category has one, which the others extend. */
export const isBaseType = (type: string): boolean =>
  isPlainType(type) ||
  appContext().cmsCategories.some(({ base_type_system_name }) => base_type_system_name === type);

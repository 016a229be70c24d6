import { create, type StoreApi, type UseBoundStore } from "zustand";
import { readCollection, readRecord, readText } from "#content/objects";
import { request, serviceRequest } from "#shell/net";
import { readAttribute } from "./attribute.ts";

/** Lists of one kind, by the type or trait that they belong to, as the service told them last. */
export interface DefinitionLists<Row> {
  /** A list that couldn't be read is null. */
  useRows: UseBoundStore<StoreApi<Record<string, readonly Row[] | null>>>;
  load(owner: string): Promise<void>;
}

function definitionLists<Row>(
  pathOf: (owner: string) => string,
  readRow: (row: unknown) => Row | null,
): DefinitionLists<Row> {
  const useRows = create<Record<string, readonly Row[] | null>>(() => ({}));
  return {
    useRows,
    async load(owner) {
      const path = `/cms/${pathOf(encodeURIComponent(owner))}`;
      const page = `${path.includes("?") ? "&" : "?"}page=1&items-per-page=1000`;
      const { data, message } = await request(serviceRequest("get", path + page));
      const rows = message === undefined ? readCollection(data, readRow) : null;
      useRows.setState((known) => ({ [owner]: rows ?? known[owner] ?? null }));
    },
  };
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

export interface Definition {
  /** System name. */
  id: string;
  displayName: string;
}

const readDefinition = (row: unknown): Definition | null => {
  const { system_name, display_name } = readRecord(row);
  const id = readText(system_name);
  return id === "" ? null : { id, displayName: readText(display_name) || id };
};

/** The types of a category; all under the owner "". */
export const typeDefinitions = definitionLists(
  (category) => `type-definitions?${category && `category=${category}&`}include-total=true`,
  readDefinition,
);

/** All traits, under the owner "". */
export const traitDefinitions = definitionLists(() => "trait-definitions", readDefinition);

/** The platform's own types have nothing but what every object has. */
export const isPlainType = (type: string): boolean => type === "" || type.startsWith("cms_");

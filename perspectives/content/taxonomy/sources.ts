import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { failure, mapResult, type Result, success } from "#base/result";
import { cmsCondition } from "#content/cms";
import { loadAttributes } from "#content/definitions";
import { readPage } from "#content/objects";
import type { FilterChoice } from "#shell/widgets";
import type { TaxonomyNode } from "./tree.ts";

/* Where the nodes of a taxonomy come from. The caller reports failures. */

export const filesPath = (type: string): string => `/cms/instances/file/${encodeURIComponent(type)}`;

const wholeList = { page: 0, rowsPerPage: 1000, sort: "", order: "asc", isAction: true } as const;

const canHoldPaths = ({ system, internal, repeating, data_type }: JsonRecord): boolean =>
  system !== true && internal !== true && repeating === true && data_type === "string";

export const loadPathAttributes = async (
  type: string,
  signal: AbortSignal,
): Promise<Result<FilterChoice[]>> =>
  mapResult(await loadAttributes("type", type, signal), (all) =>
    all
      .filter(canHoldPaths)
      .map(({ name, display_name }) => ({ val: readText(name), label: readText(display_name ?? name) })),
  );

export interface StoredPaths {
  paths: string[];
  /** The type has more files than were read. */
  isPartial: boolean;
}

/** The values that the first thousand files of a type have in an attribute. */
export async function loadStoredPaths(
  type: string,
  attribute: string,
  signal: AbortSignal,
): Promise<Result<StoredPaths>> {
  if (attribute === "") return success({ paths: [], isPartial: false });
  const valuesOf = (row: unknown) =>
    readList(readRecord(readRecord(row).properties)[attribute]).map(readText);
  return mapResult(
    await readPage(filesPath(type), { ...wholeList, signal }, valuesOf),
    ({ rows, total = 0 }) => ({
      paths: [...new Set(rows.flat())],
      isPartial: total > rows.length,
    }),
  );
}

/** The folders in a folder, without their own children. */
export async function loadFolders(
  folderId: string,
  signal?: AbortSignal,
): Promise<Result<readonly TaxonomyNode[]>> {
  const query = {
    ...wholeList,
    sort: "name",
    filter: cmsCondition("parent_folder_id", "eq", folderId),
    signal,
  };
  const read = (row: unknown) => ({
    id: readText(readRecord(row).id),
    name: readText(readRecord(row).name),
    children: [],
  });
  return mapResult(await readPage("/cms/instances/folder/cms_folder", query, read), ({ rows }) => rows);
}

/** The paths of a static taxonomy. */
export async function readTaxonomyFile(file: File): Promise<Result<string[]>> {
  const problem = failure(`${file.name} must hold JSON such as { "taxonomy": ["/a/b", "/a/c"] }.`);
  try {
    const { taxonomy } = readRecord(JSON.parse(await file.text()));
    return Array.isArray(taxonomy) ? success(taxonomy.map(readText)) : problem;
  } catch {
    return problem;
  }
}

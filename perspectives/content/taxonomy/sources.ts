import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { failure, mapResult, type Result, success } from "#base/result";
import { cmsCondition } from "#content/cms";
import { loadAttributes } from "#content/definitions";
import { readCmsPage } from "#content/objects";
import { readPages } from "#shell/net";
import type { FilterChoice } from "#shell/widgets";
import type { TaxonomyNode } from "./tree.ts";

/* Where the nodes of a taxonomy come from. The caller reports failures. */

export const filesPath = (type: string): string => `/cms/instances/file/${encodeURIComponent(type)}`;

/** Called after each page that isn't the last. */
type OnProgress = (read: number, total: number) => void;

/** Every row of a list, in pages of the largest size that the service allows. */
function readAll<Row>(
  path: string,
  query: { sort?: string; filter?: string; signal?: AbortSignal },
  readRow: (row: unknown) => Row,
  onProgress?: OnProgress,
): Promise<Result<Row[]>> {
  return readPages(async (page, before) => {
    const answer = await readCmsPage(
      path,
      { page, rowsPerPage: 1000, sort: "", order: "asc", isAction: true, ...query },
      readRow,
    );
    return mapResult(answer, ({ rows, total = 0 }) => {
      const read = before + rows.length;
      if (read < total) onProgress?.(read, total);
      return { rows: [...rows], total };
    });
  });
}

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

/** The values that the files of a type have in an attribute, each once. */
export async function loadStoredPaths(
  type: string,
  attribute: string,
  signal: AbortSignal,
  onProgress: OnProgress,
): Promise<Result<string[]>> {
  if (attribute === "") return success([]);
  const valuesOf = (row: unknown) =>
    readList(readRecord(readRecord(row).properties)[attribute]).map(readText);
  return mapResult(await readAll(filesPath(type), { signal }, valuesOf, onProgress), (values) => [
    ...new Set(values.flat()),
  ]);
}

/** The folders in a folder, without their own children. */
export function loadFolders(
  folderId: string,
  signal?: AbortSignal,
): Promise<Result<readonly TaxonomyNode[]>> {
  const query = { sort: "name", filter: cmsCondition("parent_folder_id", "eq", folderId), signal };
  const read = (row: unknown) => ({
    id: readText(readRecord(row).id),
    name: readText(readRecord(row).name),
    children: [],
  });
  return readAll("/cms/instances/folder/cms_folder", query, read);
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

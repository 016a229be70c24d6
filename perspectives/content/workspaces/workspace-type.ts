import { readCount, readList, readRecord, readText } from "#base/json";
import { type Result, success } from "#base/result";
import { type Attribute, readAttribute } from "#content/attributes";
import { readCollection } from "#content/objects";
import { expectJson, readPages, request, serviceRequest } from "#shell/net";

export interface WorkspaceType {
  name: string;
  displayName: string;
}

/** Lays out the folders of a new workspace. */
export interface WorkspaceTemplate extends WorkspaceType {
  /** System name of the root folder's type, whose attributes a new workspace gets; "" when it has none. */
  rootType: string;
  attributes: readonly Attribute[];
}

const typesPath = "/vrnk/api/v1/workspace/types";

export const templatesPath = (type: string): string => `${typesPath}/${encodeURIComponent(type)}/templates`;

function readType(row: unknown): WorkspaceType | null {
  const { name, display_name } = readRecord(row);
  const id = readText(name);
  return id === "" ? null : { name: id, displayName: readText(display_name) || id };
}

function readTemplate(row: unknown): WorkspaceTemplate | null {
  const type = readType(row);
  const { system_name, attributes } = readRecord(readRecord(row).root_folder_type);
  return (
    type && {
      ...type,
      rootType: readText(system_name),
      attributes: readList(attributes)
        .map(readAttribute)
        .filter((attribute) => attribute !== null),
    }
  );
}

const pageSize = 1000;

/** All rows of a list of the workspaces service, which doesn't count: a full page is taken to have a next one. */
const loadAll = <Row>(
  path: string,
  query: string,
  readRow: (row: unknown) => Row | null,
  signal: AbortSignal,
) =>
  readPages((page) =>
    request(
      serviceRequest("get", `${path}?page=${page}&size=${pageSize}${query}`, { signal }),
      expectJson((body) => ({
        rows: readCollection(body, readRow),
        sent: readCollection(body, () => true).length,
        total: readCount(body.total),
      })),
      { quiet: true },
    ),
  );

export const loadTypes = (signal: AbortSignal): Promise<Result<WorkspaceType[]>> =>
  loadAll(typesPath, "&expandAll=true", readType, signal);

export const loadTemplates = async (
  type: string,
  signal: AbortSignal,
): Promise<Result<WorkspaceTemplate[]>> =>
  type === "" ? success([]) : loadAll(templatesPath(type), "", readTemplate, signal);

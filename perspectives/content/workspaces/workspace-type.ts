import { readList, readRecord, readText } from "#base/json";
import { type Result, success } from "#base/result";
import { type Attribute, readAttribute } from "#content/attributes";
import { expectCollection } from "#content/objects";
import { request, serviceRequest } from "#shell/net";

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

export const loadTypes = (signal: AbortSignal): Promise<Result<WorkspaceType[]>> =>
  request(
    serviceRequest("get", `${typesPath}?page=0&size=1000&expandAll=true`, { signal }),
    expectCollection(readType),
    { quiet: true },
  );

export const loadTemplates = async (
  type: string,
  signal: AbortSignal,
): Promise<Result<WorkspaceTemplate[]>> =>
  type === ""
    ? success([])
    : request(
        serviceRequest("get", `${templatesPath(type)}?page=0&size=1000`, { signal }),
        expectCollection(readTemplate),
        { quiet: true },
      );

import { readRecord, readText } from "#base/json";
import { success } from "#base/result";
import { cmsCondition } from "#content/cms";
import { contentChanged, expectCollection, joinFilters, removeContent } from "#content/objects";
import { createListed, expectJson, request, serviceRequest } from "#shell/net";

export type DefinitionKind = "namespace" | "type" | "trait" | "acl";

/** What the user pastes to create a definition. */
export interface DefinitionDocument {
  objJson: unknown;
  /** The category of a type. */
  objType?: string;
}

export const definitionLists: Record<DefinitionKind, string> = {
  namespace: "/cms/namespaces",
  type: "/cms/type-definitions",
  trait: "/cms/trait-definitions",
  acl: "/cms/permissions",
};

const expected = expectJson(readRecord, 200, 201);

/** Creates a definition of the content service. True when it exists afterwards. */
export async function createCmsDefinition(
  { objJson, objType = "" }: DefinitionDocument,
  kind: DefinitionKind,
  isAction = false,
  signal?: AbortSignal,
): Promise<boolean> {
  const list = definitionLists[kind];
  const address = kind === "type" ? `${list}/${encodeURIComponent(objType)}` : list;
  const given = readRecord(objJson);
  const keys = kind === "type" || kind === "trait" ? ["name", "namespace"] : ["name"];
  const filter = joinFilters(...keys.map((key) => cmsCondition(key, "eq", readText(given[key]))));
  const created = await createListed({
    request: serviceRequest("post", address, { data: objJson, isAction }),
    expected,
    path: `${list}?page=1&items-per-page=1000&filter=${filter}`,
    rows: expectCollection(readRecord),
    // Lists leave out the attributes and the like.
    whole: async (row) =>
      kind === "type" || kind === "trait"
        ? request(
            serviceRequest("get", `${definitionPath(kind, readText(row.system_name))}?expandAll=true`),
            expected,
            { quiet: true },
          )
        : success(row),
    signal,
  });
  if (created) contentChanged();
  return created;
}

/** True if the ACL was deleted. */
export const deleteAcl = (id: string): Promise<boolean> =>
  removeContent(`/cms/permissions/${encodeURIComponent(id)}`, 204);

/** The definitions that have attributes. */
export type SchemaKind = "type" | "trait";

export const definitionPath = (kind: SchemaKind, systemName: string): string =>
  `${definitionLists[kind]}/${encodeURIComponent(systemName)}`;

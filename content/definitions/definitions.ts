import { readRecord, readText } from "#base/json";
import { cmsCondition } from "#content/cms";
import { expectCollection, sendRemoval } from "#content/objects";
import { type ApiRequest, createOnce, expectJson, findInList, request, serviceRequest } from "#shell/net";

export type DefinitionKind = "namespace" | "type" | "trait" | "acl";

/** What the user pastes to create a definition. */
export interface DefinitionDocument {
  objJson: unknown;
  /** The category of a type. */
  objType?: string;
}

const paths: Record<DefinitionKind, (category: string) => string> = {
  namespace: () => "namespaces",
  type: (category) => `type-definitions/${encodeURIComponent(category)}`,
  trait: () => "trait-definitions",
  acl: () => "permissions",
};

const expectDefinition = expectJson(readRecord, 200, 201);

/** Creates a definition of the content service. True when it exists afterwards. */
export async function createCmsDefinition(
  { objJson, objType = "" }: DefinitionDocument,
  kind: DefinitionKind,
  isAction = false,
): Promise<boolean> {
  const call = serviceRequest("post", `/cms/${paths[kind](objType)}`, { data: objJson, isAction });
  // The service refuses a second namespace, type or trait of the same name, but not a second ACL.
  return kind === "acl" ? createAcl(call) : (await request(call, expectDefinition)).ok;
}

/** ACLs have no creation time, so the new one is told from others of its name by the ids that existed before. */
async function createAcl(call: ApiRequest): Promise<boolean> {
  const filter = cmsCondition("name", "eq", readText(readRecord(call.data).name));
  const path = `/cms/permissions?page=1&items-per-page=1000&filter=${filter}`;
  const rows = expectCollection(readRecord);
  const before = await request(serviceRequest("get", path), rows);
  if (!before.ok) return false;
  const find = findInList(path, rows, (row) => (before.data.some(({ id }) => id === row.id) ? null : row));
  return (await createOnce({ request: call, expected: expectDefinition, find })).ok;
}

/** True if the ACL was deleted. */
export const deleteAcl = (id: string): Promise<boolean> =>
  sendRemoval(`/cms/permissions/${encodeURIComponent(id)}`);

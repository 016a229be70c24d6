import { readRecord } from "#base/json";
import { expectJson, expectStatus, request, serviceRequest } from "#shell/net";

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

/** Creates a definition of the content service. True when it exists afterwards. */
export async function createCmsDefinition(
  { objJson, objType = "" }: DefinitionDocument,
  kind: DefinitionKind,
  isAction = false,
): Promise<boolean> {
  const call = serviceRequest("post", `/cms/${paths[kind](objType)}`, { data: objJson, isAction });
  return (await request(call, expectJson(readRecord, 200, 201))).ok;
}

/** True if the ACL was deleted. */
export async function deleteAcl(id: string): Promise<boolean> {
  const call = serviceRequest("delete", `/cms/permissions/${id}`, { isAction: true });
  return (await request(call, expectStatus(204))).ok;
}

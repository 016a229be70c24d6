/*
 * Registers the content types behind a workspace type: one for its cases, one for their root
 * folders and one for each template. A template's type names the case type as its parent, so
 * `defineType` has to come before `defineTemplate`. Ids come from `systemNames`, which
 * `createWorkspace` also uses, so both sides agree on them.
 */
import type { Caller } from "#sandbox/kernel";
import type { Subscription, TypeDefinition } from "#sandbox/services/cms";
import { systemNames, type Template, type WorkspaceType } from "./records.ts";

const NAMESPACE = "workspaces";

/** The content types of workspaces, which callers address by system name. */
export function defineType(
  { definitions }: Subscription,
  caller: Pick<Caller, "userId">,
  type: WorkspaceType,
): void {
  const { name, display_name, attributes } = type;
  const system = systemNames(name);
  definitions.namespaces.put(NAMESPACE, { name: NAMESPACE, display_name: "Workspaces", prefix: "ws" });
  // A type named hangar gives `ws_hangar` without attributes and `ws_hangar_root` with them, so
  // values such as a hall number are declared on the root folder.
  for (const [id, category, parent, own] of [
    [system.case, "case", "cms_case", []],
    [system.root, "folder", "cms_folder", attributes],
  ] as const) {
    definitions.types.put(
      id,
      definition(caller, { id, category, parent, name, display_name, attributes: [...own] }),
    );
  }
}

export function defineTemplate(
  { definitions }: Subscription,
  caller: Pick<Caller, "userId">,
  type: WorkspaceType,
  { name, display_name }: Template,
): void {
  const system = systemNames(type.name);
  const id = system.template(name);
  definitions.types.put(
    id,
    definition(caller, { id, category: "case", parent: system.case, name, display_name, attributes: [] }),
  );
}

function definition(
  { userId }: Pick<Caller, "userId">,
  details: Pick<TypeDefinition, "id" | "category" | "parent" | "name" | "display_name" | "attributes">,
): TypeDefinition {
  // Read once, so that the creation and update times of a new definition are equal.
  const time = new Date().toISOString();
  return {
    ...details,
    system_name: details.id,
    namespace: NAMESPACE,
    description: null,
    indexes: [],
    required_traits: [],
    acl_id: null,
    created_by: userId,
    create_time: time,
    owner: userId,
    updated_by: userId,
    update_time: time,
  };
}

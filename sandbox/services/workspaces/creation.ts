/*
 * Builds a case in a subscription's library, then a root folder beneath it and, depth first, the
 * folders that the template's node tree asks for. The objects made in one call share one case
 * instance, which ties them to the template's content type. The case comes first because the root
 * folder needs its id as parent. An error while folders are being made removes the case's tree and
 * is then thrown on.
 */
import { randomUUID } from "node:crypto";
import type { Caller, Fields } from "#sandbox/kernel";
import type { CaseInstance, CaseRole, ContentObject, Subscription } from "#sandbox/services/cms";
import { createObject } from "#sandbox/services/cms";
import { type CaseNode, systemNames, type Template, type WorkspaceType } from "./records.ts";

export interface NewWorkspace {
  name: string;
  rootName: string;
  parentFolderId: string | null;
  properties: Fields;
  traits?: unknown;
}

/** Makes the case with its root folder and the folders of the template. */
export function createWorkspace(
  subscription: Subscription,
  caller: Pick<Caller, "userId">,
  type: WorkspaceType,
  template: Template,
  { name, rootName, parentFolderId, properties, traits }: NewWorkspace,
): ContentObject {
  const system = systemNames(type.name);
  const { root_case_node: root, strictness } = template.case_model;
  const instance: CaseInstance = {
    id: randomUUID(),
    case_model_strictness: strictness,
    type: system.template(template.name),
  };
  // A null or empty `parent` leaves `parent_folder_id` out altogether instead of passing an empty
  // value on.
  const make = (category: string, kind: string, node: CaseNode, parent: string | null, details: Fields) => {
    const made = createObject(subscription, caller, category, kind, {
      ...details,
      ...(parent && { parent_folder_id: parent }),
    });
    const placed = { ...made, case_instance: instance, case_node: { name: node.name } };
    subscription.library.put(placed);
    return placed;
  };
  const fill = (node: CaseNode, folder: ContentObject): void => {
    for (const child of node.child_nodes) {
      const kind = child.object_type ?? "cms_folder";
      // A node whose type is not in the folder category is passed over with its whole subtree,
      // since the recursion comes after this check.
      if (subscription.definitions.type(kind).category !== "folder") continue;
      fill(child, make("folder", kind, child, folder.id, { name: child.display_name ?? child.name }));
    }
  };
  const workspace = make("case", system.case, root, parentFolderId, { name });
  // Stores the case again with its roles; the `workspace` value returned below is the one without
  // them.
  subscription.library.put({ ...workspace, roles: rolesOf(type, template) });
  try {
    // Properties go to the root folder, not the case, because `defineType` gives the attributes to
    // the root folder's type.
    const values = { properties, ...(traits !== undefined && { traits }) };
    fill(root, make("folder", system.root, root, workspace.id, { name: rootName, ...values }));
  } catch (error) {
    for (const object of subscription.library.tree(workspace)) subscription.library.remove(object);
    throw error;
  }
  return workspace;
}

/** The case roles that permits name, with nobody in them yet. */
function rolesOf(type: WorkspaceType, template: Template): CaseRole[] {
  const permits = [...type.permission_templates, ...template.permission_templates].flatMap(
    ({ permits }) => permits,
  );
  const names = permits
    .filter(({ identity_type }) => identity_type === "case_role")
    .map(({ identity }) => identity);
  // The set keeps one role per identity: permits for lead, clerk and lead again give two roles.
  return [...new Set(names)].map((name) => ({ id: name, name, members: [] }));
}

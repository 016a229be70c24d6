/*
 * Defines two workspace types with their templates and creates three workspaces from them in a
 * common folder. The types are both the stored records and the source of the definitions in the
 * library, and the workspaces refer to their templates by position. Nothing is written if the
 * subscription already has types.
 */
import type { Store } from "#sandbox/kernel";
import { attribute, Subscriptions } from "#sandbox/services/cms";
import {
  type CaseNode,
  createWorkspace,
  defineTemplate,
  defineType,
  type Template,
  typesIn,
  type WorkspaceType,
} from "#sandbox/services/workspaces";
import { mainSubscription } from "#sandbox/tenant";
import { ContentWriter } from "./content-writer.ts";

const permits = [
  { identity: "handler", identity_type: "case_role", permissions: ["browse", "read_content", "write"] },
  { identity: "reader", identity_type: "case_role", permissions: ["browse", "read_content"] },
];

/**
 * The order matters: writeWorkspaces takes the first type as the damage type and the second as the
 * audit, and picks templates by index.
 */
const types: WorkspaceType[] = [
  {
    name: "major_damage",
    display_name: "Major damage",
    description: "Claims with several experts and a steering group",
    attributes: [
      attribute("claim_number", "string", { required: true, size: 20 }),
      attribute("expected_cost", "currency", { currency_code: "EUR", precision: 12, scale: 2 }),
      attribute("experts", "string", { repeating: true }),
    ],
    permission_templates: [{ name: "nw_default", permits }],
    workspace_type_locations: [],
    templates: [
      template("building", "Building", ["Correspondence", "Expert opinions", "Payments"]),
      template("fleet", "Vehicle fleet", ["Vehicles", "Workshops", "Payments"]),
    ],
  },
  {
    name: "audit",
    display_name: "Audit",
    description: null,
    attributes: [attribute("period", "string")],
    permission_templates: [],
    workspace_type_locations: [],
    templates: [template("yearly", "Yearly audit", ["Requests", "Answers", "Report"])],
  },
];

export function writeWorkspaces(store: Store): void {
  const { id: contractId } = mainSubscription;
  // Makes a second run harmless: without it, the types would be defined and the workspaces created
  // again.
  if (typesIn(store, contractId).size) return;
  const subscription = Subscriptions.in(store).of({ contractId });
  const caller = { userId: "i.duarte" };
  // Types and templates come before the workspaces, which are created from them.
  for (const type of types) {
    typesIn(store, contractId).put(type.name, type);
    defineType(subscription, caller, type);
    for (const one of type.templates) defineTemplate(subscription, caller, type, one);
  }
  const writer = new ContentWriter(subscription, new Date(), types.length);
  const folder = writer.folder("Workspaces", writer.root, { at: writer.time(90), by: "i.duarte" });
  const [damage, audit] = types as [WorkspaceType, WorkspaceType];
  // The first four characters of the day go into the number, and the second claim swaps 7001 for
  // 7002 at its end.
  const claim = `WOH-${writer.day(40).slice(0, 4)}-07001`;
  // The number after the type is the template's position: for the damage type, 0 is the building
  // and 1 the fleet.
  for (const [type, at, name, properties] of [
    [
      damage,
      0,
      "Warehouse fire Seehafen",
      { claim_number: claim, expected_cost: 1_850_000, experts: ["h.solberg"] },
    ],
    [
      damage,
      1,
      "Hail, Nordring taxi fleet",
      { claim_number: claim.replace("7001", "7002"), expected_cost: 240_000 },
    ],
    [audit, 0, `Audit ${writer.day(200).slice(0, 4)}`, { period: "January to December" }],
  ] as const) {
    const details = { name, rootName: name, parentFolderId: folder.id, properties };
    createWorkspace(subscription, caller, type, type.templates[at] as Template, details);
  }
}

/**
 * Has to stay a function declaration, since the types above call it while the module loads. The
 * folders become direct children of the root node, in the given order and without children of
 * their own.
 */
function template(name: string, displayName: string, folders: string[]): Template {
  const nodes: CaseNode[] = folders.map((folder) => ({ name: folder, child_nodes: [] }));
  return {
    name,
    display_name: displayName,
    display_name_multilingual: { en: displayName },
    description: null,
    permission_templates: [],
    required_traits: [],
    case_model: {
      strictness: "low",
      on_touch_migration_enabled: false,
      unique_case_node_names_enabled: true,
      root_case_node: { name: "root", child_nodes: nodes },
    },
  };
}

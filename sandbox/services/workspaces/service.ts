/*
 * Answers the HTTP routes for workspace types, their templates and the workspaces made from them.
 * Types are stored per contract with their templates inside the record, so adding a template
 * rewrites the whole type. Handlers read and check the body first, then register content types,
 * and save the record last. Making an instance stores nothing in these records: it finds the type
 * and template and hands over to `createWorkspace`. The helpers below the routes look up types,
 * shape answers, cut pages and turn request bodies into records.
 */
import {
  type Answer,
  asFields,
  bodyFields,
  type Call,
  type Fields,
  HttpError,
  malformed,
  optionalList,
  optionalText,
  type Route,
  requireText,
  type ServiceFactory,
  type Store,
} from "#sandbox/kernel";
import { readAttributes, readName, readText, refuseDuplicates, Subscriptions } from "#sandbox/services/cms";
import { createWorkspace } from "./creation.ts";
import { defineTemplate, defineType } from "./definitions.ts";
import {
  type CaseNode,
  type Location,
  type PermissionTemplate,
  systemNames,
  type Template,
  typesIn,
  type WorkspaceType,
} from "./records.ts";

const TYPES = "/vrnk/api/v1/workspace/types";
const TEMPLATES = `${TYPES}/:type/templates`;
const DEFAULT_SIZE = 25;

/** Workspaces: cases with a tree of folders, made from templates. */
export const workspaces: ServiceFactory = (store) => ({
  name: "workspaces",
  routes: routes(store),
});

function routes(store: Store): Route[] {
  const subscriptions = Subscriptions.in(store);
  // Keyed by name within the caller's contract, so saving a changed copy replaces the record of
  // that name.
  const save = ({ caller }: Call, type: WorkspaceType) =>
    typesIn(store, caller.contractId).put(type.name, type);
  return [
    {
      method: "GET",
      path: TYPES,
      answer: (call) => list(call, [...typesIn(store, call.caller.contractId).values()].map(typeView)),
    },
    {
      method: "POST",
      path: TYPES,
      async answer(call) {
        const given = await bodyFields(call);
        const name = readName(given);
        // The new name joins the existing ones in a single list, so a clash with a stored type
        // shows up as a duplicate.
        refuseDuplicates([
          ...[...typesIn(store, call.caller.contractId).values()].map((type) => type.name),
          name,
        ]);
        const type: WorkspaceType = {
          name,
          display_name: readText(given, "display_name", name),
          description: optionalText(given, "description"),
          attributes: readAttributes(given),
          permission_templates: optionalList(given, "permission_templates") as PermissionTemplate[],
          workspace_type_locations: readLocations(given),
          templates: [],
        };
        // Comes before the save, so a type whose definition throws is not stored.
        defineType(subscriptions.of(call.caller), call.caller, type);
        save(call, type);
        return { status: 201, body: typeView(type) };
      },
    },
    {
      method: "GET",
      path: `${TYPES}/:type`,
      answer: (call) => ({ status: 200, body: typeView(findType(store, call)) }),
    },
    {
      method: "PATCH",
      path: `${TYPES}/:type`,
      async answer(call) {
        const type = findType(store, call);
        // Only the locations are taken from the body; other fields sent along have no effect, and
        // name, attributes and templates stay as they were.
        const changed = { ...type, workspace_type_locations: readLocations(await bodyFields(call)) };
        save(call, changed);
        return { status: 200, body: typeView(changed) };
      },
    },
    {
      method: "GET",
      path: TEMPLATES,
      answer(call) {
        const type = findType(store, call);
        return list(
          call,
          type.templates.map((template) => templateView(type, template)),
        );
      },
    },
    {
      method: "POST",
      path: TEMPLATES,
      async answer(call) {
        const type = findType(store, call);
        const template = readTemplate(await bodyFields(call));
        // Template names need to be unique only within their type, as the list holds just this
        // type's templates and the new one.
        refuseDuplicates([...type.templates, template].map(({ name }) => name));
        defineTemplate(subscriptions.of(call.caller), call.caller, type, template);
        // Stores a copy with the template appended; the record read above is not changed in place.
        save(call, { ...type, templates: [...type.templates, template] });
        return { status: 201, body: templateView(type, template) };
      },
    },
    {
      method: "POST",
      path: `${TEMPLATES}/:template/instances`,
      async answer(call) {
        const type = findType(store, call);
        const template = type.templates.find(({ name }) => name === call.params.template);
        if (!template) throw missing("template", call.params.template);
        const given = await bodyFields(call);
        const name = requireText(given, "name");
        // The root folder takes the workspace's name as its fallback, and missing or null
        // properties count as an empty object. Traits are passed on as sent, and `createWorkspace`
        // omits them when undefined.
        const workspace = createWorkspace(subscriptions.of(call.caller), call.caller, type, template, {
          name,
          rootName: readText(given, "root_name", name),
          parentFolderId: optionalText(given, "parent_folder_id"),
          properties: asFields(given.properties ?? {}, "properties"),
          traits: given.traits,
        });
        return { status: 201, body: { case_id: workspace.id, name } };
      },
    },
  ];
}

/** A type is addressed by its name, or by the system name of its root folders. */
function findType(store: Store, { caller, params }: Call): WorkspaceType {
  // A type named hangar is found by `hangar` or `ws_hangar_root`; the name of its case type,
  // `ws_hangar`, does not match it.
  const type = [...typesIn(store, caller.contractId).values()].find(
    ({ name }) => params.type === name || params.type === systemNames(name).root,
  );
  if (!type) throw missing("workspace type", params.type);
  return type;
}

/**
 * The name defaults to an empty string because a path parameter may be undefined by its type.
 */
function missing(kind: string, name = ""): HttpError {
  return new HttpError(404, `There is no ${kind} ${name}`, { errorCode: "NOT_FOUND" });
}

/**
 * Templates are taken out of the answer here, as they have a route of their own. The top-level
 * `system_name` is that of the case type, while `root_folder_type` carries the one for root
 * folders.
 */
function typeView({ templates, ...type }: WorkspaceType) {
  return { ...type, system_name: systemNames(type.name).case, root_folder_type: rootFolderType(type) };
}

function templateView(type: WorkspaceType, template: Template) {
  return { ...template, root_folder_type: rootFolderType(type) };
}

function rootFolderType({ name, attributes }: Omit<WorkspaceType, "templates">) {
  return { system_name: systemNames(name).root, attributes };
}

function list({ query }: Call, all: unknown[]): Answer {
  // Pages count from 0: page 2 with size 25 gives the entries at 50 to 74. A page past the end
  // gives an empty collection, not an error.
  const [page, size] = [count(query, "page", 0), count(query, "size", DEFAULT_SIZE)];
  return { status: 200, body: { _embedded: { collection: all.slice(page * size, (page + 1) * size) } } };
}

function count(query: URLSearchParams, name: string, missing: number): number {
  const text = query.get(name) ?? String(missing);
  // Digits only, so `-1`, `1.5` and a parameter present but empty are refused; the default applies
  // only when the parameter is absent.
  if (/^\d+$/.test(text)) return Number(text);
  throw malformed(`${name} must be a whole number from 0`);
}

function readLocations(given: Fields): Location[] {
  return optionalList(given, "workspace_type_locations").map((location) => {
    const fields = asFields(location, "A location");
    // Anything but a literal true, including the string "true", counts as false.
    return { id: requireText(fields, "id"), include_subfolders: fields.include_subfolders === true };
  });
}

/** A template without a name derives it from its display name. */
function readTemplate(given: Fields): Template {
  const names = asFields(given.display_name_multilingual ?? {}, "display_name_multilingual") as Record<
    string,
    string
  >;
  // The English entry of the multilingual names serves as fallback for the display name.
  const shown = readText(given, "display_name", names.en ?? "");
  // Each run of characters outside ASCII letters, digits and underscore becomes one underscore:
  // "Large hall" gives `large_hall`, and "Größe" gives `gr_e`.
  const name = readName({ name: given.name ?? shown.toLowerCase().replace(/\W+/g, "_") });
  const model = asFields(given.case_model, "case_model");
  // With no display name at all, the name is shown instead. An `en` entry that was sent wins over
  // the display name, because the given names are spread last.
  return {
    name,
    display_name: shown || name,
    display_name_multilingual: { en: shown || name, ...names },
    description: optionalText(given, "description"),
    permission_templates: optionalList(given, "permission_templates") as PermissionTemplate[],
    required_traits: [],
    case_model: {
      strictness: readText(model, "strictness", "low"),
      on_touch_migration_enabled: model.on_touch_migration_enabled === true,
      unique_case_node_names_enabled: model.unique_case_node_names_enabled === true,
      root_case_node: readNode(model.root_case_node),
    },
  };
}

/**
 * Reads the tree recursively, leaving optional keys out when they are not strings. An empty
 * `object_type` is dropped too: `createWorkspace` falls back to a plain folder with `??`, which
 * would let an empty string through.
 */
function readNode(given: unknown): CaseNode {
  const fields = asFields(given, "A case node");
  return {
    name: readText(fields, "name", ""),
    ...(typeof fields.display_name === "string" && { display_name: fields.display_name }),
    ...(typeof fields.object_type === "string" && fields.object_type && { object_type: fields.object_type }),
    ...(typeof fields.permission_template_name === "string" && {
      permission_template_name: fields.permission_template_name,
    }),
    child_nodes: optionalList(fields, "child_nodes").map(readNode),
  };
}

import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { dataOr, success } from "#base/result";
import { readPages } from "#shell/net";
import { mapPermissions } from "./access.ts";
import {
  attributesOf,
  type DefinitionEntry,
  definitionOf,
  enterDefinition,
  mapTypeName,
} from "./definition-table.ts";
import { copyType, readDefinition, warnOfOmissions, writeDefinition } from "./definitions.ts";
import { create, type Job, newJob, type Run, resolveConflict } from "./job.ts";
import { destinationParent, findExisting, followUp, objectFields, readCopy } from "./objects.ts";
import { caseChildrenPath, pathOf } from "./paths.ts";
import { buildTypeDefinitionPayload, buildWorkspaceTemplatePayload, whenSet } from "./payloads.ts";
import { copyRoles, usesCaseRoles } from "./roles.ts";
import { embedded, requireSuccess, type Side, StepFailure } from "./side.ts";
import type { OrphanLocation } from "./state.ts";

const typesPath = "/vrnk/api/v1/workspace/types";

const typePath = (name: unknown): string => `${typesPath}/${encodeURIComponent(readText(name))}`;

/** The destination addresses a workspace type by the type of its root folders. */
const destinationType = ({ state }: Pick<Run, "state">, name: string): string =>
  mapTypeName(state.typeDefinitions, name, { toDestination: true, byName: true, rootFolderType: true });

/** Copies a case instance as a workspace. The folders that its template makes are completed by their own items. */
export async function copyCase(job: Job, object: JsonRecord): Promise<void> {
  const existing = await findExisting(job, object);
  const isWritten = !existing || resolveConflict(job, existing);
  const type = await workspaceTypeSteps(job);
  if (!isWritten) return;
  const template = await workspaceTemplateSteps(job, type);
  const copy = existing ?? (await createWorkspace(job, object, type, template));
  await followUp(job, object, copy);
  if (usesCaseRoles(type, template)) await copyRoles(job, pathOf(object), pathOf(copy));
}

async function createWorkspace(
  job: Job,
  object: JsonRecord,
  type: DefinitionEntry,
  template: DefinitionEntry,
): Promise<JsonRecord> {
  const failure = `Error: Cannot get the root folder of the case instance ${object.id}`;
  const [listed] = await job.source.list(caseChildrenPath(object.type, object.id), failure);
  if (!listed) throw new StepFailure(failure);
  const root = await job.source.call(pathOf(listed), failure);
  const { properties, traits } = await objectFields(job, root);
  const payload = {
    name: object.name,
    root_name: root.name,
    root_display_name: root.display_name ?? root.name,
    parent_folder_id: destinationParent(job),
    properties,
    traits,
  };
  const templatePath = `${typePath(destinationType(job, type.name))}/templates/${encodeURIComponent(template.destName ?? "")}`;
  job.log("Creating the workspace");
  await create(job, `${templatePath}/instances`, payload, "Error: Cannot create the workspace", "case_id");
  return readCopy(job);
}

/** Sees to it that the destination has the item's workspace type. */
async function workspaceTypeSteps(job: Job): Promise<DefinitionEntry> {
  const { item, state, source, destination } = job;
  const table = state.typeDefinitions;
  const known = definitionOf(table, item.type);
  if (known?.destName) return known;
  const { name } = await readDefinition(job, "type", item.type);
  const failure = `Error: Cannot read the workspace type ${name}`;
  const path = `${typePath(name)}?expandAll=true`;
  const definition = await source.call(path, failure);
  const entry = enterDefinition(table, item.type, definition);
  const rootType = readText(readRecord(definition.root_folder_type).system_name);
  if (!definitionOf(table, rootType)) table.push({ system_name: rootType, name: entry.name });

  const found = await destination.request(path);
  let target =
    found.status === 404 ? await createWorkspaceType(job, definition, entry) : requireSuccess(found, failure);
  // The answer to a creation may hold no more than an id.
  if (!readRecord(target.root_folder_type).system_name) target = await destination.call(path, failure);
  entry.destDefinition = target;
  entry.destName = readText(entry.destDefinition.system_name ?? entry.destDefinition.name);
  return entry;
}

function createWorkspaceType(job: Job, definition: JsonRecord, entry: DefinitionEntry): Promise<JsonRecord> {
  const { state } = job;
  const { mapped, orphans } = mapWorkspaceLocations(job, entry);
  const others = state.wsOrphanLocations.filter(({ worspace_type }) => worspace_type !== entry.name);
  state.wsOrphanLocations = [...others, ...orphans];
  state.wsPermissionTemplates[entry.name] = readList(definition.permission_templates);
  warnOfOmissions(job, definition);
  warnOfRequiredTraits(job, definition);
  return writeDefinition(job, `workspace type ${definition.name}`, typesPath, {
    ...buildTypeDefinitionPayload({ ...definition, attributes: attributesOf(definition) }),
    ...whenSet(definition, "display_name_multilingual", "description_multilingual"),
    permission_templates: permissionTemplates(job, definition),
    workspace_type_locations: mapped,
  });
}

function warnOfRequiredTraits(job: Job, { name, required_traits }: JsonRecord): void {
  if (readList(required_traits).length > 0) job.warn(`The required traits of ${name} are not copied`);
}

const permissionTemplates = (job: Job, { permission_templates }: JsonRecord): JsonRecord[] =>
  readList(permission_templates).map((template) => mapPermissions(job, readRecord(template)));

const locationsOf = ({ workspace_type_locations }: JsonRecord) =>
  readList(workspace_type_locations)
    .map(readRecord)
    .map(({ id, include_subfolders }) => ({
      id: readText(id),
      include_subfolders: include_subfolders === true,
    }));

/** The locations whose folders have a copy, and those that must wait for one. */
function mapWorkspaceLocations({ items }: Job, definition: DefinitionEntry) {
  const mapped: JsonRecord[] = [];
  const orphans: OrphanLocation[] = [];
  for (const location of locationsOf(definition)) {
    const id = items.destinationId(location.id);
    if (id) mapped.push({ ...location, id });
    else orphans.push({ ...location, worspace_type: definition.name });
  }
  return { mapped, orphans };
}

const pageSize = 1000;

/** The service neither counts its templates nor links its pages. */
async function findTemplate(
  side: Side,
  path: string,
  name: unknown,
  failure: string,
): Promise<JsonRecord | undefined> {
  const templates = await readPages(async (page) => {
    const list = `${path}/templates?page=${page}&size=${pageSize}&expandAll=true`;
    const rows = embedded(await side.call(list, failure));
    return success({ rows });
  });
  return dataOr(templates, []).find((template) => template.name === name);
}

/** Sees to it that the destination has the item's template, and the types of its nodes. */
async function workspaceTemplateSteps(job: Job, type: DefinitionEntry): Promise<DefinitionEntry> {
  const { item, state, source, destination } = job;
  const systemName = item.caseInstance?.type ?? "";
  const known = definitionOf(state.typeDefinitions, systemName);
  if (known?.destName) return known;
  const { name } = await readDefinition(job, "type", systemName);
  const failure = `Error: Cannot read the workspace template ${name}`;
  const sourceType = typePath(readRecord(type.root_folder_type).system_name);
  const definition = await findTemplate(source, sourceType, name, failure);
  if (!definition) throw new StepFailure(failure);

  const path = typePath(destinationType(job, type.name));
  const find = () => findTemplate(destination, path, name, failure);
  let target = await find();
  if (!target) {
    warnOfRequiredTraits(job, definition);
    const model = readRecord(definition.case_model);
    const root = readRecord(model.root_case_node);
    const root_case_node = { ...root, child_nodes: await caseNodeTypeReads(job, root.child_nodes) };
    const written = await writeDefinition(
      job,
      `workspace template ${name}`,
      `${path}/templates?publish=true`,
      {
        name,
        ...buildWorkspaceTemplatePayload({ ...definition, case_model: { ...model, root_case_node } }),
        permission_templates: permissionTemplates(job, definition),
      },
    );
    target = written.name ? written : ((await find()) ?? written);
  }
  const entry = enterDefinition(state.typeDefinitions, systemName, {
    ...definition,
    workspaceTypeName: type.name,
  });
  return Object.assign(entry, { destName: readText(target.name), destDefinition: target });
}

/** Copies the types of case nodes, depth first, and returns the nodes with the destination's type names. */
async function caseNodeTypeReads(job: Job, nodes: unknown): Promise<JsonRecord[]> {
  const mapped: JsonRecord[] = [];
  for (const node of readList(nodes).map(readRecord)) {
    const type = readText(node.object_type);
    mapped.push({
      ...node,
      ...(type && { object_type: await copyType(job, type) }),
      child_nodes: await caseNodeTypeReads(job, node.child_nodes),
    });
  }
  return mapped;
}

/**
 * Adds the waiting locations whose folders have a copy by now to their workspace types. One that the destination refuses
 * keeps waiting, and is tried again at the end.
 */
export async function resolveOrphanLocations({ state, items, destination, cache }: Run): Promise<void> {
  for (const orphan of state.wsOrphanLocations) {
    const { worspace_type: name, include_subfolders } = orphan;
    const id = items.destinationId(orphan.id);
    const isCreated = state.typeDefinitions.some((entry) => entry.name === name && "destName" in entry);
    if (!id || !isCreated || cache.refusedLocations.has(orphan)) continue;
    const type = destinationType({ state }, name);
    const call = async (verb: "read" | "patch", body?: JsonRecord) => {
      const result = await destination.request(typePath(type), {
        method: body ? "patch" : "get",
        body,
        mayBeEmpty: body !== undefined,
      });
      if (result.error) {
        const message = `While resolving orphans, Cannot ${verb} the workspace type (source: ${name}, destination: ${type})`;
        console.log(message);
        state.envConfigRead.currentStatusCallback?.({ message, isError: true });
      }
      if (result.error && !result.isUnreachable && result.status >= 400) {
        cache.refusedLocations.add(orphan);
        return null;
      }
      return requireSuccess(result, "Cannot update workspace definition with new FolderId");
    };
    const definition = await call("read");
    if (!definition) continue;
    const present = locationsOf(definition).filter((location) => location.id !== id);
    const workspace_type_locations = [{ id, include_subfolders }, ...present];
    console.log(`Pathching the workspace type ${type}`, workspace_type_locations);
    if (await call("patch", { workspace_type_locations }))
      state.wsOrphanLocations = state.wsOrphanLocations.filter((other) => other !== orphan);
  }
}

/** At the end of a walk, each type's first workspace tells of the locations that the type still lacks. */
export async function finishOrphanLocations(run: Run): Promise<void> {
  const { state, items, cache } = run;
  cache.refusedLocations.clear();
  await resolveOrphanLocations(run);
  const unseen = new Set(state.typeDefinitions.map(({ name }) => name));
  for (const item of state.objectsArray.filter(({ category, newId }) => category === "case" && newId)) {
    const name = definitionOf(state.typeDefinitions, item.type)?.name ?? "";
    if (!unseen.delete(name)) continue;
    const job = newJob(run, item);
    const missing = state.wsOrphanLocations.filter(({ worspace_type }) => worspace_type === name);
    const isCopied = ({ id }: OrphanLocation) => Boolean(items.destinationId(id));
    const texts = [
      [
        missing.some((location) => !isCopied(location)),
        `The workspace type ${name} lacks the locations whose folders are not copied`,
      ],
      [
        missing.some(isCopied),
        `The workspace type ${name} lacks locations, since the destination refuses to change it`,
      ],
    ] as const;
    for (const [isTrue, text] of texts) {
      if (isTrue) job.warn(text);
      else job.withdraw(text);
    }
  }
}

import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import {
  attributesOf,
  definitionOf,
  enterDefinition,
  mapPropertiesToDestination,
  mapTypeName,
  sameRecords,
} from "./definition-table.ts";
import type { Job } from "./job.ts";
import { namedPath } from "./paths.ts";
import { buildTypeDefinitionPayload, whenSet } from "./payloads.ts";
import { StepFailure } from "./side.ts";

type Kind = "type" | "trait";

/** Types and traits share the table, and may share a system name. */
const tableKey = (kind: Kind, systemName: string): string =>
  kind === "trait" ? `trait:${systemName}` : systemName;

/** The base types of the categories, which every subscription has. All others are looked for by their names. */
const baseTypes = new Set(["cms_any", "cms_file", "cms_folder", "cms_object", "cms_relation", "cms_case"]);

/** Sees to it that the destination has a type, with all that it refers to. Returns its system name there. */
export const copyType = (job: Job, systemName: string): Promise<string> =>
  copyDefinition(job, "type", systemName);

/** Does the same for the definitions of an object's traits. Returns how many of them were new to the run. */
export async function traitDefinitionSteps(job: Job, object: JsonRecord): Promise<number> {
  const unknown = Object.keys(readRecord(object.traits)).filter(
    (name) => !definitionOf(job.state.typeDefinitions, tableKey("trait", name))?.destName,
  );
  for (const name of unknown) await copyDefinition(job, "trait", name);
  return unknown.length;
}

/** An object's traits under the destination's names, as far as these are known. */
export function mapTraits(
  { state: { typeDefinitions } }: Job,
  object: JsonRecord,
): Record<string, JsonRecord> {
  const traits = Object.entries(readRecord(object.traits)).map(([name, instances]) => {
    const key = tableKey("trait", name);
    const mapped = Object.entries(readRecord(instances)).map(([instance, values]) => [
      instance,
      mapPropertiesToDestination(readRecord(values), key, typeDefinitions),
    ]);
    return [definitionOf(typeDefinitions, key)?.destName ?? name, Object.fromEntries(mapped)];
  });
  return Object.fromEntries(traits);
}

export function readDefinition(job: Job, kind: Kind, systemName: string): Promise<JsonRecord> {
  job.log(`Reading the ${kind} definition ${systemName}`);
  return job.source.call(
    `/cms/${kind}-definitions/${encodeURIComponent(systemName)}?expandAll=true`,
    `Error: Cannot read the ${kind} definition ${systemName}`,
  );
}

/** Creates a definition, such as "type definition claim", if the options allow it. */
export function writeDefinition(
  job: Job,
  what: string,
  path: string,
  payload: JsonRecord,
): Promise<JsonRecord> {
  requireNewDefinitions(job, what);
  job.log(`Creating the ${what}`);
  return job.destination.post(path, payload, `Error: Cannot create the ${what}`);
}

function requireNewDefinitions({ options }: Job, what: string): void {
  if (!options.createNewDefinitions)
    throw new StepFailure(`Error: The destination lacks the ${what}, and creating definitions is turned off`);
}

/** Tells of what a new definition is created without. */
export function warnOfOmissions(job: Job, definition: JsonRecord): void {
  if (definition.acl_id) job.warn(`The ACL of the definition ${definition.name} is not copied`);
  for (const { name, validators } of attributesOf(definition)) {
    if (readList(validators).length === 0) continue;
    const text = `The type definition ${definition.name} has validators for attribute: ${name}. They will need to be manually added to the new type.`;
    console.log(text);
    job.warn(text);
  }
}

async function copyDefinition(job: Job, kind: Kind, systemName: string): Promise<string> {
  if (kind === "type" && baseTypes.has(systemName)) return systemName;
  const table = job.state.typeDefinitions;
  const key = tableKey(kind, systemName);
  if (!definitionOf(table, key)?.destName) {
    const source = await readDefinition(job, kind, systemName);
    const parentName = readText(source.parent);
    if (parentName) await copyType(job, parentName);
    let target = await findDefinition(job, kind, source);
    if (!target) {
      const created = await createDefinition(job, kind, source);
      // The answer may hold no more than an id, which needn't be the system name.
      target = created.system_name ? created : ((await findDefinition(job, kind, source)) ?? created);
    }
    // Properties are mapped through the inherited attributes too.
    const parent = definitionOf(table, parentName);
    const inherit = (own: JsonRecord, from?: JsonRecord) => ({
      ...own,
      attributes: [...attributesOf(own), ...attributesOf(from)],
    });
    const entry = enterDefinition(table, key, inherit(source, parent));
    entry.destDefinition = inherit(target, parent?.destDefinition);
    entry.destName = readText(target.system_name ?? target.id);
  }
  return mapTypeName(table, key, { toDestination: true });
}

/** Namespace and name identify a definition; its system name depends on the namespace's prefix. */
async function findDefinition(job: Job, kind: Kind, source: JsonRecord): Promise<JsonRecord | undefined> {
  const namesakes = await job.destination.list(
    `${namedPath(`/cms/${kind}-definitions`, source.name)}&expandAll=true`,
    `Error: Cannot look for the ${kind} definition ${source.name} in the destination`,
  );
  const found = namesakes.find(
    ({ namespace, category }) => namespace === source.namespace && category === source.category,
  );
  const [wanted, present] = [source, found].map((one) => buildTypeDefinitionPayload(one).attributes);
  if (found && !sameRecords(wanted, present))
    job.warn(`The ${kind} definition ${source.name} has other attributes in the destination`);
  return found;
}

async function createDefinition(job: Job, kind: Kind, source: JsonRecord): Promise<JsonRecord> {
  const what = `${kind} definition ${source.name}`;
  requireNewDefinitions(job, what);
  await copyNamespace(job, readText(source.namespace));
  warnOfOmissions(job, source);
  const payload = buildTypeDefinitionPayload(source);
  if (kind === "trait") {
    const { active, include_on_copy, include_on_version } = source;
    const settings = { active, include_on_copy, include_on_version };
    return writeDefinition(job, what, "/cms/trait-definitions", { ...payload, ...settings });
  }
  const path = `/cms/type-definitions/${encodeURIComponent(readText(source.category))}`;
  return writeDefinition(job, what, path, { ...payload, ...(await typeReferences(job, source)) });
}

/** The parent, the required traits and the ends of a relation type, under the destination's names. */
async function typeReferences(job: Job, source: JsonRecord): Promise<JsonRecord> {
  const references = whenSet(source, ...Object.keys(source).filter((key) => key.startsWith("rel_")));
  for (const key of ["parent", "rel_source_type", "rel_target_type"])
    if (source[key]) references[key] = await copyType(job, readText(source[key]));
  const required_traits = [];
  for (const { instance_name, display_name, trait_name } of readList(source.required_traits).map(
    readRecord,
  )) {
    const copied = await copyDefinition(job, "trait", readText(trait_name));
    required_traits.push({ instance_name, display_name, trait_name: copied });
  }
  return { ...references, ...(required_traits.length > 0 && { required_traits }) };
}

async function copyNamespace(job: Job, name: string): Promise<void> {
  const path = namedPath("/cms/namespaces", name);
  const failure = `Error: Cannot read the namespace ${name}`;
  if ((await job.destination.list(path, failure)).length > 0) return;
  const [source] = await job.source.list(path, failure);
  if (!source) throw new StepFailure(failure);
  const payload = whenSet(source, "name", "display_name", "prefix", "description");
  await writeDefinition(job, `namespace ${name}`, "/cms/namespaces", payload);
}

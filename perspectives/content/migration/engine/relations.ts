import { type JsonRecord, readText } from "#base/json";
import { cmsCondition } from "#content/cms";
import { copyAcl } from "./access.ts";
import { copyType } from "./definitions.ts";
import { type Job, resolveConflict, tryAccessStep } from "./job.ts";
import { buildPatch, createObject, patchObject, readCopy } from "./objects.ts";
import { firstPage, pathOf, typePath } from "./paths.ts";
import { embedded, StepFailure } from "./side.ts";

interface Ends {
  source: string;
  target: string;
}

const leftOut = "The relation is left out, since one of its ends is not among the copied objects";

/** Copies a relation whose ends have both been copied. */
export async function copyRelation(job: Job, relation: JsonRecord): Promise<void> {
  const { item, items } = job;
  const ends = [readText(relation.source), readText(relation.target)];
  const [source, target] = ends.map((id) => items.destinationId(id));
  if (!source || !target) {
    if (ends.every((id) => items.withSourceId(id) || items.destinationId(id)))
      throw new StepFailure("Error: An end of the relation was not copied");
    job.update({ skipped: true });
    return job.warn(leftOut);
  }
  job.withdraw(leftOut);
  const existing = item.newId ? await readCopy(job) : await checkRelation(job, relation, { source, target });
  if (existing && !resolveConflict(job, existing, "relation")) return;
  if (existing && !item.owned) job.update({ skipped: true });
  const copy = existing ?? (await createObject(job, relation, { source, target }));
  const { owner, ...changes } = await buildPatch(job, relation, copy);
  await patchRelation(job, copy, changes);
  if (owner) await patchObject(job, copy, { owner }, "source latest data");
  await tryAccessStep(job, () => copyAcl(job, relation, copy));
}

/** The destination's relation of the same type between the same objects. */
async function checkRelation(job: Job, relation: JsonRecord, ends: Ends): Promise<JsonRecord | undefined> {
  const type = await copyType(job, readText(relation.type));
  const filter = Object.entries(ends).map(([end, id]) => cmsCondition(end, "eq", id));
  const url = job.destination.url(
    `${typePath("relation", type)}?${firstPage}&filter=${filter.join(" and ")}`,
  );
  job.log("Checking if it exists");
  const result = await job.destination.request(url);
  if (result.error) {
    const text = `Cannot get the relation objects, return status: ${result.status}, url: ${url}`;
    // After an unanswered attempt, creating it unchecked could make it twice.
    if (job.item.owned) throw new StepFailure(`Error: ${text}`, result);
    job.warn(text);
  }
  return embedded(result.data).find(
    (other) =>
      other.type === type &&
      other.source === ends.source &&
      other.target === ends.target &&
      !job.items.isClaimed(readText(other.id)),
  );
}

async function patchRelation(job: Job, copy: JsonRecord, body: JsonRecord): Promise<void> {
  if (Object.keys(body).length === 0) return job.log("No patch needed");
  const url = job.destination.url(pathOf(copy));
  job.log("Patching existing relation");
  const failure = (status: number) =>
    `Error: Cannot patch the existing relation, return status: ${status}, url: ${url}`;
  await job.destination.call(url, failure, { method: "patch", body, mayBeEmpty: true });
  job.update({ updated: true });
}

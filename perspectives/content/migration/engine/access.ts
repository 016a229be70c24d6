import { isSameJson, type JsonRecord, readList, readText } from "#base/json";
import { cmsCondition } from "#content/cms";
import { sameRecords } from "./definition-table.ts";
import { type Job, tryStep } from "./job.ts";
import { firstPage, namedPath, pathOf } from "./paths.ts";
import { buildHoldPayload, buildPermissionTemplatePayload, buildRetentionPolicyPayload } from "./payloads.ts";
import { embedded } from "./side.ts";

/** A permission template or ACL for the destination. Group names take their prefix from the tenant. */
export function mapPermissions(job: Job, template: JsonRecord): JsonRecord {
  const { envConfigRead, envConfigWrite } = job.state;
  const payload = buildPermissionTemplatePayload(template, envConfigRead.tenantId, envConfigWrite.tenantId);
  if (readList(payload.permits).length < readList(template.permits).length)
    job.warn(`Permits of ${template.name} that name no user, group or role are left out`);
  return payload;
}

/** Gives the copy an ACL with the name and the permits of the source's. */
export async function copyAcl(job: Job, object: JsonRecord, copy: JsonRecord): Promise<void> {
  const sourceId = readText(object.acl_id);
  if (!sourceId) return;
  const id = job.state.aclItems.find((acl) => acl.id === sourceId)?.newId ?? (await writeAcl(job, sourceId));
  if (id === copy.acl_id) return;
  job.log("Assigning the ACL");
  await job.destination.call(`${pathOf(copy)}/acl`, "Error: Cannot assign the ACL", {
    method: "put",
    body: { id },
    mayBeEmpty: true,
  });
  job.update({ updated: true });
}

/** A run that was broken off may have left an object behind to which more people have access than to its source. */
export async function warnOfMissingAcl(job: Job, object: JsonRecord, skipped: JsonRecord): Promise<void> {
  if (!object.acl_id || skipped.acl_id) return;
  // Rows of lists may lack it.
  const { acl_id } = await job.destination.call(pathOf(skipped), "Error: Cannot read the object's ACL");
  if (!acl_id) job.warn("The object exists in the destination, but without its ACL");
}

async function writeAcl(job: Job, id: string): Promise<string> {
  const { source, destination, state } = job;
  const path = "/cms/permissions";
  const acl = await source.call(`${path}/${encodeURIComponent(id)}`, `Error: Cannot read the ACL ${id}`);
  const payload = mapPermissions(job, acl);
  const name = readText(payload.name);
  const failure = `Error: Cannot create the ACL ${name}`;
  // A namesake with other permits would change who has access.
  const existing = (await destination.list(namedPath(path, name), failure)).find((other) =>
    sameRecords(buildPermissionTemplatePayload(other, "", "").permits, payload.permits),
  );
  const newId = readText((existing ?? (await destination.post(path, payload, failure))).id);
  state.aclItems.push({ id, name, newId });
  return newId;
}

/** The differences between retention policies and holds. */
const ruleKinds = [
  {
    what: "retention policy",
    attached: "policies",
    list: "retention-policies",
    idKey: "retentionPolicyId",
    build: buildRetentionPolicyPayload,
  },
  { what: "hold", attached: "holds", list: "holds", idKey: "holdId", build: buildHoldPayload },
];

/** Puts the copy under the policies and holds of the source. They are matched by title, or created. */
export async function copyRetention(job: Job, object: JsonRecord, copy: JsonRecord): Promise<void> {
  const { source, destination } = job;
  if (!(await readRetainedIds(job)).has(readText(object.id))) return;
  for (const { what, attached, list, idKey, build } of ruleKinds) {
    const failure = `Error: Cannot copy the ${attached}`;
    const rules = await source.list(`${pathOf(object)}/${attached}?${firstPage}`, failure);
    const present =
      rules.length > 0 ? await destination.list(`${pathOf(copy)}/${attached}?${firstPage}`, failure) : [];
    const copyRule = async (rule: JsonRecord) => {
      job.log(`Adding the ${what} ${rule.title}`);
      const path = `/retention/v4/${list}`;
      const filter = cmsCondition("title", "eq", readText(rule.title));
      const find = async () => embedded(await destination.call(`${path}?filter=${filter}`, failure), list)[0];
      const existing = await find();
      if (!existing && (rule.suspendDate || rule.disabledDate))
        job.warn(`The ${what} ${rule.title} is copied without its dates of suspension and disabling`);
      if (existing && !isSameJson(build(existing), build(rule)))
        job.warn(`The ${what} ${rule.title} has other settings in the destination`);
      if (rule.approved_state === "approved")
        job.warn(`The approval of the ${what} ${rule.title} is not copied`);
      const create = async () => {
        const created = await destination.send(path, build(rule), failure);
        return created[idKey] ? created : find();
      };
      const id = (existing ?? (await create()))?.[idKey];
      await destination.send(`${pathOf(copy)}/${attached}`, { id }, failure);
      job.update({ updated: true });
    };
    for (const rule of rules.filter(({ title }) => !present.some((other) => other.title === title)))
      await tryStep(job, () => copyRule(rule));
  }
}

/** One listing for the run saves two calls for each object. */
async function readRetainedIds(job: Job): Promise<Set<string>> {
  const { source, cache } = job;
  if (!cache.retainedIds) {
    const failure = "Error: Cannot list the retained objects, so no copy gets retention policies and holds";
    const retained = await tryStep(job, () => source.list(`/cms/retention?${firstPage}`, failure));
    cache.retainedIds = new Set(retained?.map(({ item_id }) => readText(item_id)));
  }
  return cache.retainedIds;
}

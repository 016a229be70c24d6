import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { type Job, tryAccessStep } from "./job.ts";
import { embedded, StepFailure } from "./side.ts";

const rolesKey = "urn:jxo:roles";

/** Whether a permission template of the workspace type or of its template names a case role. */
export const usesCaseRoles = (typeDefinition: JsonRecord, templateDefinition: JsonRecord): boolean =>
  [typeDefinition, templateDefinition]
    .flatMap(({ permission_templates }) => readList(permission_templates))
    .flatMap((template) => readList(readRecord(template).permits))
    .some((permit) => readRecord(permit).identity_type === "case_role");

/** Adds the members of a workspace's roles to the roles of the same names in its copy. */
export async function copyRoles(job: Job, sourcePath: string, copyPath: string): Promise<void> {
  const roles = await tryAccessStep(job, () => readSourceRoles(job, job.source.url(`${sourcePath}/roles`)));
  if (!roles) return;
  const url = job.destination.url(`${copyPath}/roles`);
  const targets = await tryAccessStep(job, () => readDestinationRoles(job, url));
  if (!targets || job.options.simulateOnly) return;
  for (const role of roles) {
    const target = targets.find(({ name }) => name === role.name);
    await tryAccessStep(job, () => addRoleMembers(job, url, role, target));
  }
}

async function readSourceRoles(job: Job, url: string): Promise<JsonRecord[]> {
  job.log("Reading the source workspace roles");
  const answer = await job.source.call(url, `Error: Cannot read workspace roles from ${url}`);
  if (!readRecord(answer._embedded)[rolesKey]) throw new StepFailure("Error: No roles were returned");
  return embedded(answer, rolesKey);
}

async function readDestinationRoles(job: Job, url: string): Promise<JsonRecord[]> {
  job.log("Reading the destination workspace roles");
  return embedded(
    await job.destination.call(url, `Error: Cannot read workspace roles from ${url}`),
    rolesKey,
  );
}

async function addRoleMembers(
  job: Job,
  rolesUrl: string,
  role: JsonRecord,
  target?: JsonRecord,
): Promise<void> {
  const present = membersOf(target);
  const missing = membersOf(role).filter(
    (member) =>
      !present.some(
        (other) => other.identity === member.identity && other.identity_type === member.identity_type,
      ),
  );
  if (missing.length === 0) return;
  if (!target) throw new StepFailure(`Error: The destination workspace has no role ${role.name}`);
  const url = `${rolesUrl}/${encodeURIComponent(readText(target.id))}/members`;
  job.log("Adding members to the destination workspace roles");
  const failure = `Error: Cannot add member to the destination role: ${url}`;
  await job.destination.send(url, missing, failure);
}

const membersOf = (role?: JsonRecord) =>
  readList(role?.members)
    .map(readRecord)
    .map(({ identity, identity_type }) => ({ identity, identity_type }));

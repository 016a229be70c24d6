import { getFailedAsyncJobs, type ServiceFamily } from "#perspectives/process/services";

/**
 * What an instance has failed at, to stand behind its name. It can fail at the steps that follow a start or a task, and then
 * waits there without a task for anybody.
 */
export async function findFailure(family: ServiceFamily, instanceId: string): Promise<string | undefined> {
  const jobs = await getFailedAsyncJobs(family, instanceId);
  const failed = jobs.ok ? jobs.data[0] : undefined;
  return failed && `has failed at ${failed.elementName || failed.elementId}: ${failed.exceptionMessage}`;
}

import { type Result, success } from "#base/result";
import { createFoundInstances, findInstances } from "#perspectives/process/instances";
import {
  getInstance,
  type ProcessInstance,
  type ServiceFamily,
  type Task,
} from "#perspectives/process/services";

export const useTaskInstances = createFoundInstances();

export const loadTaskInstances = (family: ServiceFamily, tasks: readonly Task[]): Promise<void> =>
  findInstances(useTaskInstances, family.instances, tasks);

/** The instance of one task, which lists show as well from then on. The caller reports a failure. */
export async function readTaskInstance(
  family: ServiceFamily,
  id: string,
  signal: AbortSignal,
): Promise<Result<ProcessInstance>> {
  const known = useTaskInstances.getState()[id];
  if (known) return success(known);
  const answer = await getInstance(family, id, signal);
  if (answer.ok) useTaskInstances.setState({ [id]: answer.data });
  return answer;
}

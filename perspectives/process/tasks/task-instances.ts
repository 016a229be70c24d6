import { create } from "zustand";
import { type Result, success } from "#base/result";
import { readRows } from "#content/workflow";
import {
  getInstance,
  type ProcessInstance,
  readInstance,
  type ServiceFamily,
  type Task,
} from "#perspectives/process/services";
import { expectJson, request, serviceRequest } from "#shell/net";

/** The instances that tasks belong to, by their ids; null where none was found. A task tells only the id. */
export const useTaskInstances = create<Record<string, ProcessInstance | null>>(() => ({}));

/** What a service sends at once. */
const pageSize = 1000;

/** Of very many instances, only the latest are looked through. */
const mostPages = 5;

/** Reads the instances of a page of tasks, mostly in one request, and in none if all are known. */
export async function loadTaskInstances(family: ServiceFamily, tasks: readonly Task[]): Promise<void> {
  const { path, listName } = family.instances;
  const findUnknown = () => {
    const known = useTaskInstances.getState();
    return tasks.map(({ instanceId }) => instanceId).filter((id) => id !== "" && !(id in known));
  };
  let hasMore = true;
  for (let page = 0; page < mostPages && hasMore && findUnknown().length > 0; page++) {
    const answer = await request(
      serviceRequest("get", `${path}?offset=${page * pageSize}&count=${pageSize}&sort=startTime&order=desc`),
      expectJson((body) => readRows(body, listName, readInstance)),
      { quiet: true },
    );
    if (!answer.ok) return;
    useTaskInstances.setState(Object.fromEntries(answer.data.map((instance) => [instance.id, instance])));
    hasMore = answer.data.length === pageSize;
  }
  useTaskInstances.setState(Object.fromEntries(findUnknown().map((id) => [id, null])));
}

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

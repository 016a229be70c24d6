import { create } from "zustand";
import { readRows } from "#content/workflow";
import { readInstance, type ServiceFamily, type Task } from "#perspectives/process/services";
import { expectJson, request, serviceRequest } from "#shell/net";

/** Names of running instances by their ids. A task tells only the id. */
export const useInstanceNames = create<Record<string, string>>(() => ({}));

/**
 * Reads the names for a page of tasks in one request, unless all are known. Of very many instances, only the latest are
 * looked through; the others keep the name "".
 */
export async function loadInstanceNames(family: ServiceFamily, tasks: readonly Task[]): Promise<void> {
  const known = useInstanceNames.getState();
  const unknown = tasks.map(({ instanceId }) => instanceId).filter((id) => id !== "" && !(id in known));
  if (unknown.length === 0) return;
  const { path, listName } = family.instances;
  const answer = await request(
    serviceRequest("get", `${path}?offset=0&count=1000&sort=startTime&order=desc`),
    expectJson((body) => readRows(body, listName, readInstance)),
    { quiet: true },
  );
  if (!answer.ok) return;
  useInstanceNames.setState({
    ...Object.fromEntries(unknown.map((id) => [id, ""])),
    ...Object.fromEntries(answer.data.map(({ id, name }) => [id, name])),
  });
}

import { create, type StoreApi, type UseBoundStore } from "zustand";
import { readRows } from "#content/workflow";
import { type ProcessInstance, readInstance } from "#perspectives/process/services";
import { expectJson, request, serviceRequest } from "#shell/net";

/** The instances that the rows of other lists belong to, by their ids; null where none was found. */
export type FoundInstances = UseBoundStore<StoreApi<Record<string, ProcessInstance | null>>>;

export const createFoundInstances = (): FoundInstances => create(() => ({}));

/** What a service sends at once. */
const pageSize = 1000;

/** Of very many instances, only the latest are looked through. */
const mostPages = 5;

/** Reads the instances of a page of rows, which tell only their ids: mostly in one request, and in none if all are known. */
export async function findInstances(
  found: FoundInstances,
  { path, listName }: { path: string; listName: string },
  rows: readonly { instanceId: string }[],
): Promise<void> {
  const findUnknown = () => {
    const known = found.getState();
    return rows.map(({ instanceId }) => instanceId).filter((id) => id !== "" && !(id in known));
  };
  let hasMore = true;
  for (let page = 0; page < mostPages && hasMore && findUnknown().length > 0; page++) {
    const answer = await request(
      serviceRequest("get", `${path}?offset=${page * pageSize}&count=${pageSize}&sort=startTime&order=desc`),
      expectJson((body) => readRows(body, listName, readInstance)),
      { quiet: true },
    );
    if (!answer.ok) return;
    found.setState(Object.fromEntries(answer.data.map((instance) => [instance.id, instance])));
    hasMore = answer.data.length === pageSize;
  }
  found.setState(Object.fromEntries(findUnknown().map((id) => [id, null])));
}

export const nameOfInstance = ({ name, definitionName, id }: ProcessInstance): string =>
  name || definitionName || id;

/** A cell with the name of a row's instance. */
export function InstanceName({ found: useFound, id }: { found: FoundInstances; id: string }) {
  return useFound(({ [id]: instance }) => (instance ? nameOfInstance(instance) : ""));
}

import { type JsonRecord, readRecord, readText } from "#base/json";
import { mapResult, type Result } from "#base/result";
import { expectRows } from "#content/workflow";
import {
  findModel,
  importTarget,
  type ModelSource,
  type ModelVersion,
  nameVersion,
  type Replaced,
  readLatestModels,
} from "#perspectives/process/models";
import { notify } from "#shell/context";
import {
  createOnce,
  expectConfirmation,
  expectJson,
  expectStatus,
  loadList,
  removeOnce,
  request,
  serviceRequest,
} from "#shell/net";
import { nameFilter } from "#shell/widgets";

/*
 * Business models are the workflow definitions of the definition store: saved first, and runnable once published.
 * Failures are shown in the notification bar, unless a function says otherwise.
 */

export const businessSource: ModelSource = {
  path: "/workflow/v1/definition/workflow-definitions",
  listName: "workflow-definitions",
  filters: { name: nameFilter("name") },
};

const { path, listName } = businessSource;
const { deploymentSpace } = importTarget;

export interface Flow {
  name: string;
  category: string;
  definition: JsonRecord;
}

/** A definition under the name and category that it has for itself. */
export function flowOf(definition: JsonRecord, fallbackName = ""): Flow {
  const { name, category } = readRecord(definition.properties);
  return { name: readText(name) || fallbackName, category: readText(category), definition };
}

const keyOf = ({ definition }: Flow): string => readText(readRecord(definition.properties).process_id);

/** Flows with the same identity become versions of one definition. */
export const identityOf = (flow: Flow): string => keyOf(flow) || flow.name;

/** The stored definition that a flow would become the next version of, if there is one. The caller reports a failure. */
export async function findReplaced(flow: Flow): Promise<Result<Replaced[]>> {
  const { name } = flow;
  const key = keyOf(flow);
  const query = key ? `&key=${encodeURIComponent(key)}` : `&name=${encodeURIComponent(name)}`;
  const found = await readLatestModels(businessSource, query, { quiet: true });
  return mapResult(found, (models) =>
    models
      .filter((model) => (key ? model.key === key : model.name === name))
      .map((model) => ({
        name: model.name,
        text: `The ${key ? `key ${key}` : `name ${name}`} belongs to ${nameVersion(model)}.`,
      })),
  );
}

/** The caller reports a failure. */
export function saveDefinition(
  { name, category, definition }: Flow,
  signal?: AbortSignal,
): Promise<Result<true>> {
  const flow = { deploymentSpace, name, category, triggerType: "MANUAL", modelType: "json", definition };
  return createOnce({
    request: serviceRequest("post", path, { data: { action: "save", flow }, signal, isAction: true }),
    expected: expectConfirmation,
    lookup: {
      load: loadList(
        `${path}?latestVersion=true&offset=0&count=100&name=${encodeURIComponent(name)}`,
        expectRows(listName),
      ),
      madeAt: "createTime",
      madeBy: null,
      sent: { name, category, definition },
      whole: async (row) =>
        mapResult(await readDefinition(readText(row.id)), (stored) => ({ ...row, definition: stored })),
      read: () => true as const,
    },
    quiet: true,
  });
}

export async function publishDefinition({ id, name }: ModelVersion): Promise<boolean> {
  const data = { action: "publish", deploymentSpace, definitionId: id };
  const { ok } = await request(serviceRequest("post", path, { data, isAction: true }), expectStatus());
  if (ok) notify("success", `Published ${name}.`);
  return ok;
}

/** @param forceCascadeDelete also deletes the other versions, and what was published of them */
export async function deleteDefinition(
  { id, key }: Pick<ModelVersion, "id" | "key">,
  forceCascadeDelete: boolean,
): Promise<boolean> {
  const data = { definitionIds: [id], forceCascadeDelete };
  const { ok } = await removeOnce({
    request: serviceRequest("delete", path, { data, isAction: true }),
    expected: expectStatus(),
    isGone: async () =>
      mapResult(await findModel(businessSource, key, true), (latest) =>
        forceCascadeDelete ? latest === null : latest?.id !== id,
      ),
  });
  if (ok) notify("success", "Successfully deleted the business model.");
  return ok;
}

/** The caller reports a failure. */
export async function readDefinition(id: string): Promise<Result<JsonRecord>> {
  const get = serviceRequest("get", `${path}/${encodeURIComponent(id)}`, { isAction: true });
  const expected = expectJson(({ definition }) => definition ?? null);
  return mapResult(await request(get, expected, { quiet: true }), readRecord);
}

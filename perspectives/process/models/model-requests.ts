import { hasSameMembers, type JsonRecord, readList, readRecord, readText } from "#base/json";
import { mapResult, type Result, success } from "#base/result";
import {
  optionalQuery,
  pageQuery,
  type ReadAllOptions,
  readAll,
  readWorkflowPage,
  sortQuery,
} from "#content/workflow";
import {
  changeOnce,
  type Expected,
  expectConfirmation,
  expectJson,
  expectStatus,
  removeOnce,
  request,
  serviceRequest,
} from "#shell/net";
import { buildListFilterQuery, type ListQuery } from "#shell/widgets";
import { type ModelKind, type ModelSource, type ModelVersion, readModelVersion } from "./model-kind.ts";

/*
 * Failures are shown in the notification bar, unless a function says otherwise.
 */

export interface ModelScope {
  /** Leaves out what other subscriptions of the tenant have deployed. */
  currentOnly: boolean;
}

type Query<Scope> = ListQuery<Scope> & { signal: AbortSignal };

const pathOf = ({ path }: ModelKind, id: string): string => `${path}/${encodeURIComponent(id)}`;

const listPath = ({ path, latestParameter = "latestVersion" }: ModelSource, isLatest: boolean): string =>
  `${path}?${latestParameter}=${isLatest}`;

/** The filters and the order of a list of models. */
const viewQuery = (kind: ModelSource, { filters, scope, ...query }: ListQuery<ModelScope>): string =>
  buildListFilterQuery(filters, kind.filters) +
  sortQuery(query) +
  optionalQuery("filterByCurrentSubscription", scope.currentOnly);

/** A page of the models, each in its latest version. */
export const readModels = (kind: ModelSource, { signal, ...query }: Query<ModelScope>) =>
  readWorkflowPage(
    `${listPath(kind, true)}&${pageQuery(query)}${viewQuery(kind, query)}`,
    kind.listName,
    readModelVersion,
    signal,
  );

/** The models of all pages. */
export const readEveryPage = (kind: ModelSource, query: ListQuery<ModelScope>) =>
  readLatestModels(kind, viewQuery(kind, query), { quiet: true });

export const readVersions = (kind: ModelKind, key: string, { signal, ...query }: Query<unknown>) =>
  readWorkflowPage(
    `${listPath(kind, false)}&${pageQuery(query)}&key=${encodeURIComponent(key)}${sortQuery(query)}`,
    kind.listName,
    readModelVersion,
    signal,
  );

/** The latest versions of all models, or of those that a further query names. */
export const readLatestModels = (kind: ModelSource, query = "", options?: ReadAllOptions) =>
  readAll(`${listPath(kind, true)}&offset=0&count=1000${query}`, kind.listName, readModelVersion, options);

/** The latest version of the model with a key, or null if there is none. */
export async function findModel(
  kind: ModelSource,
  key: string,
  quiet = false,
): Promise<Result<ModelVersion | null>> {
  const path = `${listPath(kind, true)}&offset=0&count=10&key=${encodeURIComponent(key)}`;
  const models = await readAll(path, kind.listName, readModelVersion, { quiet });
  return models.ok ? success(models.data.find((model) => model.key === key) ?? null) : models;
}

/** A model as the service sends it. */
export const readStoredJson = (
  kind: ModelKind,
  id: string,
  { quiet = false, isAction = true } = {},
): Promise<Result<JsonRecord>> =>
  request(
    serviceRequest("get", `${pathOf(kind, id)}?modelType=json`, { isAction }),
    expectJson(({ modelContent }) => (modelContent ? readRecord(modelContent) : null)),
    { quiet },
  );

/** A model in its editor's form. */
export const readModel = async (
  kind: ModelKind,
  id: string,
  options?: { quiet: boolean },
): Promise<Result<JsonRecord>> => mapResult(await readStoredJson(kind, id, options), kind.open);

/** The id of a stored model; "" if the confirmation doesn't name it. */
const expectId: Expected<string> = {
  read: (response) => expectConfirmation.read(response) && readText(readRecord(response.data).id),
};

/** Stores a model as the next version of its key, which deploys it, and returns its id. The caller reports a failure. */
export async function storeModel(
  kind: ModelKind,
  { deploymentSpace, sourceType }: Pick<ModelVersion, "deploymentSpace" | "sourceType">,
  modelContent: JsonRecord,
  signal?: AbortSignal,
): Promise<Result<string>> {
  const data = {
    ...(!kind.isTenantWide && { deploymentSpace }),
    modelType: "json",
    modelContent,
    ...(sourceType && { sourceType }),
  };
  const stored = await changeOnce({
    request: serviceRequest("post", kind.path, { data, signal, isAction: true }),
    expected: expectId,
    find: () => findStoredModel(kind, modelContent),
    quiet: true,
  });
  if (!stored.ok || stored.data) return stored;
  const latest = await findModel(kind, kind.keyOf(modelContent), true);
  return success((latest.ok && latest.data?.id) || "");
}

/**
 * The id of the latest version of a model if that has exactly this content, and so have the models that it includes,
 * else null. The caller reports a failure.
 */
export async function findStoredModel(kind: ModelKind, model: JsonRecord): Promise<Result<string | null>> {
  const { [kind.includedModels ?? ""]: included, ...content } = model;
  for (const each of readList(included)) {
    const stored = await findStoredModel(kind, readRecord(each));
    if (!stored.ok || stored.data === null) return stored;
  }
  const latest = await findModel(kind, kind.keyOf(content), true);
  if (!latest.ok) return latest;
  if (!latest.data) return success(null);
  const stored = await readStoredJson(kind, latest.data.id, { quiet: true });
  if (!stored.ok) return stored;
  return success(
    hasSameMembers(withoutVersion(kind.import(stored.data)), withoutVersion(kind.import(content)))
      ? latest.data.id
      : null,
  );
}

/** The service sets both. */
export const withoutVersion = ({ id: _id, version: _version, ...model }: JsonRecord): JsonRecord => model;

export interface Deletion {
  deleted: number;
  /** Why the others weren't deleted. */
  problems: string[];
}

/** Deletes versions of one model in parallel. The caller reports the result. */
export async function deleteVersions(
  kind: ModelKind,
  key: string,
  ids: readonly string[],
): Promise<Deletion> {
  const answers = await Promise.all(
    ids.map((id) =>
      removeOnce({
        request: serviceRequest("delete", pathOf(kind, id), { isAction: kind.recordsDeletion }),
        expected: expectStatus(),
        isGone: async () =>
          mapResult(await readAllVersions(kind, key, { quiet: true }), (versions) =>
            versions.every((version) => version.id !== id),
          ),
        quiet: true,
      }),
    ),
  );
  const problems = answers.flatMap((answer) => (answer.ok ? [] : [answer.reason]));
  return { deleted: ids.length - problems.length, problems: [...new Set(problems)] };
}

/** All versions of the key, and none of another. */
export async function readAllVersions(
  kind: ModelKind,
  key: string,
  options?: ReadAllOptions,
): Promise<Result<ModelVersion[]>> {
  const path = `${listPath(kind, false)}&offset=0&count=1000&key=${encodeURIComponent(key)}`;
  const versions = await readAll(path, kind.listName, readModelVersion, options);
  return versions.ok ? success(versions.data.filter((version) => version.key === key)) : versions;
}

/** Deletes all versions of the key; null when the service doesn't list them, or the user doesn't `confirm` them. */
export async function deleteAllVersions(
  kind: ModelKind,
  key: string,
  confirm: (versions: readonly ModelVersion[]) => Promise<boolean>,
): Promise<Deletion | null> {
  const versions = await readAllVersions(kind, key, { isAction: kind.recordsDeletion });
  return versions.ok && (await confirm(versions.data))
    ? deleteVersions(
        kind,
        key,
        versions.data.map(({ id }) => id),
      )
    : null;
}

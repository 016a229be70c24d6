import { type JsonRecord, readRecord, readText } from "#base/json";
import {
  buildQueryFilter,
  type Outcome,
  pageQuery,
  problemOf,
  readAll,
  readPage,
  reasonOf,
  sortQuery,
} from "#perspectives/process/services";
import { request, serviceRequest } from "#shell/net";
import type { ListQuery } from "#shell/widgets";
import { type ModelKind, type ModelVersion, readModelVersion } from "./model-kind.ts";

/*
 * A failure stands in the notification bar already, unless a function says otherwise.
 */

export interface ModelScope {
  /** Leaves out what other subscriptions of the tenant have deployed. */
  currentOnly: boolean;
}

type Query<Scope> = ListQuery<Scope> & { signal: AbortSignal };

const pathOf = ({ path }: ModelKind, id: string): string => `${path}/${encodeURIComponent(id)}`;

/** A page of the models, each in its latest version. */
export const readModels = (kind: ModelKind, { signal, filters, scope, ...query }: Query<ModelScope>) =>
  readPage(
    `${kind.path}?latestVersion=true&${pageQuery(query)}${buildQueryFilter(filters, kind.filters)}${sortQuery(query)}${scope.currentOnly ? "&filterByCurrentSubscription=true" : ""}`,
    kind.listName,
    readModelVersion,
    signal,
  );

/** A page of a model's versions. */
export const readVersions = (kind: ModelKind, key: string, { signal, ...query }: Query<unknown>) =>
  readPage(
    `${kind.path}?latestVersion=false&${pageQuery(query)}&key=${encodeURIComponent(key)}${sortQuery(query)}`,
    kind.listName,
    readModelVersion,
    signal,
  );

/** The latest version of the model with a key: undefined if there is none, null if the service can't say. */
export async function findModel(kind: ModelKind, key: string): Promise<ModelVersion | undefined | null> {
  const path = `${kind.path}?latestVersion=true&offset=0&count=10&key=${encodeURIComponent(key)}`;
  const models = await readAll(path, kind.listName, readModelVersion);
  return models === null ? null : models.find((model) => model.key === key);
}

/** The model as its editor takes it. */
export async function readModel(kind: ModelKind, id: string): Promise<JsonRecord | null> {
  const { data, message } = await request(
    serviceRequest("get", `${pathOf(kind, id)}?modelType=json`, { isAction: true }),
  );
  const { modelContent } = readRecord(data);
  return message === undefined && modelContent ? kind.open(readRecord(modelContent)) : null;
}

/** Stores a model as the next version of its key, which deploys it. The value is its id. */
export async function storeModel(
  { path }: ModelKind,
  { deploymentSpace, sourceType }: Pick<ModelVersion, "deploymentSpace" | "sourceType">,
  modelContent: JsonRecord,
  signal?: AbortSignal,
): Promise<Outcome<string>> {
  const data = { deploymentSpace, modelType: "json", modelContent, ...(sourceType && { sourceType }) };
  const answer = await request(serviceRequest("post", path, { data, signal, isAction: true }), {
    quiet: true,
  });
  return answer.message === undefined ? { value: readText(readRecord(answer.data).id) } : problemOf(answer);
}

export interface Deletion {
  deleted: number;
  /** Why the others are still there. */
  problems: string[];
}

/** Deletes versions side by side. The caller words what came of it. */
export async function deleteVersions(kind: ModelKind, ids: readonly string[]): Promise<Deletion> {
  const answers = await Promise.all(
    ids.map((id) => request(serviceRequest("delete", pathOf(kind, id)), { quiet: true })),
  );
  // Somebody else has been faster.
  const failed = answers.filter(({ message, status }) => message !== undefined && status !== 404);
  return {
    deleted: answers.filter(({ message }) => message === undefined).length,
    problems: [...new Set(failed.map(reasonOf))],
  };
}

/** Deletes all versions of the key, and none of another; null when the service doesn't list them. */
export async function deleteAllVersions(kind: ModelKind, key: string): Promise<Deletion | null> {
  const versions = await readAll(
    `${kind.path}?latestVersion=false&offset=0&count=1000&key=${encodeURIComponent(key)}`,
    kind.listName,
    readModelVersion,
  );
  if (!versions) return null;
  const own = versions.filter((version) => version.key === key).map(({ id }) => id);
  return deleteVersions(kind, own);
}

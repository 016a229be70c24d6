import { type JsonRecord, readCount, readList, readRecord, readText } from "#base/json";
import { failure, mapResult, type Result } from "#base/result";
import {
  communicationsRequest,
  isTokenFailure,
  type ServiceCall,
} from "#perspectives/services/clients/tokens";
import { appContext, settingAdvice } from "#shell/context";
import { readCommunicationsSettings } from "#shell/credentials";
import { type Expected, expectJson, expectStatus, readPages } from "#shell/net";
import { buildListFilterQuery, type FilterRow, type ListPage, type ListQuery } from "#shell/widgets";

/** A communication, or something that it is made of: sample data, a data source, an output. */
export interface DesignResource {
  id: string;
  name: string;
  type: string;
  /** "DRAFT", "REVIEW" or "APPROVED". */
  state: string;
  subtype: string;
  modifiedDate: string;
  json: JsonRecord;
}

/** The types of what communications are made of. */
export const partTypes: readonly string[] = [
  "samplefile",
  "lumbxcommunicationset",
  "lumbxoutput",
  "lumbxdatasource",
];

export const isCommunication = ({ type }: Pick<DesignResource, "type">): boolean => !partTypes.includes(type);

/** A call whose path holds the design domain. Nothing is shown: the caller reports a failure. */
export async function callCommunications<Data>(
  call: (domain: string) => ServiceCall,
  expected: Expected<Data>,
): Promise<Result<Data>> {
  const { domain } = readCommunicationsSettings(appContext());
  if (!domain) return failure(settingAdvice("Enter the design domain in App Config, under Communications."));
  const result = await communicationsRequest(call(encodeURIComponent(domain)), expected, { quiet: true });
  if (!isTokenFailure(result)) return result;
  console.log("Communication service cannot obtain token!");
  return failure(`Communication service cannot obtain token! ${result.detail}`);
}

export const resourcePath = (domain: string, id: string): string =>
  `/design/api/v1/resources/${domain}/${encodeURIComponent(id)}`;

const filterParameters: Record<string, string> = { type: "types", id: "ids", state: "states" };

const buildResourceFilter = (filters: readonly FilterRow[]): string =>
  buildListFilterQuery(
    filters,
    Object.fromEntries(
      filters.map(({ column }) => [column, { eq: `filter.${filterParameters[column] ?? column}` }]),
    ),
  );

export const expectResources = expectJson(
  ({ data, page }) => ({
    rows: readList(data).map(readRecord).map(readResource),
    total: readCount(readRecord(page).totalElements) ?? undefined,
  }),
  200,
);

export interface ResourceScope {
  /** Leaves out what communications are made of. */
  justComms: boolean;
  latestVersion: boolean;
  ids?: readonly string[];
}

type ResourceQuery = ListQuery<ResourceScope> & { signal?: AbortSignal };

export const loadResources = (query: ResourceQuery): Promise<Result<ListPage<DesignResource>>> =>
  query.scope.justComms
    ? loadCommunications(query)
    : loadRows(query, query.page * query.rowsPerPage, query.rowsPerPage);

/** The service can't leave types out, so that happens here, on all resources. */
async function loadCommunications(query: ResourceQuery): Promise<Result<ListPage<DesignResource>>> {
  const start = query.page * query.rowsPerPage;
  return mapResult(await readPages((_page, before) => loadRows(query, before, 1000)), (all) => {
    const found = all.filter(isCommunication);
    return { rows: found.slice(start, start + query.rowsPerPage), total: found.length };
  });
}

function loadRows(
  { sort, order, filters, scope: { latestVersion, ids }, signal }: ResourceQuery,
  offset: number,
  count: number,
) {
  const query = [
    `offset=${offset}&count=${count}`,
    buildResourceFilter(filters),
    latestVersion ? "&filter.latestVersion=true" : "",
    ids ? `&${resourceIdFilter(ids)}` : "",
    sort && `&sort=${order}_${sort}`,
  ].join("");
  return callCommunications(
    (domain) => ({
      method: "get",
      url: `/design/api/v1/resources/${domain}?${query}`,
      isAction: true,
      signal,
    }),
    expectResources,
  );
}

export const resourceIdFilter = (ids: readonly string[]): string =>
  `filter.ids=${ids.map(encodeURIComponent).join(",")}`;

/** Takes a resource to APPROVED, a draft by way of REVIEW. */
export async function approveResource({
  id,
  state,
}: Pick<DesignResource, "id" | "state">): Promise<Result<true>> {
  const next = state === "DRAFT" ? "REVIEW" : "APPROVED";
  const result = await callCommunications(
    (domain) => ({
      method: "put",
      url: `${resourcePath(domain, id)}/state`,
      data: { state: next, auditedComment: "automatic approval from Lumetry", locked: false },
      isAction: true,
    }),
    expectStatus(200),
  );
  return result.ok && next === "REVIEW" ? approveResource({ id, state: next }) : result;
}

const readResource = (json: JsonRecord): DesignResource => ({
  id: readText(json.id),
  name: readText(json.name) || readText(json.id),
  type: readText(json.type),
  state: readText(json.state),
  subtype: readText(readRecord(json.metadata).subtype) || readText(json.subtype),
  modifiedDate: readText(json.modifiedDate),
  json,
});

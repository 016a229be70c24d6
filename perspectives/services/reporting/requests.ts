import { type JsonRecord, readList, readNumber, readRecord, readText } from "#base/json";
import { type Failure, failure, type Result } from "#base/result";
import {
  intelligenceRequest,
  isTokenFailure,
  type ServiceCall,
  type TokenFailure,
} from "#perspectives/services/clients/tokens";
import { appContext } from "#shell/context";
import { type Expected, expectData, expectJson, request, serviceRequest } from "#shell/net";
import { installationSetting } from "#shell/settings";
import type { ParameterValues } from "./pellwin.ts";

export interface ReportParameter {
  name: string;
  group: string;
  /** The parameter on whose value this one's choices depend; "" if none. */
  cascadingParentName: string;
}

export type Catalog = "reports" | "dashboards" | "datamodels";

/** A report, a dashboard or a data model. */
export interface ReportingItem {
  id: string;
  name: string;
  type: string;
  /** The name by which the engine and queries know it. */
  path: string;
  version: number;
  parameters: ReportParameter[];
  /** Names of a data model's columns. */
  columns: string[];
}

const api = "/bireporting/api/v3";

export function missingToken({ detail }: TokenFailure): Failure {
  console.log("Intelligence service cannot obtain token!");
  return failure(`Intelligence service cannot obtain token! ${detail}`);
}

/** Nothing is shown: the caller reports a failure. */
async function callService<Data>(call: ServiceCall, expected: Expected<Data>): Promise<Result<Data>> {
  const result = await intelligenceRequest(call, expected, { quiet: true });
  return isTokenFailure(result) ? missingToken(result) : result;
}

export const loadCatalog = (catalog: Catalog, signal: AbortSignal): Promise<Result<ReportingItem[]>> =>
  callService(
    { method: "get", url: `${api}/catalog/${catalog}`, signal },
    expectJson(({ items }) => (Array.isArray(items) ? items.map(readRecord).map(readItem) : null)),
  );

const postQuery = <Data>(operation: string, query: string, read: Expected<Data>["read"]) =>
  callService(
    {
      method: "post",
      url: `${api}/headlessbi/${operation}`,
      headers: { "Content-Type": "text/plain" },
      data: query,
      isAction: true,
    },
    { statuses: [200], read },
  );

export const runHeadlessQuery = (query: string): Promise<Result<unknown>> =>
  postQuery("query", query, expectData().read);

/** Makes a report or a dashboard of a query. The service tells only its name. */
export const createVisualization = (query: string): Promise<Result<ReportingItem>> =>
  postQuery("visualization", query, ({ data }) => {
    const name = readText(readRecord(readRecord(parsed(data)).GraphicalMetrics).filename);
    return name ? readItem({ id: "0000000", name, path: name }) : null;
  });

/** Picklists come from a service of their own, which an installation may lack. It needs the developer's own token. */
export const hasPicklists = (): boolean =>
  installationSetting("REACT_APP_VARO_REST_URL") !== "" && !appContext().isDemoEnv;

export function picklistPath(
  reportId: string,
  { name, group, cascadingParentName: parent }: ReportParameter,
  values: ParameterValues,
): string {
  const preceding = JSON.stringify({ ParameterValue: [{ Name: parent, Value: values[parent] ?? "" }] });
  return [
    `/api/v2/visuals/${encodeURIComponent(reportId)}/parameters/picklist?paramName=${encodeURIComponent(name)}`,
    group && `&cascadingGroupName=${encodeURIComponent(group)}`,
    parent && `&precedingParamValues=${encodeURIComponent(preceding)}`,
  ].join("");
}

export const loadPicklist = (path: string, signal: AbortSignal): Promise<Result<string[]>> =>
  request(
    serviceRequest("get", installationSetting("REACT_APP_VARO_REST_URL") + path, { signal }),
    expectJson(
      ({ nameValuePair }) => readList(nameValuePair).map((pair) => readText(readRecord(pair).name)),
      200,
    ),
    { quiet: true },
  );

/** An answer can be the text of its JSON. */
function parsed(data: unknown): unknown {
  try {
    return typeof data === "string" ? JSON.parse(data) : data;
  } catch {
    return undefined;
  }
}

const readItem = (json: JsonRecord): ReportingItem => ({
  id: readText(json.id),
  name: readText(json.name),
  type: readText(json.type),
  path: readText(json.path),
  version: readNumber(json.version) ?? 1,
  parameters: readList(json.parameters)
    .map(readRecord)
    .map(({ name, group, cascadingParentName }) => ({
      name: readText(name),
      group: readText(group),
      cascadingParentName: readText(cascadingParentName),
    })),
  columns: readList(json.columns).map((column) => readText(readRecord(column).columnName)),
});

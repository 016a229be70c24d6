import { type Document, isMap, isSeq, parseDocument, stringify } from "yaml";
import { readText } from "#base/json";
import { failure, mapResult, messageOf, type Result, success } from "#base/result";
import type { ReportingItem } from "./requests.ts";

export const sampleQuery = `apiVersion: 1.0.0
datasources:
  - datamodelName: Sample Orders Model
    path: SampleOrders.data
    version: 2
columns:
  - columnName: STATUS
  - columnName: COUNTRY
measures:
  - columnName: CREDITLIMIT
    aggregation: avg
    displayName: Avg Credit Limit
    dataType: float
filters:
  - columnName: CREDITLIMIT
    operator: <
    value: [100000]
  - expression: '[COUNTRY] < "Spain"'
sort:
  - columnName: COUNTRY
    sortDirection: desc
limit: 200
outputFormat: JSON
`;

export type FieldKind = "column" | "row" | "measure";

export interface QueryField {
  columnName: string;
  displayName?: string;
  aggregation?: string;
  dataType?: string;
}

export function parseQuery(text: string): Result<Document> {
  const query = parseDocument(text);
  const [error] = query.errors;
  // The message goes on with an excerpt of the text.
  if (error) return failure(`The query isn't valid YAML. ${error.message.split(":\n")[0]}.`);
  return isMap(query.contents)
    ? success(query)
    : failure("The query is empty or has no keys. Choose a data source.");
}

/** A query that has nothing but its data source. */
export const newQuery = ({ name, path, version }: Pick<ReportingItem, "name" | "path" | "version">): string =>
  stringify({
    apiVersion: "1.0.0",
    outputFormat: "JSON",
    datasources: [{ datamodelName: name, path, version }],
  });

export const dataSourcePath = (text: string): Result<string> =>
  mapResult(parseQuery(text), (query) => readText(query.getIn(["datasources", 0, "path"])));

/** Appends a field without its empty members. The rest of the query stays, comments included. */
export function addToQuery(text: string, kind: FieldKind, field: QueryField): Result<string> {
  const parsed = parseQuery(text);
  if (!parsed.ok) return parsed;
  const query = parsed.data;
  const key = `${kind}s`;
  const entry = Object.fromEntries(Object.entries(field).filter(([, value]) => value));
  const list = query.get(key);
  if (isSeq(list)) list.add(query.createNode(entry));
  else if (list === undefined || list === null) query.set(key, query.createNode([entry]));
  else return failure(`The query's ${key} must be a list.`);
  try {
    return success(query.toString({ flowCollectionPadding: false }));
  } catch (error) {
    // An alias without its anchor is found only now.
    return failure(`The query isn't valid YAML. ${messageOf(error)}.`);
  }
}

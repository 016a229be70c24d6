/*
 * Reads a report query and runs it over a model's rows. `parseQuery` turns the YAML text into
 * fields, `readQuery` checks these against the chosen model and resolves names to columns and
 * positions, and `runQuery` filters, groups, sums up, sorts and cuts the rows it is given.
 * Mistakes in a query are refused while it is read, so `runQuery` relies on a checked query and
 * does no checks of its own.
 */
import {
  asFields,
  type Fields,
  malformed,
  optionalList,
  optionalText,
  refuseUnknown,
  requireText,
} from "#sandbox/kernel";
import { type DataModel, type DataType, dataModels, type Row, type Value } from "./data-models.ts";
import { compare, readFilter } from "./filters.ts";

/** A column of a query's result. */
export interface Column {
  columnName: string;
  displayName: string;
  dataType: DataType;
  /** Only a measure has one. */
  aggregation?: string;
}

/** A checked query. Its rows are grouped by `groups`, and each group is summed up by `measures`. */
export interface Query {
  model: DataModel;
  groups: Column[];
  measures: Column[];
  filters: ((row: Row) => boolean)[];
  /**
   * `position` counts through the groups and then the measures, the order of the cells in a result
   * row.
   */
  sort: { position: number; direction: 1 | -1 }[];
  limit: number;
}

export interface Table {
  columns: Column[];
  data: Value[][];
}

/**
 * Without values it is 0, whereas "avg", "min" and "max" are null.
 */
const sum = (values: Value[]): number => values.reduce<number>((total, value) => total + Number(value), 0);

/** Each gets the values that aren't null. */
const aggregations = new Map<string, (values: Value[]) => Value>([
  ["count", (values) => values.length],
  ["sum", sum],
  ["avg", (values) => (values.length ? sum(values) / values.length : null)],
  ["min", (values) => values.toSorted(compare).at(0) ?? null],
  ["max", (values) => values.toSorted(compare).at(-1) ?? null],
]);

export async function parseQuery(text: string): Promise<Fields> {
  const { parse } = await import("yaml");
  let document: unknown;
  try {
    document = parse(text, { logLevel: "error" });
  } catch (error) {
    // Only the first line of the parser's message is passed on.
    throw malformed(`The query is not YAML: ${(error as Error).message.split("\n")[0]}`);
  }
  return asFields(document, "The query");
}

export function readQuery(fields: Fields): Query {
  const lists = ["datasources", "rows", "columns", "measures", "filters", "sort"];
  refuseUnknown(fields, ["apiVersion", ...lists, "limit", "outputFormat"]);
  if (fields.apiVersion !== "1.0.0") throw malformed("apiVersion must be 1.0.0");
  if ((fields.outputFormat ?? "JSON") !== "JSON") throw malformed("outputFormat must be JSON");
  const entries = (name: string) =>
    optionalList(fields, name).map((entry) => asFields(entry, `An entry of ${name}`));

  const model = readModel(entries("datasources"));
  // Rows and columns are treated alike: both only group, and the rows come first in the result.
  const groups = [...entries("rows"), ...entries("columns")].map((entry) => readColumn(entry, model, false));
  const measures = entries("measures").map((entry) => readColumn(entry, model, true));
  const columns = [...groups, ...measures];
  if (!columns.length) throw malformed("The query needs a column, a row or a measure");
  // The default is greater than any possible number of rows, so nothing is cut off.
  const { limit = Number.MAX_SAFE_INTEGER } = fields;
  if (typeof limit !== "number" || !Number.isInteger(limit) || limit < 1)
    throw malformed("limit must be a whole number from 1");
  const filters = entries("filters").map((entry) => readFilter(entry, (name) => typeOf(name, model)));
  return {
    model,
    groups,
    measures,
    filters,
    sort: entries("sort").map((entry) => readSort(entry, columns)),
    limit,
  };
}

/** Without `sort`, and among equals, groups come in ascending order. */
export function runQuery({ groups, measures, filters, sort, limit }: Query, rows: Row[]): Table {
  // Without groups the result is one row over everything. Its group is there from the start, so
  // that a count over no rows gives 0 and not an empty table. With groups, no rows give no data.
  const grouped = new Map<string, Row[]>(groups.length ? [] : [["[]", []]]);
  for (const row of rows.filter((each) => filters.every((fits) => fits(each)))) {
    // As JSON the key keeps null apart from the text "null", and the group's cells can be read
    // back from it below.
    const key = JSON.stringify(groups.map(({ columnName }) => row[columnName]));
    // `push` returns the new length, which is at least 1, so the group is created only if there
    // was none.
    if (!grouped.get(key)?.push(row)) grouped.set(key, [row]);
  }
  const data = [...grouped].map(([key, members]): Value[] => [
    ...(JSON.parse(key) as Value[]),
    ...measures.map((measure) => aggregate(measure, members)),
  ]);
  // The first column that differs decides. Sorted by a descending count, two groups with equal
  // counts are ordered by their first group column, ascending.
  const order = [...sort, ...groups.map((_, position) => ({ position, direction: 1 }))];
  data.sort(
    (a, b) =>
      order.map(({ position, direction }) => direction * compare(a[position], b[position])).find(Boolean) ??
      0,
  );
  // Cut only after sorting, so a limit of 5 gives the first five of the sorted groups and doesn't
  // affect their sums.
  return { columns: [...groups, ...measures], data: data.slice(0, limit) };
}

function aggregate({ columnName, aggregation = "", dataType }: Column, rows: Row[]): Value {
  // Because nulls are left out, "count" is the number of filled cells, not of rows.
  const values = rows.map((row) => row[columnName] ?? null).filter((value) => value !== null);
  const value = aggregations.get(aggregation)?.(values) ?? null;
  // Matters for an average asked for as an integer: 2 and 3 give 2.5, which becomes 3.
  return typeof value === "number" && dataType === "integer" ? Math.round(value) : value;
}

function readModel([source, ...more]: Fields[]): DataModel {
  if (!source || more.length) throw malformed("The sandbox needs exactly one data source");
  refuseUnknown(source, ["datamodelName", "path", "version"]);
  // All three must match exactly, and the version must be a number: 2 matches, "2" doesn't.
  const model = dataModels.find(
    ({ name, path, version }) =>
      name === source.datamodelName && path === source.path && version === source.version,
  );
  if (model) return model;
  const known = dataModels.map(({ name, path, version }) => `${name} (${path}, version ${version})`);
  throw malformed(`The data source is unknown; known are ${known.join(", ")}`);
}

function typeOf(column: string, { name, columns }: DataModel): DataType {
  // `hasOwn` keeps names that every object inherits, such as "constructor", from passing as
  // columns.
  const type = Object.hasOwn(columns, column) && columns[column];
  if (type) return type;
  throw malformed(`${name} has no column ${column}; it has ${Object.keys(columns).join(", ")}`);
}

function readColumn(fields: Fields, model: DataModel, isMeasure: boolean): Column {
  refuseUnknown(fields, ["columnName", "displayName", "dataType", ...(isMeasure ? ["aggregation"] : [])]);
  const columnName = requireText(fields, "columnName");
  const aggregation = isMeasure ? requireText(fields, "aggregation") : undefined;
  const own = typeOf(columnName, model);
  if (aggregation && !aggregations.has(aggregation))
    throw malformed(`aggregation must be one of ${[...aggregations.keys()].join(", ")}`);
  if (own === "string" && (aggregation === "sum" || aggregation === "avg"))
    throw malformed(`${columnName} holds texts, which have no ${aggregation}`);
  // The type without a `dataType` in the query. A count is an integer even over texts, an average
  // is a float, and the others keep the column's type.
  const natural = aggregation === "count" ? "integer" : aggregation === "avg" ? "float" : own;
  // A numeric measure can be asked for as either kind of number.
  const possible: DataType[] = isMeasure && natural !== "string" ? ["integer", "float"] : [natural];
  const dataType = possible.find((type) => type === (fields.dataType ?? natural));
  if (!dataType) throw malformed(`The dataType of ${columnName} must be ${possible.join(" or ")}`);
  // Without a name of its own, a sum of BYTES is headed "sum(BYTES)".
  const displayName =
    optionalText(fields, "displayName") ?? (aggregation ? `${aggregation}(${columnName})` : columnName);
  return { columnName, displayName, dataType, aggregation };
}

function readSort(fields: Fields, columns: Column[]): Query["sort"][number] {
  refuseUnknown(fields, ["columnName", "sortDirection"]);
  const { columnName, sortDirection = "asc" } = fields;
  // Takes the first column of that name. If one is both a group and a measure, the group is sorted
  // by, as groups come first.
  const position = columns.findIndex((column) => column.columnName === columnName);
  if (position < 0) {
    const names = [...new Set(columns.map((column) => column.columnName))];
    throw malformed(`The result has no column ${columnName} to sort by; it has ${names.join(", ")}`);
  }
  if (sortDirection !== "asc" && sortDirection !== "desc")
    throw malformed("sortDirection must be asc or desc");
  return { position, direction: sortDirection === "asc" ? 1 : -1 };
}

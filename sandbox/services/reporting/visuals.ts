/*
 * Holds the reports and dashboards that a caller can open, and computes their tables and
 * picklists. Built-in visuals are constants; those created from queries are kept in the store
 * under the caller's contract. Both carry queries of the same form, so `run` and `picklist` take
 * the same path: `readQuery` finds the data model, then `#rows` fetches the caller's rows and
 * narrows them by parameter values. Only definitions are stored, not results.
 */
import { createHash } from "node:crypto";
import {
  asFields,
  type Caller,
  type Fields,
  HttpError,
  malformed,
  optionalList,
  type Store,
} from "#sandbox/kernel";
import { type DataModel, documents, instances, type Row } from "./data-models.ts";
import { compare } from "./filters.ts";
import { readQuery, runQuery, type Table } from "./query.ts";

/** Narrows a report to one value of the column of its name. */
interface Parameter {
  name: string;
  group?: string;
  /**
   * Names the parameter whose choice narrows this one's picklist.
   */
  cascadingParentName?: string;
}

/** A report or a dashboard. What is made from a query serves as both. */
export interface Visual {
  id: string;
  name: string;
  type: "Report" | "Dashboard" | "Query";
  path: string;
  /**
   * Each name must be a column of the data model, because it is looked up in the rows as it
   * stands.
   */
  parameters: Parameter[];
  /** Those of a visual with parameters all read the same data model. */
  sections: { title: string; query: Fields }[];
}

/**
 * Builds the query in the form that a parsed request has, so built-in sections go through
 * `readQuery` like any other.
 */
const section = (
  title: string,
  { name, path, version }: DataModel,
  column: string,
  ...measures: Fields[]
) => ({
  title,
  query: {
    apiVersion: "1.0.0",
    datasources: [{ datamodelName: name, path, version }],
    columns: [{ columnName: column }],
    measures,
  },
});

const count = (displayName: string) => ({ columnName: "NAME", aggregation: "count", displayName });
const bytes = { columnName: "BYTES", aggregation: "sum", displayName: "Bytes" };
const hours = { columnName: "HOURS", aggregation: "avg", displayName: "Average hours" };

/**
 * cascade("Kind", "TYPE", "FORMAT") gives TYPE without a parent and FORMAT with the parent TYPE,
 * both in the group "Kind".
 */
const cascade = (group: string, parent: string, name: string): Parameter[] => [
  { name: parent, group },
  { name, group, cascadingParentName: parent },
];

/** What every subscription has. */
const builtIn: Visual[] = [
  {
    id: "1000001",
    name: "Documents",
    type: "Report",
    path: "/Reports/Documents.report",
    parameters: cascade("Kind", "TYPE", "FORMAT"),
    sections: [
      section("By type", documents, "TYPE", count("Documents"), bytes),
      section("By owner", documents, "OWNER", count("Documents"), bytes),
    ],
  },
  {
    id: "1000002",
    name: "Process instances",
    type: "Report",
    path: "/Reports/Process instances.report",
    parameters: cascade("Process", "PROCESS", "STATUS"),
    sections: [
      section("By process", instances, "PROCESS", count("Instances"), hours),
      section("By starter", instances, "STARTEDBY", count("Instances"), hours),
    ],
  },
  {
    id: "1000003",
    name: "Subscription overview",
    type: "Dashboard",
    path: "/Dashboards/Subscription overview.dashboard",
    parameters: [],
    sections: [
      section("Documents by type", documents, "TYPE", count("Documents")),
      section("Instances by status", instances, "STATUS", count("Instances")),
      section("Documents by owner", documents, "OWNER", count("Documents")),
      section("Instances by process", instances, "PROCESS", count("Instances")),
    ],
  },
];

/** The reports and dashboards of the caller's subscription. */
export class Visuals {
  readonly #store: Store;
  readonly #caller: Caller;

  constructor(store: Store, caller: Caller) {
    this.#store = store;
    this.#caller = caller;
  }

  /**
   * The contract id is part of the collection's name, so callers with the same contract share
   * created visuals and others don't see them.
   */
  get #created() {
    return this.#store.collection<Visual>(`reporting/${this.#caller.contractId}/visuals`);
  }

  all(): Visual[] {
    return [...builtIn, ...this.#created.values()];
  }

  /**
   * A missing value becomes the empty text, which is no visual's id or path, and so ends in the
   * 404.
   */
  get(key: "id" | "path", value = ""): Visual {
    const visual = this.all().find((each) => each[key] === value);
    if (visual) return visual;
    throw new HttpError(404, `There is no report or dashboard ${value}`, { errorCode: "NOT_FOUND" });
  }

  /** The same query gives the same visual. The columns that it groups by become its parameters. */
  create(query: Fields): Visual {
    // Reading comes first, so a query that is refused here leaves nothing in the store.
    const { groups, measures } = readQuery(query);
    // The hash covers the serialized query, so the order of keys counts: the same settings written
    // in another order give another id.
    const id = createHash("sha256").update(JSON.stringify(query)).digest("hex").slice(0, 7);
    // Measures "Documents" and "Bytes" grouped by "Type" read "Documents, Bytes by Type". Dropping
    // empty parts avoids a stray " by " when there are only measures or only groups.
    const content = [measures, groups]
      .map((columns) => columns.map(({ displayName }) => displayName).join(", "))
      .filter(Boolean)
      .join(" by ");
    // The same figures of another month must not look alike.
    const filters = optionalList(query, "filters").map(filterText).join(", ");
    // Names may coincide, for instance when only the limit differs. The id at the end of the path
    // keeps such visuals apart.
    const name = filters ? `${content} (${filters})` : content;
    const visual: Visual = {
      id,
      name,
      type: "Query",
      path: `/Queries/${name} ${id}`,
      parameters: [...new Set(groups.map(({ columnName }) => columnName))].map((column) => ({
        name: column,
      })),
      sections: [{ title: name, query }],
    };
    // Creating the same query again replaces the record with an equal one instead of adding a
    // second.
    this.#created.put(id, visual);
    return visual;
  }

  /** `values` has a text for each parameter that is set. */
  run(fields: Fields, values: Fields = {}): Table {
    const query = readQuery(fields);
    // Parameter values narrow the rows before the query filters and aggregates them, so totals
    // cover the selection only.
    return runQuery(query, this.#rows(query.model, values));
  }

  /** The values of a parameter, among the rows that have the `preceding` values. */
  picklist(visual: Visual, name: string, preceding: Fields): string[] {
    refuseUnknownParameters(visual, [name, ...Object.keys(preceding)]);
    // Reading the first section is enough, as all sections of a visual with parameters share one
    // model.
    const { model, filters } = readQuery(visual.sections[0]?.query ?? {});
    // The query's own filters apply as well, so the list doesn't offer values that the visual
    // itself leaves out.
    const rows = this.#rows(model, preceding).filter((row) => filters.every((fits) => fits(row)));
    const values = new Set(rows.map((row) => row[name] ?? null).filter((value) => value !== null));
    // Sorts before converting to texts, so that `compare` sees the original values.
    return [...values].sort(compare).map(String);
  }

  #rows(model: DataModel, values: Fields): Row[] {
    // An empty text means that the parameter is not set; without this step it would be compared
    // with the cells.
    const set = Object.entries(values).filter(([, value]) => value !== "");
    return model
      .rows(this.#store, this.#caller)
      .filter((row) => set.every(([name, value]) => String(row[name]) === value));
  }
}

/** A checked filter in words. */
function filterText(filter: unknown): string {
  // An expression takes precedence. Otherwise the parts are joined: CREDITLIMIT, < and [100] read
  // "CREDITLIMIT < 100".
  const { expression, columnName, operator, value } = asFields(filter, "An entry of filters");
  return String(expression ?? `${columnName} ${operator} ${value}`);
}

export function refuseUnknownParameters({ name, parameters }: Visual, given: string[]): void {
  const unknown = given.find((each) => !parameters.some((parameter) => parameter.name === each));
  // Reports the first unknown name only. An empty name is refused too, since the check is against
  // undefined.
  if (unknown !== undefined) throw malformed(`${name} has no parameter ${unknown}`);
}

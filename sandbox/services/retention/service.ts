/*
 * Serves policies and holds through one set of create, read, update, delete and list routes.
 * `routes` is called once for each kind with a description of what differs: path, id field,
 * collection, filterable fields and initial values. Writes go through `save`, which checks the
 * body and fills in defaults. Listing filters, sorts and then cuts out a page.
 */
import { randomUUID } from "node:crypto";
import {
  type Answer,
  type Call,
  type Collection,
  HttpError,
  type Route,
  type ServiceFactory,
} from "#sandbox/kernel";
import { type Fields, plainFields, readFilter, sort } from "#sandbox/services/filter";
import { type Hold, holdsIn, policiesIn, type RetentionPolicy } from "./records.ts";

const DEFAULT_COUNT = 25;

/**
 * Stands in for whatever a request leaves out, so stored records have these fields even if the
 * body held only a title.
 */
const empty = {
  description: null,
  mandate: null,
  scopeNotes: null,
  enabled: true,
  disabledDate: null,
  suspendDate: null,
  suspendComment: null,
};

/**
 * Says for each field what type the filter and sort code should assume. `phases` is not among the
 * fields given there, for it holds a nested list.
 */
const columns = {
  title: "string",
  description: "string",
  mandate: "string",
  scopeNotes: "string",
  enabled: "boolean",
  disabledDate: "date",
  suspendDate: "date",
  suspendComment: "string",
} as const;

/** Retention: policies that say how long content is kept, and holds that keep it beyond. */
export const retention: ServiceFactory = (store) => ({
  name: "retention",
  routes: [
    ...routes<RetentionPolicy>({
      path: "retention-policies",
      id: "retentionPolicyId",
      records: (contractId) => policiesIn(store, contractId),
      fields: plainFields<RetentionPolicy>({
        ...columns,
        retentionPolicyId: "id",
        delayEnforcement: "integer",
      }),
      initial: { ...empty, delayEnforcement: 0, phases: [] },
    }),
    ...routes<Hold>({
      path: "holds",
      id: "holdId",
      records: (contractId) => holdsIn(store, contractId),
      fields: plainFields<Hold>({ ...columns, holdId: "id", holdType: "string" }),
      initial: { ...empty, holdType: "HOLD" },
    }),
  ],
});

/** The differences between policies and holds. */
interface Kind<T> {
  path: string;
  id: keyof T & string;
  /**
   * A function, since the contract is known only once a call arrives.
   */
  records(contractId: string): Collection<T>;
  fields: Fields<T>;
  initial: Partial<T>;
}

function routes<T extends object>({ path, id: idField, records, fields, initial }: Kind<T>): Route[] {
  const all = `/retention/v4/${path}`;
  // Looks only in the caller's contract, so an id from another contract gives the same 404 as an
  // unknown one.
  const find = ({ caller, params: { id = "" } }: Call): T => {
    const record = records(caller.contractId).get(id);
    if (record) return record;
    throw new HttpError(404, `There is no ${idField} ${id}`, { errorCode: "NOT_FOUND" });
  };
  const save = async (call: Call, status: number, id: string, before: Partial<T>): Promise<Answer> => {
    const given = await call.body<Record<string, unknown>>();
    if (typeof given.title !== "string" || !given.title) throw invalid("title must be a text");
    // Leaving `enabled` out is fine and keeps the default. Null is refused, because its type is
    // "object".
    if (!["boolean", "undefined"].includes(typeof given.enabled))
      throw invalid("enabled must be true or false");
    // The order of the spreads matters: the body overrides the defaults, and the id comes last so
    // that a body can't change it. A hold sent as { title: "Audit", holdId: "x" } still gets the
    // id passed in.
    const record = { ...before, ...given, [idField]: id } as T;
    records(call.caller.contractId).put(id, record);
    return { status, body: record };
  };
  return [
    {
      method: "GET",
      path: all,
      answer: (call) => list(call, path, [...records(call.caller.contractId).values()], fields),
    },
    { method: "POST", path: all, answer: (call) => save(call, 201, randomUUID(), initial) },
    { method: "GET", path: `${all}/:id`, answer: (call) => ({ status: 200, body: find(call) }) },
    {
      method: "PUT",
      path: `${all}/:id`,
      answer(call) {
        // Called for its 404 alone; without it, a PUT to an unknown id would create a record.
        find(call);
        // Starts from the initial values, not from the stored record: a PUT replaces, and a
        // description that is left out goes back to null.
        return save(call, 200, call.params.id as string, initial);
      },
    },
    {
      method: "DELETE",
      path: `${all}/:id`,
      answer(call) {
        find(call);
        records(call.caller.contractId).delete(call.params.id as string);
        return { status: 204 };
      },
    },
  ];
}

function list<T>({ query }: Call, key: string, all: T[], fields: Fields<T>): Answer {
  const filter = query.get("filter");
  const order = query.get("sort");
  const offset = count(query, "offset", 0);
  // The total below counts the rows after this filter but before paging, so clients can work out
  // how many pages there are.
  let rows = filter ? all.filter(readFilter(filter, fields).test) : all;
  // Turns "title,desc" into "title desc" for `sort`; only the first comma is replaced.
  if (order) rows = sort(rows, order.replace(",", " "), fields);
  return {
    status: 200,
    body: {
      _embedded: { [key]: rows.slice(offset, offset + count(query, "count", DEFAULT_COUNT)) },
      page: { totalElements: rows.length },
    },
  };
}

function count(query: URLSearchParams, name: string, missing: number): number {
  const text = query.get(name);
  if (text === null) return missing;
  // Refuses an empty text, "-1" and "1.5". An offset past the end is allowed and yields an empty
  // page.
  if (!/^\d+$/.test(text)) throw invalid(`${name} must be a whole number from 0`);
  return Number(text);
}

function invalid(message: string): HttpError {
  return new HttpError(400, message, { errorCode: "INVALID_VALUE" });
}

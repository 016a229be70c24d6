/*
 * Serves the design resources over HTTP: their list, content, state changes and links, and the
 * drivers of a communication set. Each request gets a new `Domain`, which refuses an unknown
 * domain name with a 404 before the handler runs, and whatever the handler returns becomes the
 * body of a 200. Refusals are thrown as errors. The list and the state change answer without
 * content, which has a route of its own.
 */
import {
  bodyFields,
  type Call,
  HttpError,
  malformed,
  optionalText,
  type Route,
  refuseUnknown,
  type Store,
} from "#sandbox/kernel";
import { readCount } from "#sandbox/services/lists";
import { Domain, type Resource, states } from "./resources.ts";

const API = "/design/api/v1";

const columns = ["id", "name", "type", "state", "modifiedDate"] as const;

/** By their query parameter. Only a resource's latest version is kept. */
const filters: Record<string, (resource: Resource, text: string) => boolean> = {
  "filter.ids": ({ id }, text) => text.split(",").includes(id),
  "filter.types": ({ type }, text) => text.split(",").includes(type),
  "filter.states": ({ state }, text) => text.split(",").includes(state),
  "filter.name": ({ name }, text) => name === text,
  "filter.latestVersion": () => true,
};

/**
 * Metadata is spread last, so a `subtype` also appears at the top level, beside the name, while
 * `metadata` itself stays in place.
 */
const view = ({ links: _, content: __, ...resource }: Resource) => ({ ...resource, ...resource.metadata });

export function designRoutes(store: Store): Route[] {
  const route = (
    method: Route["method"],
    path: string,
    body: (domain: Domain, call: Call) => unknown,
  ): Route => ({
    method,
    path: API + path,
    answer: async (call) => ({ status: 200, body: await body(new Domain(store, call), call) }),
  });
  return [
    route("GET", "/resources/:domain", list),
    route("GET", "/resources/:domain/:id/content", (domain, { params }) => domain.get(params.id).content),
    route("PUT", "/resources/:domain/:id/state", changeState),
    route("GET", "/links/:domain", (domain, { query }) => ({
      data: domain
        .linked(domain.get(query.get("linkSubjectId") ?? ""), readCount(query, "linkDepth", 1))
        .map(({ id, type }) => ({ typeId: type, linkObjectId: id })),
    })),
    route("GET", "/manifests/:domain/communication-set/:id", (domain, { params }) => ({
      dsnlist: domain
        .drivers(domain.get(params.id, "lumbxcommunicationset"))
        .map((prodDsn) => ({ type: "driver", prodDsn })),
    })),
  ];
}

function list(domain: Domain, { query }: Call) {
  let rows = domain.all();
  // Filters narrow the rows one after another, so a resource must pass all of them, while a comma
  // within one means "or": `filter.states=DRAFT,REVIEW` keeps both states.
  for (const [name, text] of query) {
    if (!name.startsWith("filter.")) continue;
    const fits = filters[name];
    if (!fits) throw malformed(`${name} is unknown; known are ${Object.keys(filters).join(", ")}`);
    rows = rows.filter((resource) => fits(resource, text));
  }
  // `desc_modifiedDate` splits into the order `desc` and the column `modifiedDate`. No column name
  // contains an underscore, so two parts are enough.
  const [order, by] = (query.get("sort") ?? "asc_name").split("_");
  const column = columns.find((name) => name === by);
  if (!column || (order !== "asc" && order !== "desc"))
    throw malformed(`sort must be asc_ or desc_ before one of ${columns.join(", ")}`);
  // Sorting in place doesn't touch the store, because `all` builds a new array.
  rows.sort((a, b) => a[column].localeCompare(b[column]) * (order === "asc" ? 1 : -1));
  const [offset, count] = [readCount(query, "offset", 0), readCount(query, "count", 10)];
  // The total counts the filtered rows before paging: of 25 matches, an offset of 20 and a count
  // of 10 give 5 rows and a total of 25.
  return { data: rows.slice(offset, offset + count).map(view), page: { totalElements: rows.length } };
}

async function changeState(domain: Domain, call: Call) {
  const fields = await bodyFields(call);
  refuseUnknown(fields, ["state", "auditedComment", "locked"]);
  const resource = domain.get(call.params.id);
  const state = states.find((name) => name === fields.state);
  if (!state) throw malformed(`state must be one of ${states.join(", ")}`);
  if (fields.locked) throw malformed("The sandbox doesn't lock resources");
  if (resource.state === "DRAFT" && state === "APPROVED")
    throw new HttpError(409, "A draft must be reviewed before it is approved", {
      errorCode: "INVALID_STATE",
    });
  // The comment is written at every change, so one from an earlier state doesn't linger when the
  // call gives none.
  return view(
    domain.change(resource, { state, auditedComment: optionalText(fields, "auditedComment") ?? "" }),
  );
}

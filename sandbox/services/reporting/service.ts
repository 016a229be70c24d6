/*
 * Maps the reporting endpoints onto a `Visuals` object that is made anew for each call and bound
 * to its caller. Queries arrive as request text, are parsed, and are either run at once or saved
 * as a visual. The page script is served from here too, and its own requests address visuals by
 * path, while the picklist endpoint takes an id. Errors thrown on the way, such as 404 for an
 * unknown visual, are left to whoever calls the route.
 */
import { text } from "node:stream/consumers";
import {
  asFields,
  bodyFields,
  type Call,
  type Fields,
  malformed,
  optionalList,
  type Route,
  requireText,
  type ServiceFactory,
} from "#sandbox/kernel";
import { dataModels } from "./data-models.ts";
import engineSource from "./engine.js?raw";
import { parseQuery } from "./query.ts";
import { refuseUnknownParameters, type Visual, Visuals } from "./visuals.ts";

/** Defines the page global `pellwin`, which draws reports and dashboards. */
export const engineScript: string = engineSource;

const API = "/bireporting/api/v3";
const ENGINE = "/bireportingjs/zenthal";

/** Reports, dashboards and queries, computed from the subscription's data whenever they are asked for. */
export const reporting: ServiceFactory = (store) => {
  // Wraps a handler that returns just the body. Handlers may be sync or async, since the result is
  // awaited, and whatever they return goes out with status 200.
  const route = (
    method: Route["method"],
    path: string,
    body: (visuals: Visuals, call: Call) => unknown,
  ): Route => ({
    method,
    path,
    answer: async (call) => ({ status: 200, body: await body(new Visuals(store, call.caller), call) }),
  });
  return {
    name: "reporting",
    routes: [
      route("GET", `${API}/catalog/reports`, (visuals) => catalog(visuals, "Report")),
      route("GET", `${API}/catalog/dashboards`, (visuals) => catalog(visuals, "Dashboard")),
      route("GET", `${API}/catalog/datamodels`, () => ({
        items: dataModels.map(({ name, path, version, columns }) => ({
          id: path,
          name,
          type: "Data model",
          path,
          version,
          columns: Object.entries(columns).map(([columnName, dataType]) => ({ columnName, dataType })),
        })),
      })),
      route("POST", `${API}/headlessbi/query`, async (visuals, call) => visuals.run(await queryOf(call))),
      route("POST", `${API}/headlessbi/visualization`, async (visuals, call) => ({
        GraphicalMetrics: { filename: visuals.create(await queryOf(call)).path },
      })),
      route("GET", "/api/v2/visuals/:id/parameters/picklist", (visuals, { params, query }) => ({
        nameValuePair: visuals
          .picklist(visuals.get("id", params.id), query.get("paramName") ?? "", precedingValues(query))
          .map((name) => ({ name })),
      })),

      {
        method: "GET",
        path: `${ENGINE}/jsapi`,
        open: true,
        // Written out in full because `route` can set neither the content type nor `open`.
        answer: () => ({ status: 200, headers: { "content-type": "text/javascript" }, body: engineScript }),
      },
      // What the engine's script asks.
      route("POST", `${ENGINE}/session`, (_, { caller }) => ({ user: caller.userId })),
      route("POST", `${ENGINE}/parameters`, async (visuals, call) => {
        const visual = visuals.get("path", requireText(await bodyFields(call), "name"));
        // No preceding values are passed, so each list is complete and not yet narrowed by a
        // parent parameter.
        return visual.parameters.map(({ name }) => ({ name, values: visuals.picklist(visual, name, {}) }));
      }),
      route("POST", `${ENGINE}/run`, async (visuals, call) => {
        const fields = await bodyFields(call);
        const visual = visuals.get("path", requireText(fields, "name"));
        // Missing values count as none set, which gives the whole report.
        const values = asFields(fields.values ?? {}, "values");
        // Must come before the sections run: `run` doesn't check the names itself.
        refuseUnknownParameters(visual, Object.keys(values));
        return visual.sections.map(({ title, query }) => ({ title, ...visuals.run(query, values) }));
      }),
    ],
  };
};

const queryOf = async ({ request }: Call): Promise<Fields> => parseQuery(await text(request));

/**
 * A visual made from a query appears in both catalogs. The sections are left out, so the listing
 * doesn't expose the underlying queries.
 */
const catalog = (visuals: Visuals, kind: Visual["type"]) => ({
  items: visuals
    .all()
    .filter(({ type }) => type === kind || type === "Query")
    .map(({ sections: _, ...item }) => item),
});

/**
 * Turns the list of name and value pairs into one object: {"ParameterValue": [{"Name": "TYPE",
 * "Value": "invoice"}]} becomes { TYPE: "invoice" }. If a name occurs twice, the last value wins.
 */
function precedingValues(query: URLSearchParams): Fields {
  let given: unknown;
  try {
    given = JSON.parse(query.get("precedingParamValues") ?? "{}");
  } catch {
    // Only the parsing is inside the `try`, so the errors of the shape checks below keep their own
    // messages.
    throw malformed("precedingParamValues must be JSON");
  }
  const entries = optionalList(asFields(given, "precedingParamValues"), "ParameterValue");
  return Object.fromEntries(
    entries
      .map((entry) => asFields(entry, "A ParameterValue"))
      .map((entry) => [requireText(entry, "Name"), entry.Value]),
  );
}

import { authenticationOf } from "./authentication.ts";
import type { Behavior } from "./behavior.ts";

/** The settings that an operation reads, by the service's property. Others must not be evaluated. */
const settingsByOperation = new Map<string, Record<string, string>>([
  ["CLASSIFY", { Project: "project" }],
  ["CLASSIFY_EXTRACT", { Project: "project", ReturnOcrOutput: "includeocrdata" }],
  ["EXTRACT", { Project: "project", ReturnOcrOutput: "includeocrdata" }],
  ["IMAGE_ENHANCEMENT", { Profile: "imageprofile" }],
]);

/** Calls the capture service. It answers at once, so a triggerable step has nothing to wait for. */
export const captureTask: Behavior = {
  enter(visit) {
    const operation = visit.text("operation");
    const settings = settingsByOperation.get(operation);
    visit.order({
      type: "capture",
      operation,
      properties: Object.entries(settings ?? {}).map(([name, key]) => ({ name, value: visit.filled(key) })),
      requestItems: settings ? visit.value("requestitems") : null,
      authentication: authenticationOf(visit),
    });
  },
  resume(visit, { value }) {
    const { response, variables = {} } = Object(value);
    for (const [name, variable] of Object.entries(variables)) visit.set(name, variable);
    visit.keep(response ?? null);
    visit.done();
  },
};

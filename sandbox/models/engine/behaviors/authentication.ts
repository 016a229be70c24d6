import type { StepContext } from "../execution/step-context.ts";
import { recordOf } from "../model/properties.ts";
import type { Authentication } from "../state/work.ts";

/** The step's authentication details, with the expressions in their texts filled in. */
export function authenticationOf(visit: StepContext): Authentication {
  const details = recordOf(visit.element.properties, "authenticationdetails");
  // Plain texts aren't trimmed: a password may end in a space.
  const fill = (name: string, value: unknown) =>
    typeof value === "string" && /[$#]\{/.test(value) ? visit.filled(name, details) : value;
  return Object.fromEntries(Object.entries(details).map(([name, value]) => [name, fill(name, value)]));
}

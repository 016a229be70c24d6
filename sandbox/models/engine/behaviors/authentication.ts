import { Problem } from "#sandbox/models/expressions";
import type { StepContext } from "../execution/step-context.ts";
import { type Properties, recordOf } from "../model/properties.ts";
import type { Authentication } from "../state/work.ts";

/** The step's authentication details, with the expressions in their texts filled in. */
export function authenticationOf(visit: StepContext): Authentication {
  const details = recordOf(visit.element.properties, "authenticationdetails");
  return Object.fromEntries(Object.keys(details).map((name) => [name, fill(visit, details, name)]));
}

function fill(visit: StepContext, details: Properties, name: string): unknown {
  const value = details[name];
  // Plain texts aren't trimmed: a password may end in a space.
  if (typeof value !== "string" || !value.includes("${")) return value;
  try {
    return visit.filled(name, details);
  } catch (error) {
    // The message quotes the expression, which may be a piece of a literal secret.
    const mayQuoteSecret = ["clientSecret", "password"].includes(name) && !/^\$\{[\w.]+\}$/.test(value);
    if (!(error instanceof Problem && mayQuoteSecret)) throw error;
    throw new Problem(`The ${name} of the authentication holds an expression that can't be evaluated`);
  }
}

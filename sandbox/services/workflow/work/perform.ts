/*
 * Picks the performer for a step's work by its type and gives back what the work produced.
 * Scripts, mail, decisions and HTTP calls go to their own services. Content, capture and signature
 * work share one pattern: `platformCalls` settles the authorization, the work sends its requests
 * through the resulting `ServiceCalls`, and the recorded list is returned beside the value.
 * Failures leave as thrown errors.
 */
import { type Authentication, Problem, type Work, type WorkResult } from "#sandbox/models/engine";
import { DecisionModels } from "#sandbox/services/decision";
import { sendMail } from "#sandbox/services/mailbox";
import { WorkFailure } from "../failure.ts";
import { authorize, ownToken } from "./authentication.ts";
import { workOnCapture } from "./capture.ts";
import { workOnContent } from "./content.ts";
import { callHttp } from "./http.ts";
import type { JobContext } from "./job-context.ts";
import { Library } from "./library.ts";
import { ServiceCalls } from "./service-calls.ts";
import { workOnSignature } from "./signature.ts";

/** All work except called processes, which the runtime starts itself. */
export type OwnWork = Exclude<Work, { type: "process" }>;

/**
 * Ties each type of work to a function that takes just that variant, so a new type in `OwnWork`
 * doesn't compile until it has a performer.
 */
type Performers = {
  [Type in OwnWork["type"]]: (
    work: Extract<OwnWork, { type: Type }>,
    context: JobContext,
  ) => WorkResult | Promise<WorkResult>;
};

const performers: Performers = {
  script({ script }, { scripts, variables, instance, execution }) {
    const { id: executionId, elementId: activityId, task } = execution;
    return scripts.run(script, { variables, instanceId: instance.id, executionId, activityId, task });
  },
  http: ({ request, authentication }, context) => callHttp(request, authentication, context),
  mail({ mail }, { store }) {
    sendMail(store, mail);
    return {};
  },
  async decision({ key }, { store, starter, variables }) {
    try {
      const results = await new DecisionModels(store, starter).execute(key, variables);
      // Results become variables that aren't local. The type's prefix decides on dates: "date"
      // sets `isDate`, "string" doesn't.
      return {
        changes: results.map(({ name, type, value }) => ({
          name,
          value,
          isLocal: false,
          isDate: type.startsWith("date"),
        })),
      };
    } catch (error) {
      // A `Problem` is a reason to show for the failed step, so its message is kept. Other errors
      // pass unchanged.
      throw error instanceof Problem ? new WorkFailure(error.message) : error;
    }
  },
  async content({ fields, authentication }, context) {
    const calls = await platformCalls(authentication, context);
    const value = await workOnContent(new Library(calls, context.address), fields);
    // The list is read after the work is done, when it holds the calls made on the way.
    return { value, calls: calls.list };
  },
  async capture(work, context) {
    const calls = await platformCalls(work.authentication, context);
    return { value: await workOnCapture(work, calls, context.address), calls: calls.list };
  },
  async signature(work, context) {
    const calls = await platformCalls(work.authentication, context);
    return { value: await workOnSignature(work, calls, context), calls: calls.list };
  },
};

/** A step that names no authentication calls the platform in the name of whoever started the instance. */
async function platformCalls(authentication: Authentication, context: JobContext): Promise<ServiceCalls> {
  return new ServiceCalls(context.signal, (await authorize(authentication, context)) ?? ownToken(context));
}

/** Executes a step's external work. */
export async function perform(work: OwnWork, context: JobContext): Promise<WorkResult> {
  // TypeScript can't see that the performer found by `work.type` fits this very `work`, hence the
  // cast. As the function is async, a performer that throws at once still gives a rejected
  // promise.
  const performer = performers[work.type] as (work: OwnWork, context: JobContext) => Promise<WorkResult>;
  return performer(work, context);
}

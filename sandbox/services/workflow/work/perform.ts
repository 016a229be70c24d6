import type { Work, WorkResult } from "#sandbox/models/engine";
import { sendMail } from "#sandbox/services/mailbox";
import type { Assignment } from "./assignment.ts";
import { authorize, ownToken } from "./authentication.ts";
import { workOnContent } from "./content.ts";
import { callHttp } from "./http.ts";
import { Library } from "./library.ts";
import { ServiceCalls } from "./service-calls.ts";

/** All but other processes, which the runtime starts itself. */
export type OwnWork = Exclude<Work, { type: "process" }>;

type Performers = {
  [Type in OwnWork["type"]]: (
    work: Extract<OwnWork, { type: Type }>,
    assignment: Assignment,
  ) => WorkResult | Promise<WorkResult>;
};

const performers: Performers = {
  script({ script }, { scripts, variables, instance, execution }) {
    const { id: executionId, elementId: activityId, task } = execution;
    return scripts.run(script, { variables, instanceId: instance.id, executionId, activityId, task });
  },
  http: ({ request, authentication }, assignment) => callHttp(request, authentication, assignment),
  mail({ mail }, { store }) {
    sendMail(store, mail);
    return {};
  },
  async content({ fields, authentication }, assignment) {
    const authorization = (await authorize(authentication, assignment)) ?? ownToken(assignment);
    const calls = new ServiceCalls(assignment.signal, authorization);
    const value = await workOnContent(new Library(calls, assignment.address), fields);
    return { value, calls: calls.list };
  },
};

/** Does what a step ordered. */
export async function perform(work: OwnWork, assignment: Assignment): Promise<WorkResult> {
  const performer = performers[work.type] as (work: OwnWork, assignment: Assignment) => Promise<WorkResult>;
  return performer(work, assignment);
}

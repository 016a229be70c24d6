import type { Call, Route } from "#sandbox/kernel";
import { retry } from "#sandbox/models/engine";
import { answerList } from "#sandbox/services/lists";
import { executionsOf } from "../instance-queries.ts";
import { bodyFields, malformed, missing } from "../reading.ts";
import type { Runtime } from "../runtime/runtime.ts";
import { executionView } from "../views.ts";
import { INSTANCES } from "./instances.ts";

const FAILED = `${INSTANCES}/administration/failedasync-jobs`;

/** Failed steps that wait for a retry. */
export const jobRoutes = (runtime: Runtime): Route[] => [
  {
    method: "GET",
    path: FAILED,
    answer: (call) => answerList(call, failedJobs(runtime, call), { key: "failedasync-jobs" }),
  },
  {
    method: "POST",
    path: `${FAILED}/:id`,
    async answer(call) {
      const { action } = await bodyFields(call);
      const job = failedJobs(runtime, call).find(({ id }) => id === call.params.id);
      if (!job) throw missing("failed job", call.params.id);
      if (action !== "move") throw malformed('action must be "move"');
      runtime.change(job.processInstanceId, retry(job.id));
      await runtime.settled(job.processInstanceId);
      return { status: 204 };
    },
  },
];

const failedJobs = (runtime: Runtime, call: Call) =>
  executionsOf(runtime, call).flatMap((located) => {
    const { wait } = located.execution;
    if (wait?.for !== "retry") return [];
    const { id: executionId, activityId, activityName, processInstanceId } = executionView(runtime, located);
    return {
      id: wait.id,
      processInstanceId,
      executionId,
      elementId: activityId,
      elementName: activityName,
      retries: 0,
      exceptionMessage: wait.message,
      createTime: wait.time,
    };
  });

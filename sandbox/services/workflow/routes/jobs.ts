/*
 * Lists the steps that failed and wait for a retry, and sets one going again on request. Jobs
 * aren't stored as such: failedJobs derives them on each request from the executions whose wait is
 * for a retry. A job therefore disappears from the list once its execution no longer waits for
 * that.
 */
import type { Call, Route } from "#sandbox/kernel";
import { retry } from "#sandbox/models/engine";
import { answerList } from "#sandbox/services/lists";
import { inTermsOf } from "#sandbox/services/workflow-records";
import { executionsOf, instancesPath, type RouteContext } from "../instance-queries.ts";
import { bodyFields, malformed, missing } from "../reading.ts";
import { executionView } from "../views.ts";

/** Failed steps that wait for a retry. */
export function jobRoutes(context: RouteContext): Route[] {
  const { runtime, family } = context;
  const path = `${instancesPath(family)}/administration/failedasync-jobs`;
  return [
    {
      method: "GET",
      path,
      answer: (call) =>
        answerList(
          call,
          failedJobs(context, call).map((job) => inTermsOf(family, job)),
          { key: `${family.listPrefix}failedasync-jobs` },
        ),
    },
    {
      method: "POST",
      path: `${path}/:id`,
      async answer(call) {
        const { action } = await bodyFields(call);
        // Searching the failed jobs ensures that the id belongs to a step that waits for a retry.
        // An unknown id is reported before a wrong action.
        const job = failedJobs(context, call).find(({ id }) => id === call.params.id);
        if (!job) throw missing("failed job", call.params.id);
        if (action !== "move") throw malformed('action must be "move"');
        // The retry is addressed by the job's id, which is that of the wait, while change takes
        // the id of the instance.
        runtime.change(job.processInstanceId, retry(job.id));
        await runtime.settled(job.processInstanceId);
        return { status: 204 };
      },
    },
  ];
}

const failedJobs = (context: RouteContext, call: Call) =>
  executionsOf(context, call).flatMap((located) => {
    const { wait } = located.execution;
    if (wait?.for !== "retry") return [];
    const {
      id: executionId,
      activityId,
      activityName,
      processInstanceId,
    } = executionView(context.runtime, located);
    // The job and the execution have separate ids: id comes from the wait and executionId from the
    // execution.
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

import type { Execution, ServiceFamily } from "#perspectives/process/services";
import { askToConfirm } from "#shell/widgets";
import { addTypedComment } from "./comment-list.tsx";
import { triggerVerbOf } from "./execution-tree.ts";

/**
 * Whether a trigger may be sent. Asks before one that ends something in a case, since nothing opens that again. The
 * instance may end with it, so the comment that is still being typed is added first.
 */
export async function confirmTrigger(
  family: ServiceFamily,
  instanceId: string,
  execution: Execution,
): Promise<boolean> {
  const verb = triggerVerbOf(execution);
  if (verb === "Start") return true;
  const mayEnd = family.wfService === "process" || (await askToEnd(verb, execution));
  return mayEnd && addTypedComment(family, instanceId);
}

function askToEnd(verb: string, { id, activityId, activityName }: Execution): Promise<boolean> {
  return askToConfirm({
    title: `${verb} ${activityName || activityId || id}`,
    verb,
    danger: true,
    content:
      verb === "Complete"
        ? "It ends without what hasn't been started in it, and can't be opened again."
        : "What waits for this event starts or ends, which may be the whole case. That can't be undone.",
  });
}

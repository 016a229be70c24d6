import type { Execution, ServiceFamily } from "#perspectives/process/services";
import { askToConfirm } from "#shell/widgets";
import { triggerVerbOf } from "./execution-tree.ts";

/** Asks before a trigger ends something in a case, since nothing opens that again. */
export async function confirmTrigger(family: ServiceFamily, execution: Execution): Promise<boolean> {
  const verb = triggerVerbOf(execution);
  if (family.wfService === "process" || verb === "Start") return true;
  const name = execution.activityName || execution.activityId || execution.id;
  return askToConfirm({
    title: `${verb} ${name}`,
    verb,
    danger: true,
    content:
      verb === "Complete"
        ? "It ends without what hasn't been started in it, and can't be opened again."
        : "What waits for this event starts or ends, which may be the whole case. That can't be undone.",
  });
}

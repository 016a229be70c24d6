import { formatDateTimes } from "#base/date";
import type { ProcessInstance } from "#perspectives/process/services";
import { PropertyRows } from "#shell/widgets";

/** The properties of an instance. */
export function InstanceProperties({ instance }: { instance: ProcessInstance }) {
  const values = {
    Process: instance.processDefinitionName,
    "Definition ID": instance.processDefinitionId,
    "Instance ID": instance.id,
    Suspended: instance.suspended ? "True" : "False",
    Started: formatDateTimes(instance.startTime, false),
    "Started by": instance.startUserId,
    Due: formatDateTimes(instance.dueDate, false),
  };
  return <PropertyRows values={values} />;
}

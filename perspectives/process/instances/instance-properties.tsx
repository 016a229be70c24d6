import { formatDateTimes } from "#base/date";
import type { ProcessInstance, ServiceFamily } from "#perspectives/process/services";
import { PropertyRows } from "#shell/widgets";

export function InstanceProperties({
  family,
  instance,
}: {
  family: ServiceFamily;
  instance: ProcessInstance;
}) {
  const values = {
    [family.title]: instance.definitionName,
    "Definition ID": instance.definitionId,
    "Instance ID": instance.id,
    Suspended: instance.suspended ? "True" : "False",
    Started: formatDateTimes(instance.startTime, false),
    "Started by": instance.startUserId,
    Due: formatDateTimes(instance.dueDate, false),
  };
  return <PropertyRows values={values} />;
}

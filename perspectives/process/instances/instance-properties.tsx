import { formatDateTimes } from "#base/date";
import type { ProcessInstance } from "#perspectives/process/services";
import { NameValueRow } from "#shell/widgets";

const nameWidth = 96;

/** The properties of an instance. */
export function InstanceProperties({ instance }: { instance: ProcessInstance }) {
  const facts: [name: string, value: string][] = [
    ["Process", instance.processDefinitionName],
    ["Definition ID", instance.processDefinitionId],
    ["Instance ID", instance.id],
    ["Suspended", instance.suspended ? "True" : "False"],
    ["Started", formatDateTimes(instance.startTime, false)],
    ["Started by", instance.startUserId],
    ["Due", formatDateTimes(instance.dueDate, false)],
  ];
  return facts
    .filter(([, value]) => value !== "")
    .map(([name, value]) => <NameValueRow key={name} inName={name} inMinWidth={nameWidth} inValue={value} />);
}

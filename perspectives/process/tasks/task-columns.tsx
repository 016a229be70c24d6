import { formatDateTimes } from "#base/date";
import { Suspended } from "#perspectives/process/instances";
import { getInstance, type ServiceFamily, type Task } from "#perspectives/process/services";
import { type HeadCell, PropertyRows, useLoad } from "#shell/widgets";

const text = { filter: true, filterOperators: ["eq", "like"] };
const time = { date: true, sorting: true, filter: true, filterOperators: ["lt", "le", "eq", "ge", "gt"] };

export const taskColumns: HeadCell<Task>[] = [
  { id: "name", label: "Name", sorting: true, ...text },
  { id: "assignee", label: "Assignee", ...text },
  { id: "createTime", label: "Created On", ...time },
  {
    id: "priority",
    label: "Priority",
    numeric: true,
    sorting: true,
    filter: true,
    filterOperators: ["lt", "eq", "gt"],
  },
  {
    id: "suspended",
    label: "Suspended",
    boolean: true,
    filter: true,
    filterOperators: ["eq"],
    renderItem: ({ suspended }) => <Suspended value={suspended} />,
  },
  { id: "owner", label: "Owner", secondary: true, ...text },
  { id: "dueDate", label: "Due On", ...time },
  { id: "claimTime", label: "Claimed on", date: true, secondary: true },
  {
    id: "delegationState",
    label: "Delegation State",
    filter: true,
    filterOperators: ["eq"],
    filterValues: [
      { val: "pending", label: "Pending" },
      { val: "resolved", label: "Resolved" },
    ],
  },
];

export function TaskProperties({ family, task }: { family: ServiceFamily; task: Task }) {
  const { instanceId } = task;
  const { data: instance } = useLoad(instanceId, (signal) => getInstance(family, instanceId, signal));
  return (
    <PropertyRows
      values={{
        Instance: instance?.name ?? "",
        Assignee: task.assignee || "Nobody",
        Groups: task.candidateGroups.join(", "),
        Owner: task.owner,
        Delegation: task.delegationState,
        Priority: String(task.priority ?? ""),
        Created: formatDateTimes(task.createTime, false),
        Claimed: formatDateTimes(task.claimTime, false),
        Due: formatDateTimes(task.dueDate, false),
        "Task ID": task.id,
        "Instance ID": task.instanceId,
      }}
    />
  );
}
